/** What a family has planned for its children: lists with one plan a child. */

import * as z from 'zod/mini'
import { isRecord, listOf } from '../../core/platform/outside'
import type { FeedPlan } from '../rules/feedPlan'
import type { PlannedFormula } from '../rules/formulaSwitch'
import { isPlan, type Plan } from '../rules/records'
import type { SupplyPlan } from '../rules/supplyPlans'
import { feedPlan, plannedFormula } from '../schemas/plans'
import { type SupplyItem, supplyItem } from '../schemas/supplies'
import { babiesOf } from './baby'
import type { Diary } from './draft'

export type PlanList = 'feedPlans' | 'medPlans' | 'mealPlans' | 'formulaPlans' | 'supplyPlans'

/** The plans of the children that the diary still has. */
export async function plansOf(diary: Diary, list: PlanList): Promise<Plan[]> {
  const ids = new Set((await babiesOf(diary)).map(({ id }) => id))
  return listOf(await diary.meta(list))
    .filter(isPlan)
    .filter(({ babyId }) => ids.has(babyId))
}

export const planOf = async (diary: Diary, list: PlanList, babyId: string): Promise<Plan | undefined> =>
  (await plansOf(diary, list)).find((plan) => plan.babyId === babyId)

/** Puts the plan in place of the one that the child had. */
export async function keepPlan<Kept extends Plan>(diary: Diary, list: PlanList, plan: Kept): Promise<Kept> {
  diary.setMeta(list, [...(await plansOfOthers(diary, list, plan.babyId)), plan])
  return plan
}

export async function dropPlan(diary: Diary, list: PlanList, babyId: string) {
  diary.setMeta(list, await plansOfOthers(diary, list, babyId))
}

const plansOfOthers = async (diary: Diary, list: PlanList, babyId: string) =>
  (await plansOf(diary, list)).filter((plan) => plan.babyId !== babyId)

// ---- What the diary itself counts with: as much of the plans as can be read ----

export async function feedPlansOf(diary: Diary): Promise<(FeedPlan & { babyId: string })[]> {
  return (await plansOf(diary, 'feedPlans')).flatMap(({ babyId, doneUntil, ...sent }) => {
    const { data } = z.safeParse(feedPlan, sent)
    if (!data) return []
    return { ...data, babyId, ...(typeof doneUntil === 'string' && { doneUntil }) }
  })
}

export async function formulasOf(diary: Diary, babyId: string): Promise<PlannedFormula[]> {
  const plan = await planOf(diary, 'formulaPlans', babyId)
  return listOf(plan?.items).flatMap((item) => z.safeParse(plannedFormula, item).data ?? [])
}

const isSupplyItem = (item: unknown): item is SupplyItem => z.safeParse(supplyItem, item).success

export async function supplyPlansOf(diary: Diary): Promise<SupplyPlan[]> {
  const plans = await plansOf(diary, 'supplyPlans')
  return plans.map(({ babyId, items }) => ({ babyId, items: listOf(items).filter(isSupplyItem) }))
}

/** Writes down what happened to a child's stocks; what its list knows already stays as it is. */
export async function addSupplyItems(diary: Diary, babyId: string, items: readonly SupplyItem[]) {
  const plan = await planOf(diary, 'supplyPlans', babyId)
  const known = listOf(plan?.items)
  const ids = new Set(known.filter(isRecord).map(({ id }) => id))
  await keepPlan(diary, 'supplyPlans', {
    ...plan,
    babyId,
    items: [...known, ...items.filter(({ id }) => !ids.has(id))],
  })
}
