/** What the parent has chosen for playback on this device. */

import type { Story } from '../../../../shared/stories/records'
import { readChoice, readSwitch, safeGet, safeSet, saveSwitch } from '../../../core/platform/storage'
import { createStore, useStore } from '../../../core/platform/store'

type AutoNextContext = 'normal' | 'nightlight' | 'kid'
type AutoNext = Readonly<Record<AutoNextContext, boolean>>

/** Idle seconds before the reader dims at night; 0 is never. */
export const DIM_DELAYS = [0, 30, 60, 180] as const
export type DimDelay = (typeof DIM_DELAYS)[number]

/** How long the night light waits before the next story when nobody can see a countdown. */
export const AUTO_NEXT_HIDDEN_DELAY = 2_000

const SLOW_PROMPT_REST_MS = 86_400_000

const autoNext = createStore(readAutoNext())

export const useAutoNext = (): AutoNext => useStore(autoNext)

export function setAutoNext(context: AutoNextContext, on: boolean) {
  saveSwitch(autoNextKey(context), on)
  reloadAutoNext()
}

/** Reads the switches again, as after the storage was cleared. */
export function reloadAutoNext() {
  const before = autoNext.get()
  const now = readAutoNext()
  const changed =
    before.normal !== now.normal || before.nightlight !== now.nightlight || before.kid !== now.kid
  if (changed) autoNext.set(now)
}

function readAutoNext(): AutoNext {
  return {
    normal: readSwitch(autoNextKey('normal')) ?? false,
    nightlight: readSwitch(autoNextKey('nightlight')) ?? false,
    kid: readSwitch(autoNextKey('kid')) ?? true,
  }
}

function autoNextKey(context: AutoNextContext) {
  return `stories.autoNext.${context}`
}

export const readDimDelay = (): DimDelay => readChoice('stories.dim', DIM_DELAYS) ?? 0
export const saveDimDelay = (seconds: DimDelay) => safeSet('stories.dim', String(seconds))

export function isSlowPromptRecent(now = Date.now()): boolean {
  const stored = safeGet('stories.slowPrompt')
  const answeredAt = stored ? Number(stored) : Number.NaN
  return Number.isFinite(answeredAt) && now - answeredAt < SLOW_PROMPT_REST_MS
}

export function markSlowPromptShown(now = Date.now()) {
  safeSet('stories.slowPrompt', String(now))
}

/** Whether any picture of the story can move. */
export function hasMotion(story: Pick<Story, 'anim' | 'scenes'>): boolean {
  if (story.anim) return true
  return (story.scenes ?? []).some(
    (scene) => scene.anim || scene.spots?.some((spot) => 'film' in spot && Boolean(spot.back)),
  )
}
