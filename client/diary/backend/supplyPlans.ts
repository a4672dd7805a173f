import { isRecord, listOf } from '../../core/platform/outside'
import type { SupplyPlan } from '../rules/supplyPlans'
import type { Diary } from './draft'

/** Each child's list of what happened to its diapers and formula. */
export const supplyPlansOf = async (diary: Diary): Promise<SupplyPlan[]> =>
  listOf(await diary.meta('supplyPlans')).filter(isPlan)

const isPlan = (value: unknown): value is SupplyPlan =>
  isRecord(value) && typeof value.babyId === 'string' && Array.isArray(value.items)
