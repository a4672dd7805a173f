/** Plays one sleep sound at a time: on the phone's own player, or in the browser's loop. */

import { useEffect } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { Noise } from '../../../core/platform/native/noise'
import { newestOnly } from '../../../core/platform/showing'
import { MINUTE_MS } from '../../../core/platform/spans'
import { createStore, useRedraw, useStore } from '../../../core/platform/store'
import { isReadOnly } from '../../../core/request/access'
import { api } from '../../../core/request/api'
import { isRemote } from '../../../core/session/modes'
import { playNative, sourceOf } from './nativePlayer'
import { saveSoundPrefs, withSound } from './prefs'
import type { SoundPrefs } from './props'
import { fadeMinutes } from './timer'
import { playWebLoop, stopWebLoop } from './webLoop'

export type NowPlaying = { id: string; endsAt: number | null }

/** Begins a choice; the next one, a start and a stop call it off, should its file come after them. */
export const newSoundChoice = newestOnly()

const nowPlaying = createStore<NowPlaying | undefined>(undefined)

export const getNowPlaying = nowPlaying.get

/** What was started last. The phone doesn't tell when a timer has run out: see `useSoundPlaying`. */
export const useNowPlaying = () => useStore(nowPlaying)

/** The sound that can be heard now. */
export function useSoundPlaying(): NowPlaying | undefined {
  const started = useNowPlaying()
  const redraw = useRedraw()
  const endsAt = started?.endsAt ?? null
  useEffect(() => {
    if (endsAt === null) return
    const timer = setTimeout(redraw, Math.max(0, endsAt - Date.now()))
    return () => clearTimeout(timer)
  }, [endsAt])
  return endsAt !== null && endsAt <= Date.now() ? undefined : started
}

/** Plays a sound, for as long as the timer says or until `endsAt`; answers the settings as they are now. */
export function playSound(prefs: SoundPrefs, id = prefs.id, endsAt = timerEnd(prefs)): SoundPrefs {
  newSoundChoice()
  const chosen = withSound(prefs, id)
  saveSoundPrefs(chosen)
  reportSoundChoice(id)
  startSound(chosen, id, endsAt)
  return chosen
}

const timerEnd = ({ minutes }: SoundPrefs): number | null =>
  minutes === null ? null : Date.now() + minutes * MINUTE_MS

export function stopSound() {
  newSoundChoice()
  nowPlaying.set(undefined)
  if (isNative()) void quietly(() => Noise.stop())
  else stopWebLoop()
}

function startSound(prefs: SoundPrefs, id: string, endsAt: number | null) {
  const started = { id, endsAt }
  nowPlaying.set(started)
  const source = sourceOf(id)
  if (!source) return stopSound()
  // A failure that comes late says nothing about what was started since, be it the same sound.
  const over = () => {
    if (nowPlaying.get() === started) nowPlaying.set(undefined)
  }
  const playing = isNative()
    ? playNative(prefs, id, endsAt, source)
    : playWebLoop({
        url: source.file ?? `/${source.path}`,
        end: endsAt,
        fadeMs: fadeMinutes(prefs) * MINUTE_MS,
        volume: prefs.vol,
        onEnd: over,
      })
  playing.catch(over)
}

/** Lets the family's other devices know what the child falls asleep to. */
function reportSoundChoice(id: string) {
  if (!isRemote() || isReadOnly()) return
  void quietly(() => api('/me/sound', { method: 'PUT', body: JSON.stringify({ id }) }))
}
