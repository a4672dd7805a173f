/*
 * Gathers the playback settings and their setters into one object for the controls. The two
 * reminder handlers save before they schedule, because scheduleReminder, called without arguments,
 * reads the saved setting.
 */
import { useState } from 'preact/hooks'
import { shouldUseHd, useVideoQuality } from '../media/hd'
import { useViewMode } from '../media/viewMode'
import { setAfterStoryNoise, useAfterStoryNoise } from '../player/engine/settings'
import { saveDimDelay, useDimDelay } from '../player/preferences'
import { askNotifyPermission, saveReminder, scheduleReminder, useReminder } from './reminder'

/** What the reader and the player follow; the controls only see values and changes. */
export function usePlayback() {
  const remind = useReminder()
  const [remindDenied, setRemindDenied] = useState(false)
  const quality = useVideoQuality()
  return {
    mode: useViewMode(),
    hdQuality: shouldUseHd({ pref: quality }),
    noise: useAfterStoryNoise(),
    onNoise: setAfterStoryNoise,
    dim: useDimDelay(),
    onDim: saveDimDelay,
    remind,
    remindDenied,
    // Switching off needs no permission. A refusal leaves the saved setting as it was and raises
    // `remindDenied`, which the next allowed toggle clears.
    async onRemindToggle(isOn: boolean) {
      const isAllowed = !isOn || (await askNotifyPermission())
      setRemindDenied(!isAllowed)
      if (!isAllowed) return
      saveReminder({ ...remind, on: isOn })
      await scheduleReminder()
    },
    async onRemindTime(time: string) {
      saveReminder({ ...remind, time })
      if (remind.on) await scheduleReminder()
    },
  }
}
