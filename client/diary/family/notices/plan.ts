/** What a family is to be reminded of, as far as a child's dashboard tells it now. */

import { CHILD_IDS, DAY_IDS } from '../../../core/platform/noticeIds'
import { DAY_MS, MINUTE_MS } from '../../../core/platform/spans'
import { instantOf } from '../../rules/records'
import { cachedChildAnswer, type Dashboard, type FamilyChild } from '../dashboard'
import { type DueCheck, dueGrowthChecks, nextMonthBirthday } from '../growth/checks'
import { childName } from '../names'
import { bedShifts } from '../plan/bedShifts'
import { lastFed, nextBedtime, nextFeedTarget } from './expected'
import type { NotifySettings } from './settings'

/** What may still run. */
export type Running = 'sleep' | 'feed' | 'walk'

export type PlannedReminder = { id: number } & (
  | { kind: 'feed'; at: number; target?: number }
  /** For the widget only: it never rings. */
  | { kind: 'sleep'; since: number }
  | { kind: 'due'; due: DueCheck }
  | { kind: 'stash'; at: number; expires: number }
  | { kind: 'month'; at: number; n: number }
  | { kind: 'clothes'; at: number; item: string; size: string; until: number }
  | { kind: 'bed'; at: number; bed: number; woke: number }
  | { kind: 'diaper'; at: number; last: number }
  | { kind: 'ask'; what: Running; at: number; since: number }
)

/** A reminder of one child among several, and what its texts are made of. */
export type ChildReminder = {
  planned: PlannedReminder
  answer: Dashboard
  childId?: string
  /** Stands first in the title when the family has several children. */
  name?: string
}

const NIGHT = { from: 22, to: 7 }
const LAST_QUESTION_HOUR = 21
const CLOTHES_LEAD_DAYS = 21
const CLOTHES_HOUR = 10

const ASK_IDS = { sleep: DAY_IDS.askSleep, feed: DAY_IDS.askFeed, walk: DAY_IDS.askWalk }

/** By the phone's own clock, as all fixed hours are. */
function isAtNight(at: number): boolean {
  const hour = new Date(at).getHours()
  return hour >= NIGHT.from || hour < NIGHT.to
}

/** Nobody is asked at night: a question waits until the morning. */
export function askTime(at: number): number {
  const time = new Date(at)
  const hour = time.getHours()
  if (hour >= NIGHT.to && hour < LAST_QUESTION_HOUR) return at
  if (hour >= LAST_QUESTION_HOUR) time.setDate(time.getDate() + 1)
  return time.setHours(NIGHT.to, 0, 0, 0)
}

/** During a pause nothing rings. */
export const pausePlan = <One extends { kind: string }>(plan: One[], pause: Dashboard['pause']): One[] =>
  pause ? plan.filter(({ kind }) => kind === 'sleep') : plan

export function planReminders(answer: Dashboard, settings: NotifySettings, now: number): PlannedReminder[] {
  const { sleep, baby } = answer
  const plan: PlannedReminder[] = [
    ...feedReminder(answer, settings, now),
    ...(sleep && !sleep.endedAt
      ? [{ id: DAY_IDS.sleep, kind: 'sleep' as const, since: instantOf(sleep.startedAt) }]
      : []),
    ...dueGrowthChecks(answer, settings.reminders, now).map((due) => {
      return { id: DAY_IDS[due.kind], kind: 'due' as const, due }
    }),
    ...stashReminder(answer, now),
    ...(settings.monthly && baby ? birthdayReminder(baby, now) : []),
    ...clothesReminder(settings, now),
    ...bedReminder(answer, settings, now),
    ...diaperReminder(answer, settings, now),
    ...questions(answer, settings, now),
  ]
  return pausePlan(plan, answer.pause)
}

function feedReminder(answer: Dashboard, settings: NotifySettings, now: number): PlannedReminder[] {
  if (answer.feedingNow) return []
  const { feedLeadMin, feedIntervalMin, feedNight, feedPin } = settings
  const snoozedUntil = settings.snoozeUntil ?? 0
  if (feedLeadMin !== null) {
    const target = nextFeedTarget(answer, feedPin)
    if (!target) return []
    const at = Math.max(target.at - feedLeadMin * MINUTE_MS, snoozedUntil)
    if (at <= now || (isAtNight(at) && !feedNight)) return []
    return [{ id: DAY_IDS.feed, kind: 'feed', at, ...(at < target.at && { target: target.at }) }]
  }
  const last = feedIntervalMin === null ? undefined : lastFed(answer)
  const at = last ? Math.max(last.at + (feedIntervalMin ?? 0) * MINUTE_MS, snoozedUntil) : 0
  return at > now ? [{ id: DAY_IDS.feed, kind: 'feed', at }] : []
}

function stashReminder({ stashSoonestAt }: Dashboard, now: number): PlannedReminder[] {
  const expires = instantOf(stashSoonestAt)
  return expires - DAY_MS > now ? [{ id: DAY_IDS.stash, kind: 'stash', at: expires - DAY_MS, expires }] : []
}

