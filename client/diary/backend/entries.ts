/** Everyday entries of a child: bottles, weights, diapers, pumped milk and solid food. */

import * as z from 'zod/mini'
import {
  diaperEdit,
  newBottle,
  newDiaper,
  newPortion,
  newPumping,
  newWeight,
  portionEdit,
  pumpingEdit,
  weightEdit,
} from '../schemas/entries'
import { resolveBaby } from './baby'
import { pageRows } from './lists'
import { jsonResponse, type LocalRequest, registerHandler } from './router'
import { created, done, rowOfBaby, rowsOfBaby, signed, told } from './rows'
import { returnMilkOf } from './stash'

type Schema = z.core.$ZodType<Record<string, unknown>>
type NewRow = z.core.$ZodType<{ id: string; startedAt?: string; at?: string }>

/**
 * Without an edit schema a kind gets no PATCH route here. The defaults fill in what the body
 * leaves out.
 */
type EntryKind = {
  kind: 'feedings' | 'weights' | 'diapers' | 'pumpings' | 'portions'
  creation: NewRow
  edit?: Schema
  defaults?: Record<string, unknown>
}

const ENTRY_KINDS: EntryKind[] = [
  { kind: 'feedings', creation: newBottle, defaults: { kind: 'bottle' } },
  { kind: 'weights', creation: newWeight, edit: weightEdit },
  { kind: 'diapers', creation: newDiaper, edit: diaperEdit, defaults: { potty: false, bare: false } },
  { kind: 'pumpings', creation: newPumping, edit: pumpingEdit },
  { kind: 'portions', creation: newPortion, edit: portionEdit },
]

// The routes are registered as soon as this module is imported.
for (const { kind, creation, edit, defaults } of ENTRY_KINDS) {
  registerHandler('POST', kind, async (request) => {
    const { user, baby } = await resolveBaby(request)
    const { body, diary, now } = request
    const entry = z.parse(creation, body)
    // An entry sent again, say after a lost answer, must not overwrite the row, which may have
    // been edited since.
    if (await diary.get(kind, entry.id)) return created()
    // A bottle with a start also gets an end: begun at 19:30 and given at 20:00, it has endedAt
    // 20:00.
    const end = kind === 'feedings' && entry.startedAt ? { endedAt: entry.at } : {}
    // The order matters: what was told replaces the defaults, while the id, the child and the
    // signature come last, so no field of the body can replace them.
    diary.put(kind, {
      ...defaults,
      ...told(entry),
      ...end,
      id: entry.id,
      babyId: baby.id,
      ...signed(user, now),
    })
    return created()
  })

  registerHandler('GET', kind, async (request) => {
    const { baby } = await resolveBaby(request)
    return jsonResponse(pageRows(await rowsOfBaby(request.diary, kind, baby), request.query))
  })

  if (edit) {
    registerHandler('PATCH', `${kind}/:id`, async (request) => {
      const { diary, body, parts } = request
      const { baby } = await resolveBaby(request)
      // Looks among the rows of this child only, so another child's entry is refused as missing.
      const row = await rowOfBaby(diary, kind, baby, parts[1])
      diary.put(kind, { ...row, ...told(z.parse(edit, body)) })
      return done()
    })
  }

  registerHandler('DELETE', `${kind}/:id`, (request) => removeEntry(request, kind))
}

async function removeEntry(request: LocalRequest, kind: EntryKind['kind']) {
  const { diary, parts } = request
  const { baby } = await resolveBaby(request)
  // Looked up before removal, so that a wrong id or child ends in a refusal and removes nothing.
  const { id } = await rowOfBaby(diary, kind, baby, parts[1])
  diary.remove(kind, id)
  // Only a feeding can have used milk from the stash, which is given back under the id of the
  // removed row.
  if (kind === 'feedings') await returnMilkOf(diary, id)
  return done()
}
