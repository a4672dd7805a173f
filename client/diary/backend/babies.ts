/** The children of the family. */

import * as z from 'zod/mini'
import { newUuid } from '../../core/platform/app'
import { KINDS, teethKeysOf } from '../../core/storage/diary'
import { babyEdit, newBaby } from '../schemas/babies'
import { type Baby, babiesOf, localSpace, localUser } from './baby'
import { defaultCalendarCountry } from './calendarCountry'
import type { Diary } from './draft'
import { dropPhotos, photosOfBaby, photosOfRow } from './photoUses'
import { jsonResponse, Refusal, registerHandler } from './router'
import { done, told } from './rows'

/**
 * Counts the children already in the diary, so the third is still accepted and a fourth is refused
 * with 409.
 */
const MOST_BABIES = 3

/** The children as a member of the family may change them. */
async function ownBabies(diary: Diary): Promise<Baby[]> {
  // The handlers below call this first, so a diary without a user or a family answers 401 before
  // the body is even parsed.
  if (!(await localUser(diary)) || !(await localSpace(diary))) throw new Refusal(401, 'err.auth')
  return babiesOf(diary)
}

registerHandler('POST', 'babies', async ({ body, diary, now }) => {
  const babies = await ownBabies(diary)
  // The caller may bring its own id, which makes a repeated request recognisable.
  const { id = newUuid(), ...fields } = z.parse(newBaby, body)
  // Looked up before the limit is checked: repeating the request for the third child returns that
  // child, not a 409, and its stored fields stay untouched.
  const known = babies.find((baby) => baby.id === id)
  if (known) return jsonResponse(known, 201)
  if (babies.length >= MOST_BABIES) throw new Refusal(409, 'err.babyLimit')
  // The order of the spread matters: the request's fields override the defaults above them, while
  // createdAt comes last and is set from the server-side clock value.
  const baby: Baby = {
    id,
    name: null,
    photoId: null,
    vaccineCalendar: fields.vaccineCalendar ?? defaultCalendarCountry(),
    foodRegion: null,
    formulaMarket: null,
    pretermWeeks: 0,
    dueDate: null,
    outfit: {},
    exercises: [],
    dsGrowth: false,
    wear: [],
    wakeOwnMin: null,
    feedOwnMin: null,
    bedGoalMin: null,
    book: null,
    ...told(fields),
    createdAt: new Date(now).toISOString(),
  }
  diary.setMeta('babies', [...babies, baby])
  return jsonResponse(baby, 201)
})

registerHandler('PATCH', 'babies/:id', async ({ body, diary, parts }) => {
  const babies = await ownBabies(diary)
  const edit = told(z.parse(babyEdit, body))
  // Checked before the child is looked up, so an empty edit answers 400 even for an unknown id.
  if (Object.keys(edit).length === 0) throw new Refusal(400, 'err.nothingToEdit')
  const baby = babies.find(({ id }) => id === parts[1])
  if (!baby) throw new Refusal(404, 'err.babyMissing')
  const changed = { ...baby, ...edit }
  // The child is replaced in its place. Order counts, because resolveBaby takes the first child
  // when a request names none.
  diary.setMeta(
    'babies',
    babies.map((one) => (one === baby ? changed : one)),
  )
  return jsonResponse(changed)
})

registerHandler('DELETE', 'babies/:id', async ({ diary, parts }) => {
  const babies = await ownBabies(diary)
  const gone = babies.find(({ id }) => id === parts[1])
  if (!gone) throw new Refusal(404, 'err.babyMissing')
  const others = babies.filter((baby) => baby !== gone)
  const photos = await photosOfBaby(diary, gone)
  // Teeth lie in meta entries, which the loop over the row kinds does not reach.
  for (const key of await teethKeysOf(gone.id, diary.meta)) diary.setMeta(key, null)
  diary.setMeta('babies', others)
  // Milk passes to the first child that remains, and to-dos stay with no child named. When the
  // last child goes, others[0] is missing and the milk falls through to the branch that removes
  // it.
  for (const kind of KINDS) {
    for (const row of await diary.all(kind)) {
      if (row.babyId !== gone.id) continue
      // Stored milk and to-dos are the whole family's.
      if (kind === 'stash' && others[0]) diary.put(kind, { ...row, babyId: others[0].id })
      else if (kind === 'todos') diary.put(kind, { ...row, babyId: null })
      else {
        diary.remove(kind, row.id)
        photos.push(...photosOfRow(row))
      }
    }
  }
  // Called last, when the list also holds the photos of the removed rows; those of rows that were
  // kept are not in it.
  dropPhotos(diary, photos)
  return done()
})
