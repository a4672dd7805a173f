/**
 * What is known of a child's medicines. The diary on this phone answers, with what waits to be sent: a dose that was
 * noted a minute ago must not be called for again. Those of the other parent come with the next sync.
 */

import * as z from 'zod/mini'
import { reportFault } from '../../../core/reports/faults'
import { type ApiOptions, api } from '../../../core/request/api'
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

/** What is planned for a child, and what it was given. */
export type ChildPlan = { items: PlannedMedicine[]; rows: HealthEntry[] }
/** By the ids of the children. */
export type Records = ReadonlyMap<string, readonly MedicineRecord[]>
export type Plans = ReadonlyMap<string, ChildPlan>

/** Where the diary on this phone isn't whole yet, the service is asked, and reminders can't wait for it long. */
const FROM_DIARY: ApiOptions = { quick: true }
/** The service itself, and nobody in its place. */
export const FROM_SERVICE: ApiOptions = { net: true }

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
  whom: ApiOptions,
): Promise<Map<string, Row[]>> {
  const answers = await Promise.allSettled(
    childIds.map(async (id) =>
      z.parse(rows, await api<unknown>(`${path}baby=${encodeURIComponent(id)}`, {}, whom)),
    ),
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

export const fetchDoseMeds = (childIds: readonly string[], whom = FROM_DIARY): Promise<Records> =>
  ofChildren(childIds, '/health/meds?', medicines, whom)

export async function fetchMedPlans(childIds: readonly string[], whom = FROM_DIARY): Promise<Plans> {
  if (childIds.length === 0) return new Map()
  const answer = await api<unknown>('/med-plans', {}, whom).catch((error: unknown) => {
    if (isNotFound(error)) reportMissing(childIds.length, childIds.length)
    throw error
  })
  const all = z.parse(plans, answer)
  const rows = await ofChildren(childIds, '/health/events?kind=med&limit=100&', given, whom)
  return new Map(
    childIds.map((id) => [
      id,
      {
        items: normMedPlans(all.find(({ babyId }) => babyId === id)?.items ?? []),
        rows: (rows.get(id) ?? []).map((row) => ({ ...row, kind: 'med' as const })),
      },
    ]),
  )
}
