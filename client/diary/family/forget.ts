/** What a sign-out leaves of the family's reminders, widgets, cameras, videos and searches: nothing. */

import { tryAll } from '../../core/platform/jobs'
import { safeRemove } from '../../core/platform/storage'
import { forgetWords } from '../backend/search/words'
import { stopNannyMode } from './camera/nannyMode'
import { endFamilyWork } from './familyWork'
import { clearVideoCache } from './videos/cache'
import { clearVideos } from './videos/waiting'
import { resetWatchContext } from './watch'

/** What names a child of the family, its medicines, or something that waits to go into its diary. */
const KEYS = [
  'nuvika.woke.at',
  'nuvika.woke.kids',
  'nuvika.walkBack.at',
  'nuvika.walkFeel.ask',
  'nuvika.askSnooze',
  'nuvika.clothesSoon',
  'nuvika.notify.feedPin',
  'nuvika.notify.bedPin',
  'nuvika.notify.snooze',
  'nuvika.notify.dose',
  'nuvika.notify.dose.on',
  'nuvika.self.meds',
  'nuvika.remind.quiet',
  'nuvika.dadNudgeState',
  'nuvika.upright',
  'nuvika.members',
  'nuvika.assistant.feed',
  'nuvika.varu.last',
]

/** Loads no more than this: what was never loaded has nothing to forget. */
export async function forgetFamily(): Promise<void> {
  endFamilyWork()
  forgetWords()
  for (const key of KEYS) safeRemove(key)
  await tryAll(stopNannyMode, clearVideos, clearVideoCache, resetWatchContext)
}
