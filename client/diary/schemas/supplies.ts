/** What happens to a child's stock of diapers and formula: each item of its list is one event. */

import * as z from 'zod/mini'
import { amount, INVALID, positive, storedId, text, time, whole } from './fields'

const MOST_GRAMS = 5_000
const MOST_DIAPERS = 100_000

const supplyConfig = z
  .object({
    /** Grams in one tin. */
    size: positive(MOST_GRAMS),
    scoopG: positive(MOST_GRAMS),
    scoops: positive(MOST_GRAMS),
    readyMl: positive(MOST_GRAMS),
    remind: z.boolean(),
    threshold: whole(0, 10_000),
    enabled: z.boolean(),
  })
  // A milliliter can't hold more than a gram of powder.
  .check(z.refine(({ scoopG, scoops, readyMl }) => (scoopG * scoops) / readyMl <= 1, { error: INVALID }))
export type SupplyConfig = z.infer<typeof supplyConfig>

const tin = z.string().check(z.minLength(1), z.maxLength(80))
const common = { id: storedId, at: time, key: z.union([z.literal(['diapers', 'formula']), storedId]) }

export const supplyItem = z
  .discriminatedUnion('type', [
    z.object({ ...common, type: z.literal('product'), name: text(1, 60) }),
    z.object({ ...common, type: z.literal('tracking'), on: z.boolean() }),
    z.object({ ...common, type: z.literal('configure'), config: supplyConfig }),
    z.object({ ...common, type: z.literal('buy'), size: positive(MOST_GRAMS), count: whole(1, 100) }),
    z.object({ ...common, type: z.literal('count'), amount: amount(0, MOST_DIAPERS) }),
    z.object({ ...common, type: z.literal('add'), amount: positive(MOST_DIAPERS) }),
    z.object({ ...common, type: z.literal('adjust'), jarId: tin, amount: amount(0, MOST_DIAPERS) }),
    z.object({ ...common, type: z.literal('open'), jarId: tin }),
    z.object({ ...common, type: z.literal('discard'), jarId: tin }),
    z.object({ ...common, type: z.literal('void'), target: storedId }),
  ])
  .check(z.refine(fitsItsStock, { error: INVALID }))
export type SupplyItem = z.infer<typeof supplyItem>

const ONLY_OF_TINS = ['product', 'buy', 'adjust', 'open', 'discard']
const ONLY_OF_DIAPERS = ['count', 'add']

/** Tins are bought and opened, diapers are counted; `formula` stands for the switch of the whole family. */
function fitsItsStock(item: { key: string; type: string; amount?: number }): boolean {
  if (item.type === 'tracking' || item.key === 'formula') {
    return item.type === 'tracking' && item.key === 'formula'
  }
  if (item.key !== 'diapers') return !ONLY_OF_DIAPERS.includes(item.type)
  return !ONLY_OF_TINS.includes(item.type) && Number.isInteger(item.amount ?? 0)
}
