import { useState } from 'preact/hooks'
import { shouldUseHd, useVideoQuality } from '../media/hd'
import { useViewMode } from '../media/viewMode'
import { isAfterStoryNoiseOn, setAfterStoryNoise } from '../player/engine/settings'
import { readDimDelay, saveDimDelay } from '../player/preferences'
import {
  askNotifyPermission,
  type ReminderSetting,
  readReminder,
  saveReminder,
  scheduleReminder,
} from './reminder'

/** What the reader and the player follow; the controls only see values and changes. */
export function usePlayback() {
  const [noise, setNoise] = useState(isAfterStoryNoiseOn)
  const [dim, setDim] = useState(readDimDelay)
  const [remind, setRemind] = useState(readReminder)
  const [remindDenied, setRemindDenied] = useState(false)
  const quality = useVideoQuality()
  const keepReminder = (setting: ReminderSetting) => {
    saveReminder(setting)
    // A time that was cleared is the usual one.
    setRemind(readReminder())
  }
  return {
    mode: useViewMode(),
    hdQuality: shouldUseHd({ pref: quality }),
    noise,
    onNoise(isOn: boolean) {
      setAfterStoryNoise(isOn)
      setNoise(isOn)
    },
    dim,
    onDim(seconds: typeof dim) {
      saveDimDelay(seconds)
      setDim(seconds)
    },
    remind,
    remindDenied,
    async onRemindToggle(isOn: boolean) {
      const isAllowed = !isOn || (await askNotifyPermission())
      setRemindDenied(!isAllowed)
      if (!isAllowed) return
      keepReminder({ ...remind, on: isOn })
      await scheduleReminder()
    },
    async onRemindTime(time: string) {
      keepReminder({ ...remind, time })
      if (remind.on) await scheduleReminder()
    },
  }
}