function birthdayReminder({ birthDate }: FamilyChild, now: number): PlannedReminder[] {
  const birthday = nextMonthBirthday(birthDate, now)
  return birthday ? [{ id: DAY_IDS.month, kind: 'month', ...birthday }] : []
}

function clothesReminder({ clothes, clothesSoon }: NotifySettings, now: number): PlannedReminder[] {
  if (!clothes || !clothesSoon) return []
  const { item, size } = clothesSoon
  const until = instantOf(clothesSoon.until)
  const day = new Date(until)
  day.setDate(day.getDate() - CLOTHES_LEAD_DAYS)
  const at = day.setHours(CLOTHES_HOUR, 0, 0, 0)
  return at > now ? [{ id: DAY_IDS.clothes, kind: 'clothes', at, item, size, until }] : []
}

function bedReminder(answer: Dashboard, settings: NotifySettings, now: number): PlannedReminder[] {
  const { bedLeadMin, bedNight, bedPin } = settings
  const bedtime = bedLeadMin === null ? undefined : nextBedtime(answer, bedPin, bedShifts())
  if (!bedtime) return []
  const at = bedtime.bed - (bedLeadMin ?? 0) * MINUTE_MS
  return at > now && (bedNight || !isAtNight(at)) ? [{ id: DAY_IDS.bed, kind: 'bed', at, ...bedtime }] : []
}

function diaperReminder(
  { lastDiaper }: Dashboard,
  { diaperMin, diaperNight }: NotifySettings,
  now: number,
): PlannedReminder[] {
  const last = instantOf(lastDiaper?.at)
  const at = diaperMin === null ? Number.NaN : last + diaperMin * MINUTE_MS
  return at > now && (diaperNight || !isAtNight(at)) ? [{ id: DAY_IDS.diaper, kind: 'diaper', at, last }] : []
}

/** Whether what runs for longer than usual was only forgotten. */
function questions(answer: Dashboard, { askSnooze }: NotifySettings, now: number): PlannedReminder[] {
  const { sleep, feedingNow, walk, ask } = answer
  const running = [
    {
      what: 'sleep' as const,
      entry: sleep?.endedAt ? null : sleep,
      since: sleep?.startedAt,
      from: ask?.sleep,
    },
    { what: 'feed' as const, entry: feedingNow, since: feedingNow?.startedAt, from: ask?.feeding },
    { what: 'walk' as const, entry: walk, since: walk?.at, from: ask?.walk },
  ]
  return running.flatMap(({ what, entry, since, from }) => {
    if (!entry || !from) return []
    const at = askTime(Math.max(instantOf(from.at), askSnooze[entry.id] ?? 0))
    return at > now ? [{ id: ASK_IDS[what], kind: 'ask' as const, what, at, since: instantOf(since) }] : []
  })
}

type AnswerOf = (childId: string) => Dashboard | undefined

/**
 * The plan of the family: each child has its own ids, and only the current one stands for what all share. So does its
 * pause, which may have ended a moment ago.
 */
export function planAllChildren(
  current: Dashboard,
  children: readonly FamilyChild[],
  answerOf: AnswerOf,
  settings: NotifySettings,
  now: number,
  currentId: string | undefined,
): ChildReminder[] {
  if (children.length < 2) {
    return planReminders(current, settings, now).map((planned) => {
      return { planned, answer: current, childId: currentId }
    })
  }
  return children.flatMap((child, position) => {
    const isCurrent = child.id === currentId
    const known = isCurrent ? current : answerOf(child.id)
    if (!known) return []
    const answer = { ...known, pause: current.pause }
    return planReminders(answer, settings, now)
      .filter(({ kind }) => isCurrent || (kind !== 'stash' && kind !== 'clothes'))
      .map((planned) => ({
        planned: { ...planned, id: planned.id + CHILD_IDS * position },
        answer,
        childId: child.id,
        ...(planned.kind !== 'stash' && { name: childName(child) }),
      }))
  })
}

export type SleepingChild = {
  id: string
  name: string
  sex: 'm' | 'f'
  sleep: NonNullable<Dashboard['sleep']>
  answer: Dashboard
}

/** Who sleeps now, the one who fell asleep first before the others. `isUp` tells who was seen to wake up since. */
export function sleepingChildren(
  current: Dashboard,
  children: readonly FamilyChild[],
  currentId: string | undefined,
  isUp: (childId: string) => boolean,
): SleepingChild[] {
  const own = { ...current.baby, id: currentId ?? '' }
  const family = children.length < 2 ? [own] : children
  return family
    .flatMap((child) => {
      const answer = child.id === own.id ? current : cachedChildAnswer(child.id)
      const sleep = answer?.sleep
      if (!answer || !sleep || sleep.endedAt || isUp(child.id)) return []
      const sex = child.sex ?? answer.baby?.sex ?? 'm'
      return [{ id: child.id, name: childName(child), sex, sleep, answer }]
    })
    .sort((a, b) => instantOf(a.sleep.startedAt) - instantOf(b.sleep.startedAt))
}
