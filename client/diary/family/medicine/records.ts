/**
 * What the diary knows of a child's medicines. Its newest state is asked for: a dose that the other parent gave a
 * minute ago must not be called for again. And only a clear answer may end a reminder.
 */

import * as z from 'zod/mini'
import { reportFault } from '../../../core/reports/faults'
import { api } from '../../../core/request/api'
import { ApiError, isNotFound } from '../../../core/request/errors'
import { normMedPlans, type PlannedMedicine } from '../../rules/medicinePlans'
import type { HealthEntry } from '../../rules/records'

const text = z.nullish(z.string())
const medicines = z.array(
  z.object({
    medName: z.string(),
    doseText: text,
    /** When it was last given. */
    at: text,
    everyHours: z.nullish(z.number()),
    untilAt: text,
  }),
)
export type MedicineRecord = z.infer<typeof medicines>[number]

const given = z.array(z.object({ id: z.optional(z.string()), medName: text, at: text, slot: text }))
const plans = z.array(
  z.object({
    babyId: z.string(),
    items: z.array(
      z.object({
        name: z.string(),
        dose: text,
        times: z.optional(z.array(z.unknown())),
        doses: z.optional(z.unknown()),
        sched: z.optional(z.unknown()),
        from: z.optional(z.unknown()),
        until: z.optional(z.unknown()),
        ended: z.optional(z.unknown()),
      }),
    ),
  }),
)

export type ChildPlan = { items: PlannedMedicine[]; rows: HealthEntry[] }
/** By the ids of the children. */
export type Records = ReadonlyMap<string, readonly MedicineRecord[]>
export type Plans = ReadonlyMap<string, ChildPlan>

const ask = (path: string) => api<unknown>(path, {}, { fresh: true })

/** The child is no longer in the diary. Any other 404 only tells that the way to the service was wrong. */
const isChildGone = (error: unknown) => error instanceof ApiError && error.code === 'err.babyMissing'

function reportMissing(missing: number, all: number) {
  if (missing === 0) return
  const message = `дозы по детям без сервера: ${missing} из ${all}`
  reportFault('storage', { message, place: 'doseRemind' })
}

/** The answers for several children; nothing for those who are gone. */
async function ofChildren<Row>(
  childIds: readonly string[],
  path: string,
  rows: z.ZodMiniType<Row[]>,
): Promise<Map<string, Row[]>> {
  const answers = await Promise.allSettled(
    childIds.map(async (id) => z.parse(rows, await ask(`${path}baby=${encodeURIComponent(id)}`))),
  )
  const failures = answers.flatMap((answer) => (answer.status === 'rejected' ? [answer.reason] : []))
  reportMissing(failures.filter(isNotFound).length, childIds.length)
  const failure = failures.find((error) => !isChildGone(error))
  if (failure) throw failure
  return new Map(
    childIds.map((id, index) => {
      const answer = answers[index]
      return [id, answer?.status === 'fulfilled' ? answer.value : []]
    }),
  )
}

export const fetchDoseMeds = (childIds: readonly string[]): Promise<Records> =>
  ofChildren(childIds, '/health/meds?', medicines)

export async function fetchMedPlans(childIds: readonly string[]): Promise<Plans> {
  if (childIds.length === 0) return new Map()
  const answer = await ask('/med-plans').catch((error: unknown) => {
    if (isNotFound(error)) reportMissing(childIds.length, childIds.length)
    throw error
  })
  const all = z.parse(plans, answer)
  const planned = all.filter(({ babyId, items }) => childIds.includes(babyId) && items.length > 0)
  const rows = await ofChildren(
    planned.map(({ babyId }) => babyId),
    '/health/events?kind=med&limit=100&',
    given,
  )
  return new Map(
    planned.map(({ babyId, items }) => [
      babyId,
      {
        items: normMedPlans(items),
        rows: (rows.get(babyId) ?? []).map((row) => ({ ...row, kind: 'med' as const })),
      },
    ]),
  )
}
