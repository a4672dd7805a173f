/** The parent's own cards on the widget: how they are, their medicines, and a call for somebody to take over. */

import { diaryDayKey } from '../../../core/platform/days'
import { quietly } from '../../../core/platform/jobs'
import { isRecord, listOf } from '../../../core/platform/outside'
import { dropWidgetSelfMeds, takeWidgetSelfMeds } from '../../../core/platform/widget'
import { api } from '../../../core/request/api'
import { moodWriteCount } from '../../../core/request/writeRules'
import { diaryText } from '../../texts'
import { keptAnswers } from '../answers'
import { type FamilyWork, familyWork } from '../familyWork'
import { readSelfMeds, type SelfMeds, saveSelfMedMarks, takenOn } from '../medicine/ownMedicines'
import { queueDoseReminders } from '../medicine/scheduleDoses'
import { relativeDays } from './calendarCard'
import { textsUnder } from './labels'

/** From very hard to good. */
export const MOOD_LEVELS = [1, 2, 3, 4, 5]
/**
 * Has to keep the order of MOOD_LEVELS: the text of level 4 is the fourth one, `self.ok`.
 */
const MOOD_TEXTS = ['self.veryHard', 'self.hard', 'self.tired', 'self.ok', 'self.good'] as const
const MOOD_MS = 5 * 60_000
const DROP_AFTER_MS = 2_000
const DAYS_BACK = 30

type Mood = { mood: number; at: string }

const moods = keptAnswers(
  async (path): Promise<Mood | null> => {
    // Only the first row is read. An empty list, a row that is no record or one without a time
    // gives null.
    const [last] = listOf(await api<unknown>(path))
    if (!isRecord(last) || typeof last.at !== 'string') return null
    // Looking the level up instead of trusting the type turns away a 7 or a "4". No level is 0, so
    // the truth test below loses none.
    const mood = MOOD_LEVELS.find((level) => level === last.mood)
    return mood ? { mood, at: last.at } : null
  },
  { writes: moodWriteCount, keepMs: MOOD_MS },
)

export const latestMood = async (now: number): Promise<Mood | null> =>
  (await moods.get('/me/mood?limit=1', now)) ?? null

/**
 * The ticks from the widget are taken over first, so that `meds` already tells of them. A medicine
 * counts as taken today by its name, and `rel` has 31 entries, from today back to 30 days ago.
 */
export async function mamaPayload(lang: string, now: number, work: FamilyWork = familyWork()) {
  const own = await takeOverMedicines(now, work)
  const taken = takenOn(own, diaryDayKey(now))
  return {
    last: await work.step(() => latestMood(now)),
    labels: MOOD_TEXTS.map((key) => diaryText(lang, key)),
    meds: own.items.map(({ name }) => ({ name, today: taken.includes(name) })),
    title: diaryText(lang, 'self.title'),
    medsTitle: diaryText(lang, 'mama.meds.title'),
    ofN: diaryText(lang, 'mom.ofN'),
    rel: relativeDays(lang, -DAYS_BACK),
  }
}

/** What was ticked on the widget stays there until it is sure to be kept here. */
async function takeOverMedicines(now: number, work: FamilyWork): Promise<SelfMeds> {
  // Without ticks this is a plain read: nothing is saved and no reminders are queued.
  const marks = await work.step(takeWidgetSelfMeds)
  if (marks.length === 0) return readSelfMeds(now)
  const saved = await quietly(() => saveSelfMedMarks(marks, now))
  // When saving fails, the ticks are not dropped, so the next run finds them on the widget again.
  if (!saved) return readSelfMeds(now)
  // Reminders are queued only after ticks have been saved, and the payload doesn't wait for them.
  void queueDoseReminders(now)
  // The drop comes two seconds later, also without holding up the payload. It names just the marks
  // that were saved, not whatever the widget has by then.
  setTimeout(() => quietly(() => work.step(() => dropWidgetSelfMeds(marks))), DROP_AFTER_MS)
  return saved
}

/**
 * `on` is passed through unchanged beside the texts, so the widget gets the state and its words
 * together.
 */
export const swapLabels = (lang: string, on: boolean) => ({
  on,
  // The widget fills the time in by itself.
  ...textsUnder(lang, {
    title: 'mama.swap',
    to: 'mama.swapTo',
    sent: 'mama.swapSent',
    not: 'mama.swapNot',
    invite: 'fam.invite',
  }),
})
