/** What the family's reminders and widgets read of a child's dashboard, as the diary or the service answers it. */

import { diaryDayStartMs, historyStart } from '../../core/platform/days'
import { quietly } from '../../core/platform/jobs'
import { api } from '../../core/request/api'
import type { BornChild } from '../rules/ages'
import type { FeedFrom } from '../rules/feedings'
import type { FeedPlan } from '../rules/feedPlan'
import type { MealRow } from '../rules/meals'
import type { Diaper, Feeding, Portion, Sleep, Time } from '../rules/records'
import type { DayOrder } from '../rules/sleepDays'
import type { OutfitGroup, OutfitItem } from '../tables/garments'
import { onFamilyLeft } from './familyWork'
import type { CareItem } from './growth/checks'

export type Sex = 'm' | 'f'

/** A child as the profile and the dashboard name it. */
export type FamilyChild = BornChild & {
  id: string
  name?: string | null
  sex?: Sex
  photoId?: string | null
  /** Minutes between feedings, and awake between sleeps, as the family set them itself. */
  feedOwnMin?: number | null
  wakeOwnMin?: number | null
  /** The minute of the day at which the family wants the night to begin. */
  bedGoalMin?: number | null
  /** Its growth is read against that of children with Down syndrome. */
  dsGrowth?: boolean
  /** The country whose vaccination calendar it follows. */
  vaccineCalendar?: string | null
  outfit?: OutfitSettings | null
}

/** What a child wears by its family's own choice, and the size that it wears already. */
export type OutfitSettings = {
  alt?: Partial<Record<OutfitGroup, number>>
  hide?: readonly OutfitItem[]
  sizeOffset?: number
  sizeMinMm?: number
  sizeMinAt?: string
}

type FeedingRow = Feeding & { id: string }
/** When to ask whether something still runs, and when it probably ended. */
type Ask = { at: string; guess?: string | null }
type Nights = { sleepMs?: number | null; wakeups?: number | null; feedings?: number | null }

export type Dashboard = {
  baby?: FamilyChild | null
  pause?: { at: string; by?: string | null; byName?: string } | null
  feedFrom?: FeedFrom
  dayWay?: DayOrder
  feedingNow?: FeedingRow | null
  lastFeeding?: FeedingRow | null
  lastMeal?: FeedingRow | MealRow | null
  feedNext?: { at?: string | null; plan?: boolean; own?: boolean } | null
  feedPlan?: FeedPlan | null
  sleep?: { id: string; startedAt: string; endedAt?: Time } | null
  wake?: {
    usualMs: number
    bedWindow?: readonly [from: number, to: number] | null
    sleepMs?: number | null
  } | null
  walk?: { id: string; at: string } | null
  ask?: { sleep?: Ask | null; feeding?: Ask | null; walk?: Ask | null } | null
  lastDiaper?: { at: string } | null
  stashSoonestAt?: string | null
  lastWeight?: { grams: number; at: string } | null
  lastHeightAt?: string | null
  nextCare?: CareItem | null
  lastAt?: Readonly<Record<string, string>>
  usual?: {
    day?: {
      ml?: number | null
      wakeSleepMs?: number | null
      diapers?: number | null
      feedings?: number | null
    } | null
    night?: Nights | null
    nightUsual?: Nights | null
    napMs?: number | null
  } | null
  since?: {
    feedings?: readonly FeedingRow[]
    sleeps?: readonly Sleep[]
    diapers?: readonly Diaper[]
    portions?: readonly Portion[]
    bed?: number | null
  }
}

/**
 * The child's day as the diary on this phone has it, with what waits to be sent; nothing when it can't be read. Where
 * that diary isn't whole yet, the service is asked, and reminders can't wait for it long.
 */
export async function loadDashboard(childId: string, now = Date.now()): Promise<Dashboard | undefined> {
  const query = new URLSearchParams({
    baby: childId,
    today: new Date(diaryDayStartMs(now)).toISOString(),
    from: historyStart(now).toISOString(),
  })
  const answer = await quietly(() => api<Dashboard>(`/dashboard?${query}`, {}, { quick: true }))
  return answer?.baby?.id === childId ? answer : undefined
}

/** The last dashboards of the family's other children: each pass loads them anew, and screens may put one here. */
export const childAnswers = new Map<string, Dashboard>()

export const cachedChildAnswer = (childId: string): Dashboard | undefined => childAnswers.get(childId)

export const clearChildAnswers = () => childAnswers.clear()
onFamilyLeft(clearChildAnswers)
