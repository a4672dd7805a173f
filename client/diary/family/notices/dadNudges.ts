/** Three evening suggestions for a father in the days to come, by the age of his child and what he cares for. */

import { LocalNotifications } from '../../../core/platform/notifications'
import { parseJson, recordOf } from '../../../core/platform/outside'
import { isPaused } from '../../../core/platform/pause'
import { DAY_MS } from '../../../core/platform/spans'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { currentLang } from '../../../core/text/lookup'
import { isDad } from '../../rules/profile'
import { type DiaryTextKey, diaryText } from '../../texts'
import { isInRow } from './rows'
import { scheduler } from './scheduler'
import { answered, setNotices } from './setNotices'

// ---- What he cares for ----

export type DadTopic = 'mom' | 'emotions' | 'parenting'
export type DadTopics = Readonly<Record<DadTopic, boolean>>

export const DEFAULT_DAD_TOPICS: DadTopics = { mom: true, emotions: true, parenting: true }

export function readDadTopics(): DadTopics {
  const stored = recordOf(parseJson(safeGet('nuvika.dadTopicsPrefs')))
  const isOn = (topic: DadTopic) => {
    const value = stored[topic]
    return typeof value === 'boolean' ? value : DEFAULT_DAD_TOPICS[topic]
  }
  return { mom: isOn('mom'), emotions: isOn('emotions'), parenting: isOn('parenting') }
}

export const dadTopicsCode = ({ mom, emotions, parenting }: DadTopics): string =>
  [mom, emotions, parenting].map(Number).join('')

// ---- What there is to suggest ----

type Band = 'newborn' | 'infant' | 'toddler'
type Evening = 'weekday' | 'weekend'
type Nudge = {
  key: DiaryTextKey
  /** What opens when it is tapped. */
  target: string
  when: Evening | 'any'
  topic?: DadTopic
}

const DAD_NUDGES: Readonly<Record<Band, readonly Nudge[]>> = {
  newborn: [
    { key: 'dad.nudge.nb1', target: 'dad', when: 'weekday', topic: 'mom' },
    { key: 'dad.nudge.nb2', target: 'dad', when: 'weekday', topic: 'mom' },
    { key: 'dad.nudge.nb3', target: 'dad-cry', when: 'weekday' },
    { key: 'dad.nudge.nb4', target: 'dad-bath', when: 'weekday' },
    { key: 'dad.nudge.nb5', target: 'dad-bottle', when: 'weekday', topic: 'mom' },
    { key: 'dad.nudge.nb6', target: 'dad', when: 'weekend' },
    { key: 'dad.nudge.nb7', target: 'dad', when: 'weekend', topic: 'mom' },
  ],
  infant: [
    { key: 'dad.nudge.inf1', target: 'dad', when: 'weekday', topic: 'mom' },
    { key: 'dad.nudge.inf2', target: 'dad-book', when: 'weekday' },
    { key: 'dad.nudge.inf4', target: 'dad-solids', when: 'weekday' },
    { key: 'dad.nudge.inf5', target: 'dad-cry', when: 'weekday' },
    { key: 'dad.nudge.inf6', target: 'dad', when: 'weekday', topic: 'mom' },
    { key: 'dad.nudge.inf3', target: 'dad', when: 'weekend', topic: 'mom' },
    { key: 'dad.nudge.inf7', target: 'dad-night', when: 'weekend' },
  ],
  toddler: [
    { key: 'dad.nudge.tod4', target: 'dad-walk-pack', when: 'weekday', topic: 'mom' },
    { key: 'dad.nudge.tod2', target: 'dad-rough-play', when: 'weekday', topic: 'parenting' },
    { key: 'dad.nudge.tod3', target: 'dad-toddler-bed', when: 'weekday', topic: 'parenting' },
    { key: 'dad.nudge.tod5', target: 'dad-tantrum', when: 'weekday', topic: 'parenting' },
    { key: 'dad.nudge.nb2', target: 'dad', when: 'weekday', topic: 'mom' },
    { key: 'dad.nudge.tod1', target: 'dad', when: 'weekend', topic: 'mom' },
    { key: 'dad.nudge.inf3', target: 'dad', when: 'weekend', topic: 'mom' },
    { key: 'dad.nudge.nb6', target: 'dad', when: 'weekend' },
  ],
}

/** For whom nothing else is left. */
const DAD_NUDGE_FALLBACK: readonly Nudge[] = [
  { key: 'dad.nudge.inf5', target: 'dad-cry', when: 'any' },
  { key: 'dad.nudge.inf2', target: 'dad-book', when: 'any' },
  { key: 'dad.nudge.nb6', target: 'dad', when: 'any' },
]

const INFANT_FROM_WEEK = 17
const TODDLER_FROM_WEEK = 53

