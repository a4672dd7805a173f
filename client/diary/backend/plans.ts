/** What a family plans for each child: bottles, medicines, meals and formulas; and what it has in stock. */

import * as z from 'zod/mini'
import { zoneName } from '../../core/platform/clock'
import { diaryDayKey } from '../../core/platform/days'
import { recordOf } from '../../core/platform/outside'
import { isCloudOwner } from '../../core/storage/diary'
import { featureOn } from '../rules/features'
import { normMedPlans } from '../rules/medicinePlans'
import { numberOf } from '../rules/records'
import { supplyLedger } from '../rules/supplies'
import { isTracking, ledgerItemsFor } from '../rules/supplyPlans'
import * as schemas from '../schemas/plans'
import { supplyItem } from '../schemas/supplies'
import { enterPlannedBottles } from './autoFeedings'
import { babiesOf, resolveBaby } from './baby'
import {
  addSupplyItems,
  dropPlan,
  formulasOf,
  keepPlan,
  type PlanList,
  planOf,
  plansOf,
  supplyPlansOf,
} from './planLists'
import { jsonResponse, type LocalRequest, Refusal, registerHandler } from './router'
import { created, done, rowsOfBaby } from './rows'

/**
 * The keys are the first piece of each path and the values are the lists in which the plans are
 * kept. `satisfies` checks each value against `PlanList`, while `as const` keeps the exact names
 * that the calls below need.
 */
const LISTS = {
  'feed-plans': 'feedPlans',
  'med-plans': 'medPlans',
  'meal-plans': 'mealPlans',
  'formula-plans': 'formulaPlans',
  'supply-plans': 'supplyPlans',
} as const satisfies Record<string, PlanList>

// GET answers with the whole list, for all children. DELETE is registered for every list except
// the supply plans, which the loop leaves before it gets there.
for (const [path, list] of Object.entries(LISTS)) {
  registerHandler('GET', path, async ({ diary }) => jsonResponse(await plansOf(diary, list)))
  if (list === 'supplyPlans') continue
  registerHandler('DELETE', `${path}/:babyId`, async (request) => {
    // The child is looked up before `dropPlan` is called, so an unknown id ends in a 404 and no
    // plan is touched.
    await dropPlan(request.diary, list, await babyNamedBy(request))
    return done()
  })
}

/** The id of the child that the path names. */
async function babyNamedBy({ diary, parts }: LocalRequest): Promise<string> {
  // `parts` has no `/api`, so the id is the second piece: `/api/feed-plans/mira` gives
  // `['feed-plans', 'mira']`.
  const baby = (await babiesOf(diary)).find(({ id }) => id === parts[1])
  if (!baby) throw new Refusal(404, 'err.babyMissing')
  return baby.id
}

registerHandler('PUT', 'feed-plans/:babyId', async (request) => {
  const { diary, body, now } = request
  const babyId = await babyNamedBy(request)
  const plan = z.parse(schemas.feedPlan, body)
  // What the old plan still owes comes first; nothing that lies before the change comes later.
  if (!(await isCloudOwner(diary.meta))) await enterPlannedBottles(diary, now)
  // The new plan counts as carried out up to the moment of this request. The field stands after
  // `...plan`, so this moment wins over any such value in the body. Had it been kept before the
  // old plan's bottles were entered, the time up to now would already look settled.
  const doneUntil = new Date(now).toISOString()
  return jsonResponse(await keepPlan(diary, 'feedPlans', { babyId, ...plan, doneUntil }))
})

registerHandler('PUT', 'meal-plans/:babyId', async (request) => {
  const babyId = await babyNamedBy(request)
  const { items } = z.parse(schemas.mealPlan, request.body)
  return jsonResponse(await keepPlan(request.diary, 'mealPlans', { babyId, items }))
})

registerHandler('PUT', 'med-plans/:babyId', async (request) => {
  const babyId = await babyNamedBy(request)
  const { items } = z.parse(schemas.medicinePlan, request.body)
  // The items are normalised against the diary day of this request's `now`, and not against a
  // second reading of the clock that could fall on another day.
  return keepWithRevision(request, 'medPlans', {
    babyId,
    items: normMedPlans(items, diaryDayKey(request.now)),
  })
})

registerHandler('PUT', 'formula-plans/:babyId', async (request) => {
  const babyId = await babyNamedBy(request)
  const { items } = z.parse(schemas.formulaPlan, request.body)
  return keepWithRevision(request, 'formulaPlans', { babyId, items })
})

/** The revision is the service's own: it tells by it whether a plan was changed elsewhere. */
async function keepWithRevision(
  { diary }: LocalRequest,
  list: 'medPlans' | 'formulaPlans',
  plan: { babyId: string; items: unknown[] },
) {
  // The revision is read from the plan that is about to be replaced, within the same write, so no
  // other write in turn can come between. Without a stored revision the key is left out
  // altogether, not written as undefined.
  const rev = (await planOf(diary, list, plan.babyId))?.rev
  return jsonResponse(await keepPlan(diary, list, rev === undefined ? plan : { ...plan, rev }))
}

// ---- Stocks ----

registerHandler('POST', 'supply-plans/:babyId', async (request) => {
  // `resolveBaby` goes by the request and not by the piece of the path, so the two have to agree.
  // A path that names another child is refused before the body is even parsed.
  const { baby } = await resolveBaby(request)
  const { diary, body, parts } = request
  if (parts[1] !== baby.id) throw new Refusal(404, 'err.babyMissing')
  const item = z.parse(supplyItem, body)
  // The family switches that for all its children at once.
  if (isTracking(item)) throw new Refusal(400, 'err.invalid')
  await addSupplyItems(diary, baby.id, [item])
  return created()
})

registerHandler('GET', 'supply-state', async (request) => {
  const { baby, space } = await resolveBaby(request)
  const { diary, now } = request
  // Diapers are counted for every child of the family, unlike the feedings, which are this child's
  // alone. A diaper without a child reads as an empty id and falls out, as does one of a child
  // that is no longer listed.
  const ids = new Set((await babiesOf(diary)).map(({ id }) => id))
  // What another member wrote as an amount may be none; it must not spoil the sum.
  const feedings = (await rowsOfBaby(diary, 'feedings', baby)).map((row) => ({
    ...row,
    amountMl: numberOf(row.amountMl),
    formulaWasteMl: numberOf(row.formulaWasteMl),
  }))
  const diapers = (await diary.all('diapers')).filter(({ babyId }) => ids.has(babyId ?? ''))
  // The ledger is worked out anew from the rows at each request, and nothing is written here. The
  // features come from the space as unknown data, so they pass through `recordOf` before the
  // switch is read.
  return jsonResponse(
    supplyLedger({
      items: ledgerItemsFor(await supplyPlansOf(diary), baby.id),
      feedings,
      diapers,
      plan: await formulasOf(diary, baby.id),
      now,
      isTracked: featureOn(recordOf(space.features), 'formulaStock'),
      zone: zoneName(),
    }),
  )
})
