/** What the family decides for all its members and children. */

import * as z from 'zod/mini'
import { newUuid } from '../../core/platform/app'
import { recordOf } from '../../core/platform/outside'
import { isFeature } from '../rules/features'
import { isOwnTareKey, isTareKey, TARE_GRAMS_MAX } from '../rules/sizes'
import { latestTrackingOn, spreadTracking, type TrackingItem } from '../rules/supplyPlans'
import { recentTime } from '../schemas/entries'
import { storedId, text, whole } from '../schemas/fields'
import { BOTTLE_MILKS, dayWay } from './account'
import { babiesOf, type LocalSpace, localSpace, localUser } from './baby'
import { addSupplyItems, supplyPlansOf } from './planLists'
import { jsonResponse, type LocalRequest, Refusal, registerHandler } from './router'

const MOST_OWN_TARE = 20

/** Registers an edit of the family; its new fields are kept and answered. */
function registerSpaceEdit<Schema extends z.core.$ZodType>(
  path: string,
  schema: Schema,
  change: (
    edit: z.infer<Schema>,
    space: LocalSpace,
    request: LocalRequest,
  ) => Promise<Record<string, unknown>> | Record<string, unknown>,
  answerOf = (changed: Record<string, unknown>): unknown => changed,
) {
  // The space is read before the change runs and written back after it, so a change function
  // returns its new fields instead of writing the space itself. A body that fails the schema
  // throws before anything is stored.
  registerHandler('PATCH', `space/${path}`, async (request) => {
    const { body, diary } = request
    const space = await localSpace(diary)
    if (!space) throw new Refusal(401, 'err.auth')
    const changed = await change(z.parse(schema, body), space, request)
    // The merge is shallow: a change to one key inside features or tare has to return that whole
    // object, or its other keys are lost.
    diary.setMeta('space', { ...space, ...changed })
    return jsonResponse(answerOf(changed))
  })
}

const featureSwitch = z.object({
  key: z.string().check(z.refine(isFeature)),
  on: z.boolean(),
  id: z.optional(storedId),
  at: z.optional(recentTime),
})

registerSpaceEdit(
  'features',
  featureSwitch,
  async ({ key, on, id = newUuid(), at }, space, { diary, now }) => {
    const features = { ...recordOf(space.features) }
    // Every other switch lives in the space alone and needs no entry in the children's lists.
    if (key !== 'formulaStock') return { features: { ...features, [key]: on } }
    // Whether formula is counted is written into every child's list, so that phones can agree on it.
    const item: TrackingItem = {
      id,
      at: at ?? new Date(now).toISOString(),
      key: 'formula',
      type: 'tracking',
      on,
    }
    const babyIds = (await babiesOf(diary)).map((baby) => baby.id)
    const plans = spreadTracking(await supplyPlansOf(diary), babyIds, item)
    for (const { babyId, items } of plans) await addSupplyItems(diary, babyId, items)
    // The switch is read back from the spread lists rather than copied from the request, so it
    // agrees with what the lists say.
    return { features: { ...features, [key]: latestTrackingOn(plans, on, now) } }
  },
  ({ features }) => features,
)

/**
 * An own key needs a name when a weight is set; null grams removes the entry, and then no name is
 * asked for.
 */
const tareEdit = z
  .object({
    key: z.string().check(z.refine(isTareKey)),
    grams: z.nullable(whole(1, TARE_GRAMS_MAX)),
    name: z.nullish(text(1, 30)),
  })
  .check(z.refine(({ key, grams, name }) => !isOwnTareKey(key) || grams === null || !!name))

registerSpaceEdit('tare', tareEdit, ({ key, grams, name }, space) => {
  // The edited key is taken out first, so it isn't counted against the limit. With 20 own entries,
  // changing one of them sees 19 others and passes, while a new one sees 20 and is refused.
  const { [key]: _, ...others } = recordOf(space.tare)
  if (grams === null) return { tare: others }
  const isOwn = isOwnTareKey(key)
  if (isOwn && Object.keys(others).filter(isOwnTareKey).length >= MOST_OWN_TARE) {
    throw new Refusal(400, 'err.invalid')
  }
  // A name sent for a key that isn't an own one is dropped.
  return { tare: { ...others, [key]: { g: grams, ...(isOwn && name && { n: name }) } } }
})

// The field has one name in the space and another on the wire: a body with from 'end' is kept as
// feedFrom 'end' and answered as from 'end'.
registerSpaceEdit(
  'feed-from',
  z.object({ from: z.enum(['start', 'end']) }),
  ({ from }) => ({ feedFrom: from }),
  ({ feedFrom }) => ({ from: feedFrom }),
)
registerSpaceEdit(
  'bottle-milk',
  z.object({ mode: z.enum(BOTTLE_MILKS) }),
  ({ mode }) => ({ bottleMilk: mode }),
  ({ bottleMilk }) => ({ mode: bottleMilk }),
)
registerSpaceEdit(
  'day-way',
  z.object({ way: dayWay }),
  ({ way }) => ({ dayWay: way }),
  (changed) => ({ way: changed.dayWay }),
)

registerSpaceEdit('pause', z.object({ on: z.boolean() }), async ({ on }, space, { diary, now }) => {
  const user = await localUser(diary)
  if (!user) throw new Refusal(401, 'err.auth')
  const begun = { at: new Date(now).toISOString(), by: user.id, byName: user.name }
  // Pausing again keeps the time and the person of the first pause; switching it off clears both.
  return { pause: on ? (space.pause ?? begun) : null }
})
