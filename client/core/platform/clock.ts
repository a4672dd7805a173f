import { diaryDayKey } from './days'

/** Today, as a day key. */
export const todayKey = (now = new Date()) => diaryDayKey(now)
