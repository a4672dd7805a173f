/** What a child has reached: its teeth, its newest skills, its first solid food, its best night. */

import { isOwn } from '../../rules/activities'
import { isWater } from '../../rules/meals'
import { byText } from '../../rules/records'
import { isFreshLongSleep, sleepMs, startsWeekAfter } from '../../rules/sleepModels'
import type { Milestone, Tooth } from '../development'
import type { RowOf } from '../draft'
import { type Dated, earliest, newest, oldest } from './dated'

const SHOWN_SKILLS = 5

type Reached = {
  teeth: readonly Tooth[]
  milestones: readonly Milestone[]
  solids: readonly Dated<RowOf<'solids'>>[]
  portions: readonly Dated<RowOf<'portions'>>[]
  marks: readonly Dated<RowOf<'marks'>>[]
  sleeps: readonly Dated<RowOf<'sleeps'>>[]
  /** None while the baby sleeps. */
  lastSleep: RowOf<'sleeps'> | undefined
  now: number
}

export function dashboardScene({
  teeth,
  milestones,
  solids,
  portions,
  marks,
  sleeps,
  lastSleep,
  now,
}: Reached) {
  const toothDates = teeth.flatMap(({ date }) => date || []).sort()
  const foods = [...solids, ...portions.filter(({ row }) => !isWater(row))]
  const isFirstUnknown = solids.some(({ row }) => row.earlier)
  const baths = marks.filter(({ row }) => row.kind === 'bath')
  return {
    teeth: toothDates.length,
    lastTooth: toothDates.at(-1) ?? null,
    skills: newestSkills(milestones),
    firstSolidAt: isFirstUnknown ? null : (oldest(foods)?.row.at ?? null),
    lastBathAt: newest(baths)?.row.at ?? null,
    partnerJoinedAt: null,
    bestSleepMs: lastSleep ? bestSleepBefore(lastSleep, sleeps, now) : null,
  }
}

const newestSkills = (milestones: readonly Milestone[]) =>
  milestones
    .flatMap(({ skill, date, undated }) => (date && !undated && !isOwn(skill) ? [{ skill, date }] : []))
    .sort((a, b) => byText(b.date, a.date) || byText(b.skill, a.skill))
    .slice(0, SHOWN_SKILLS)

/** The longest sleep before this one, if this one is a long night of which a family wants to know that. */
function bestSleepBefore(last: RowOf<'sleeps'>, sleeps: Reached['sleeps'], now: number): number | null {
  if (!isFreshLongSleep(last, now) || !startsWeekAfter(last, earliest(sleeps))) return null
  const lengths = sleeps.filter(({ row }) => row.id !== last.id).map(({ row }) => sleepMs(row) || 0)
  return lengths.reduce((best, ms) => Math.max(best, ms), 0) || null
}
