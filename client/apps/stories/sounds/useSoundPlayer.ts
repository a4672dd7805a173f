import { useState } from 'preact/hooks'
import { useShowing } from '../../../core/platform/showing'
import { downloadSound } from './library'
import { newSoundChoice, playSound, stopSound, useSoundPlaying } from './playback'
import { enabledSounds, readSoundPrefs, useSoundPrefs } from './prefs'
import { isSoundAvailable } from './registry'

/** Plays the sounds that a screen shows, and fetches them first where that is needed. */
export function useSoundPlayer(onStart?: () => void) {
  const prefs = useSoundPrefs()
  const playing = useSoundPlaying()
  const [busy, setBusy] = useState<string>()
  const [hasFailed, setFailed] = useState(false)
  const showing = useShowing()

  /** Answers whether the sound is there now. */
  async function fetchSound(id: string): Promise<boolean> {
    if (isSoundAvailable(id)) return true
    setBusy(id)
    setFailed(false)
    try {
      await downloadSound(id)
      return true
    } catch {
      setFailed(true)
      return false
    } finally {
      setBusy(undefined)
    }
  }

  return {
    prefs,
    playing,
    /** The sound that is being fetched. */
    busy,
    hasFailed,
    setFailed,
    fetchSound,
    ids: enabledSounds(prefs),
    /** Starts a sound, or stops it when it is the one playing. */
    async choose(id: string) {
      if (playing?.id === id) return stopSound()
      setFailed(false)
      const choice = newSoundChoice()
      if (!(await fetchSound(id)) || choice.aborted || showing.aborted) return
      playSound(readSoundPrefs(), id)
      onStart?.()
    },
  }
}
