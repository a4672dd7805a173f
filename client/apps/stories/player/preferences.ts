/** What the parent has chosen for playback on this device. */

import type { Story } from '../../../../shared/stories/records'
import { DAY_MS, isRecent } from '../../../core/platform/spans'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { savedChoice, savedSwitch, useStore } from '../../../core/platform/store'

/** Idle seconds before the reader dims at night; 0 is never. */
export const DIM_DELAYS = [0, 30, 60, 180] as const
export type DimDelay = (typeof DIM_DELAYS)[number]

/** How long the night light waits before the next story when nobody can see a countdown. */
export const AUTO_NEXT_HIDDEN_DELAY = 2_000

const SLOW_PROMPT_REST_MS = DAY_MS

const autoNext = {
  normal: savedSwitch('stories.autoNext.normal', false),
  nightlight: savedSwitch('stories.autoNext.nightlight', false),
  kid: savedSwitch('stories.autoNext.kid', true),
}
type AutoNextContext = keyof typeof autoNext

export const useAutoNext = (): Readonly<Record<AutoNextContext, boolean>> => ({
  normal: useStore(autoNext.normal),
  nightlight: useStore(autoNext.nightlight),
  kid: useStore(autoNext.kid),
})

export const setAutoNext = (context: AutoNextContext, on: boolean) => autoNext[context].set(on)

/** Reads the switches again, as after the storage was cleared. */
export function reloadAutoNext() {
  for (const setting of Object.values(autoNext)) setting.reread()
}

const dimDelay = savedChoice('stories.dim', DIM_DELAYS, 0)
export const readDimDelay = dimDelay.get
export const useDimDelay = () => useStore(dimDelay)
export const saveDimDelay = dimDelay.set

export function isSlowPromptRecent(now = Date.now()): boolean {
  const stored = safeGet('stories.slowPrompt')
  return stored !== null && isRecent(Number(stored), SLOW_PROMPT_REST_MS, now)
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
