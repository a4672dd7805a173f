/** One diary joins another: all of it, or nothing. What the other one has already stays as it is there. */

import type { Context } from 'hono'
import * as z from 'zod/mini'
import { LIST_KINDS } from '../../client/core/sync/diaryPaths.ts'
import { bodyOf, Refusal } from '../answers.ts'
import type { Family } from '../families.ts'
import type { Desk } from '../service.ts'
import { PLANS } from './plans.ts'
import type { Row, Space } from './spaces.ts'

export const MOST_BABIES = 3
/** Short lists of a child, and what their entries go by. */
const LEARNED = { teeth: 'tooth', milestones: 'skill' }

/**
 * The number of children is checked before the first change, as nothing below is ever taken back.
 * Later steps skip what is known, so the same dump can come again: the second time `rows` is 0.
 */
export const mergeDiary =
  ({ families, spaces, photos }: Desk) =>
  async (c: Context) => {
    const family = families.signedIn(c.req.raw)
    const { babies, rows, features, photosFrom, ...lists } = await bodyOf(c, DUMP)
    const former = families.byToken(photosFrom)
    const isNew = (baby: { id: string }) => !family.babies.some(({ id }) => id === baby.id)
    const newBabies = babies.filter(isNew)
    // Only children that the family doesn't have are added up: two and one new make three and
    // pass, three and one new are refused, and a repeat adds none.
    if (family.babies.length + newBabies.length > MOST_BABIES) {
      throw new Refusal(409, 'Three children at most', { code: 'err.babyLimit' })
    }

    const space = spaces.of(family)
    family.babies.push(...newBabies)
    // Spread last, the family's own settings win; the dump only fills the gaps.
    family.settings.features = { ...features, ...Object(family.settings.features) }
    let count = 0
    for (const kind of Object.values(LIST_KINDS)) {
      if (!kind) continue
      // A list may stand in `rows` or beside it under its kind; the one in `rows` goes first.
      for (const row of rowsIn(rows[kind] ?? lists[kind])) {
        if (space.isKnown(kind, row.id)) continue
        space.put(kind, row, family.id)
        count++
      }
    }
    for (const [kind, name] of Object.entries(LEARNED)) addLearned(space, kind, name, lists[kind], family)
    for (const kind of Object.values(PLANS)) {
      for (const { babyId, ...plan } of rowsIn(lists[kind], 'babyId')) {
        // A plan is kept under the id of its child, so there is one for each, and a child that has
        // one keeps it whole.
        if (babyId && !space.get(kind, babyId)) space.put(kind, { ...plan, id: babyId }, family.id)
      }
    }
    if (former) photos.share(former.spaceId, family.spaceId)
    return c.json({ rows: count, spare: former !== undefined && former !== family && isLeft(former, spaces) })
  }

function addLearned(space: Space, kind: string, name: string, sent: unknown, family: Family) {
  for (const { babyId, ...item } of rowsIn(sent, 'babyId')) {
    const id = String(babyId)
    // Read anew for each item, because the `put` below changes the row: of two new teeth of one
    // child, only the second would be left otherwise.
    const known = rowsIn(space.get(kind, id)?.items, name)
    if (known.some((one) => one[name] === item[name])) continue
    space.put(kind, { id, items: [...known, item] }, family.id)
  }
}

/** Nothing of a diary, and no story or hero, is in the account any more. */
const isLeft = ({ babies, stories, cast, writing, spaceId }: Family, spaces: Desk['spaces']) =>
  babies.length + stories.length + cast.length === 0 && !writing && spaces.of({ spaceId }).rev() === 0

/**
 * Lists beside `rows` aren't checked by the schema. Whatever is no array gives no rows, and
 * `Object(row)` makes an empty object of null, so such an entry is dropped instead of throwing.
 */
const rowsIn = (value: unknown, name = 'id'): Row[] =>
  Array.isArray(value) ? value.filter((row) => Object(row)[name] !== undefined) : []

const DUMP = z.looseObject({
  babies: z.array(z.looseObject({ id: z.string(), name: z.string() })),
  rows: z.record(z.string(), z.array(z.looseObject({ id: z.string() }))),
  features: z.optional(z.record(z.string(), z.unknown())),
  /** The token of the account that has the photos. */
  photosFrom: z.optional(z.string()),
})