export function dadBand(weeks: number): Band {
  if (weeks < INFANT_FROM_WEEK) return 'newborn'
  return weeks < TODDLER_FROM_WEEK ? 'infant' : 'toddler'
}

const allowedNudges = (weeks: number, topics: DadTopics) =>
  DAD_NUDGES[dadBand(weeks)].filter(({ topic }) => !topic || topics[topic])

export function dadNudgeChoices(weeks: number, isWeekend: boolean, topics: DadTopics): readonly Nudge[] {
  const allowed = allowedNudges(weeks, topics)
  const evening: Evening = isWeekend ? 'weekend' : 'weekday'
  const fitting = allowed.filter(({ when }) => when === evening || when === 'any')
  return [fitting, allowed, DAD_NUDGE_FALLBACK].find(({ length }) => length > 0) ?? []
}

// ---- The next evenings ----

const NUDGES = 3
const FIRST_AFTER_DAYS = 3
const DAYS_APART = 4
const EVENING = [18, 15] as const
const USUAL_WEEKS = 8
const FRIDAY = 5

/** The parent who uses the phone, and the age of the child. */
export type DadInput = { kin?: string | null; guest?: boolean; weeks?: number | null }
type Plan = DadInput & { enabled: boolean; paused: boolean; topics: DadTopics }
type PlannedNudge = Pick<Nudge, 'key' | 'target'> & { at: number }

export function planDadNudges(input: Plan, now: number): PlannedNudge[] {
  if (!isDad(input.kin) || input.guest || !input.enabled || input.paused) return []
  const weeks = input.weeks ?? USUAL_WEEKS
  const today = Math.floor(now / DAY_MS)
  const plan: PlannedNudge[] = []
  for (let index = 0; index < NUDGES; index++) {
    const evening = new Date(now)
    evening.setDate(evening.getDate() + FIRST_AFTER_DAYS + index * DAYS_APART)
    evening.setHours(...EVENING, 0, 0)
    // The evenings before a day off.
    const isWeekend = [FRIDAY, FRIDAY + 1].includes(evening.getDay())
    const choices = dadNudgeChoices(weeks, isWeekend, input.topics)
    const start = (today + index) % choices.length
    const rotated = [...choices.slice(start), ...choices.slice(0, start)]
    const candidates = [...rotated, ...allowedNudges(weeks, input.topics), ...DAD_NUDGE_FALLBACK]
    const isNew = ({ key }: Nudge) => plan.every((earlier) => earlier.key !== key)
    const nudge = candidates.find(isNew) ?? rotated[0]
    if (nudge) plan.push({ at: evening.getTime(), key: nudge.key, target: nudge.target })
  }
  return plan
}

// ---- What was set last ----

const STATE = 'nuvika.dadNudgeState'

type DadNudgeState = { band: string; lang: string; lastAt: number; topics?: unknown }

export function readDadNudgeState(): DadNudgeState | undefined {
  const { band, lang, lastAt, topics } = recordOf(parseJson(safeGet(STATE)))
  const isSound = typeof band === 'string' && typeof lang === 'string' && typeof lastAt === 'number'
  return isSound ? { band, lang, lastAt, topics } : undefined
}

export const scheduleDadNudges = scheduler('dad', 'Напоминания для папы:', async (work, input: DadInput) => {
  const now = Date.now()
  const topics = readDadTopics()
  const enabled = safeGet('nuvika.dadNudge') !== '0'
  const plan = planDadNudges({ ...input, enabled, paused: isPaused(), topics }, now)
  const state = {
    band: dadBand(input.weeks ?? USUAL_WEEKS),
    lang: currentLang,
    topics: dadTopicsCode(topics),
  }
  if (plan.length > 0 && (await work.step(() => isStillGood(state, now)))) return

  const nudges = plan.map(({ at, key, target }) => ({
    title: diaryText(currentLang, 'dad.nudge.title'),
    body: diaryText(currentLang, key),
    schedule: { at: new Date(at), allowWhileIdle: true },
    extra: { dadTarget: target },
  }))
  const { notices, isSet } = await setNotices('dad', nudges, work)
  if (!isSet) return
  const last = notices.at(-1)?.schedule?.at
  if (last) safeSet(STATE, JSON.stringify({ ...state, lastAt: last.getTime() }))
  else safeRemove(STATE)
})

/** Nudges that wait already stay until the last of them is near, or the family has changed. */
async function isStillGood(state: Omit<DadNudgeState, 'lastAt'>, now: number): Promise<boolean> {
  const last = readDadNudgeState()
  if (!last || last.lastAt - now <= DAY_MS) return false
  if (last.band !== state.band || last.lang !== state.lang || last.topics !== state.topics) return false
  const { notifications } = await answered(LocalNotifications.getPending())
  return notifications.some(({ id }) => isInRow(id, 'dad'))
}
