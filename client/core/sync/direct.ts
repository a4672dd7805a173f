import { mirrorOn } from '../session/modes'
import { isDiaryPath } from './diaryPaths'

/** Settings that show at once and reach the service later, like the diary's entries. */
const KEPT_SETTINGS =
  /^\/(space\/(features|day-way|feed-from|tare)|me\/(push|lang|units|home|scene|profile)|babies\/[^/?]+)(\?|$)/

/** Whether a write goes to the service at once, and its caller waits for the verdict. */
export const directWrite = (path: string) => !mirrorOn() || !(isDiaryPath(path) || KEPT_SETTINGS.test(path))
