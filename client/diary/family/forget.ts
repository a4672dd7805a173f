/** What a sign-out leaves of the family's reminders, widgets, cameras, videos and searches: nothing. */

import { tryAll } from '../../core/platform/jobs'
import { forgetKeys, REMINDER_KEYS } from '../../core/session/traces'
import { forgetWords } from '../backend/search/words'
import { stopNannyMode } from './camera/nannyMode'
import { endFamilyWork } from './familyWork'
import { clearVideoCache } from './videos/cache'
import { clearVideos } from './videos/waiting'
import { resetWatchContext } from './watch'

/** Loads no more than this: what was never loaded has nothing to forget. */
export async function forgetFamily(): Promise<void> {
  endFamilyWork()
  forgetWords()
  forgetKeys(REMINDER_KEYS)
  await tryAll(stopNannyMode, clearVideos, clearVideoCache, resetWatchContext)
}
