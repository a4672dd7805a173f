/** The family's stored milk: one list for all its children. */

import * as z from 'zod/mini'
import { newUuid } from '../../core/platform/app'
import { isRecord } from '../../core/platform/outside'
import { mergeStashPortions, STASH_ML_MAX, takeFromStash } from '../rules/milk'
import { inOrder } from '../rules/records'
import { createTime } from '../schemas/entries'
import { list, storedId, text, time, whole } from '../schemas/fields'
import { resolveBaby } from './baby'
import type { Diary, RowOf } from './draft'
import { jsonResponse, type LocalRequest, Refusal, registerHandler } from './router'
import { created, done, signed } from './rows'

type Portion = RowOf<'stash'>

/**
 * Thirty days: how far back the history of used and discarded milk goes.
 */
const SHOWN_DAYS_MS = 2_592_000_000

const place = z.enum(['fridge', 'freezer'])
/**
 * An empty label is stored as null, so there is just one way to have none.
 */
const label = z.nullable(
  z.pipe(
    text(0, 24),
    z.transform((written) => written || null),
  ),
)

const isUnique = (ids: string[]) => new Set(ids).size === ids.length

/**
 * Ids must differ, or one portion would be poured in twice and its milk counted double.
 */
const merge = z.object({
  id: storedId,
  ids: list(storedId, 12).check(z.minLength(2), z.refine(isUnique)),
  label: z.optional(label),
})

const unmerge = z.object({
  id: storedId,
  restore: list(
    z.object({
      id: storedId,
      amountMl: whole(1, STASH_ML_MAX),
      place,
      pumpedAt: time,
      thawedAt: z.nullish(time),
      label: z.nullish(text(0, 24)),
    }),
    12,
  ).check(
    z.minLength(2),
    z.refine((portions) => isUnique(portions.map(({ id }) => id))),
  ),
})

/**
 * A thawing time goes only with the fridge; freezing a portion has to send null for it.
 */
const placeEdit = z
  .object({ place, thawedAt: z.nullable(createTime), label })
  .check(z.refine((edit) => edit.place === 'fridge' || edit.thawedAt === null))

/** Whatever is wrong with these bodies, it is told in the same words. */
function read<Schema extends z.core.$ZodType>(schema: Schema, body: unknown): z.infer<Schema> {
  const { success, data } = z.safeParse(schema, body)
  if (!success) throw new Refusal(400, 'err.invalid')
  return data
}

const isStored = (portion: Portion | null): portion is Portion => portion?.status === 'stored'
/**
 * The link to the feeding is cut as well, since the milk no longer belongs to it.
 */
const back = { status: 'stored', closedAt: null, feedingId: null } as const

/** Whether a part can go back to its rest. What was frozen or thawed since keeps for another time. */
const isSameMilk = (part: Portion, rest: Portion): boolean =>
  part.place === rest.place &&
  (part.thawedAt ?? null) === (rest.thawedAt ?? null) &&
  [part, rest].every(({ amountMl }) => typeof amountMl === 'number')

/** Used milk is stored again: with its rest, if that is still there, or by itself. */
function giveBack(diary: Diary, part: Portion, rest: Portion | null = null) {
  // The age isn't compared here. A caller has to make sure that rest is what the part came from:
  // putBack by the id in the path, returnMilkOf by pumpedAt.
  if (isStored(rest) && isSameMilk(part, rest)) {
    // The part's row goes as its amount moves into the rest, or the same milk would be there
    // twice: 40 ml and a part of 60 become one row of 100.
    diary.remove('stash', part.id)
    diary.put('stash', { ...rest, amountMl: (rest.amountMl ?? 0) + (part.amountMl ?? 0) })
  } else {
    diary.put('stash', { ...part, ...back })
  }
}

const view = ({ id, babyId, amountMl, place, status, pumpedAt, closedAt, thawedAt, label }: Portion) => ({
  id,
  babyId: String(babyId ?? ''),
  amountMl: Number(amountMl),
  place,
  status,
  pumpedAt: String(pumpedAt ?? ''),
  closedAt: closedAt ?? null,
  thawedAt: thawedAt ?? null,
  label: label ?? null,
})

/** What is in the stash, the oldest milk first. */
export async function storedStash(diary: Diary): Promise<Portion[]> {
  const portions = (await diary.all('stash')).filter(isStored)
  // The line after next finds the undated portions by identity, so inOrder has to hand back the
  // same objects; copies would list the milk twice.
  const dated = inOrder(portions, ({ pumpedAt }) => pumpedAt)
  // Milk whose age nobody knows is still milk.
  return [...dated, ...portions.filter((portion) => !dated.includes(portion))]
}

registerHandler('GET', 'stash', async (request) => {
  // The child found here isn't used further: the answer holds the milk of all children.
  await resolveBaby(request)
  return jsonResponse((await storedStash(request.diary)).map(view))
})

registerHandler('GET', 'stash/history', async (request) => {
  await resolveBaby(request)
  const { diary, now } = request
  // A closing time that can't be parsed gives NaN, which fails the comparison and leaves the
  // portion out.
  const gone = (await diary.all('stash')).filter(
    ({ status, closedAt }) => status !== 'stored' && closedAt && Date.parse(closedAt) >= now - SHOWN_DAYS_MS,
  )
  return jsonResponse(
    inOrder(gone, ({ closedAt }) => closedAt)
      .reverse()
      .map(view),
  )
})

registerHandler('POST', 'stash', async (request) => {
  const { user, baby } = await resolveBaby(request)
  const { body, diary, now } = request
  if (!isRecord(body) || typeof body.id !== 'string') throw new Refusal(400, 'err.invalid')
  // A repeat must not write again: it would turn a portion used in the meantime back into a stored
  // one.
  if (await diary.get('stash', body.id)) return created()
  // What is set after the body wins over it, here and in the next line. A body that claims to be
  // used still ends up as stored.
  const written = { ...body, id: body.id, babyId: baby.id, ...signed(user, now) }
  diary.put('stash', { ...written, status: 'stored', closedAt: null })
  return created()
})

registerHandler('POST', 'stash/merge', async (request) => {
  const { user, baby } = await resolveBaby(request)
  const { body, diary, now } = request
  const { id, ids, ...told } = read(merge, body)
  // A repeated merge no longer finds its sources, so it has to be recognised by its result before
  // they are looked up.
  const known = await diary.get('stash', id)
  if (known) return jsonResponse(view(known), 201)

  // Portions that are missing, used or discarded fall out here, and the shorter list then gives
  // the 404.
  const sources = (await Promise.all(ids.map((one) => diary.get('stash', one)))).filter(isStored)
  if (sources.length < ids.length) throw new Refusal(404, 'err.entryMissing')
  const merged = mergeStashPortions(sources)
  // Every check comes before the first removal, so a refused merge leaves the sources as they
  // were.
  const isSound = sources.every(({ amountMl }) => typeof amountMl === 'number' && Number.isFinite(amountMl))
  if (!merged || !isSound || merged.amountMl > STASH_ML_MAX) throw new Refusal(400, 'err.invalid')

  for (const source of sources) diary.remove('stash', source.id)
  // A label that was sent replaces the merged one, even when it is null; one left out keeps
  // whatever the merge gave.
  const portion: Portion = {
    id,
    babyId: sources[0]?.babyId ?? baby.id,
    ...merged,
    ...(told.label !== undefined && { label: told.label }),
    status: 'stored',
    closedAt: null,
    ...signed(user, now),
  }
  diary.put('stash', portion)
  return jsonResponse(view(portion), 201)
})

registerHandler('POST', 'stash/unmerge', async (request) => {
  const { user, baby } = await resolveBaby(request)
  const { body, diary, now } = request
  const { id, restore } = read(unmerge, body)
  const merged = await diary.get('stash', id)
  // Has the same order as restore, which the loop below relies on when it looks up known by index.
  const known = await Promise.all(restore.map((part) => diary.get('stash', part.id)))
  // With the merged portion gone, the request is a repeat if all its parts exist, and an error
  // otherwise.
  if (!isStored(merged)) {
    if (known.every(Boolean)) return done()
    throw new Refusal(404, 'err.entryMissing')
  }
  const total = restore.reduce((sum, { amountMl }) => sum + amountMl, 0)
  // The parts must add up to exactly what is there. If 30 of 160 ml have been used since the
  // merge, 100 + 60 no longer fits 130 and is refused.
  if (merged.amountMl !== total) throw new Refusal(409, 'err.saveFailed')

  diary.remove('stash', id)
  for (const [index, part] of restore.entries()) {
    // A row that already has this id is left alone, whatever its state.
    if (known[index]) continue
    diary.put('stash', {
      ...part,
      babyId: merged.babyId ?? baby.id,
      thawedAt: part.thawedAt ?? null,
      label: part.label ?? null,
      status: 'stored',
      closedAt: null,
      ...signed(user, now),
    })
  }
  return done()
})

registerHandler('PATCH', 'stash/:id', async (request) => {
  await resolveBaby(request)
  const { body, diary, parts } = request
  const change = isRecord(body) ? body : {}
  const portion = await diary.get('stash', parts[1] ?? '')
  // Undoing comes before the check that the portion is stored, because the portion may itself be
  // the used one, or be gone.
  if (change.status === 'stored') return putBack(diary, portion, change.closeId)

  // A body without a status is a move and has to be complete. It is read before the portion is
  // checked, so a malformed move gets 400 even if the portion is missing.
  const edit = change.status ? undefined : read(placeEdit, body)
  if (!isStored(portion)) throw new Refusal(404, 'err.entryMissing')
  if (!edit) return useUp(request, portion, change)
  const moved = { ...portion, ...edit }
  diary.put('stash', moved)
  return jsonResponse(view(moved))
})

/** The milk was not given after all. */
async function putBack(diary: Diary, portion: Portion | null, closeId: unknown) {
  if (typeof closeId !== 'string' || !closeId) throw new Refusal(400, 'err.invalid')
  const part = await diary.get('stash', closeId)
  // After a partial use the part has its own row under closeId and goes back to the portion. After
  // a use of the whole there is no such row, and the portion itself is reopened. A repeated undo
  // fits neither case and changes nothing.
  if (part?.status === 'used') giveBack(diary, part, portion)
  else if (portion?.status === 'used') giveBack(diary, portion)
  return done()
}

/** A portion is given or thrown away, whole or in part. */
async function useUp({ diary, now }: LocalRequest, portion: Portion, change: Record<string, unknown>) {
  const { status, amountMl, closeId, feedingId } = change
  if (status !== 'used' && status !== 'discarded') throw new Refusal(400, 'err.invalid')
  const closed = {
    status,
    closedAt: new Date(now).toISOString(),
    feedingId: status === 'used' && typeof feedingId === 'string' ? feedingId : null,
  } as const

  if (amountMl !== undefined && amountMl !== null) {
    if (typeof amountMl !== 'number' || !Number.isFinite(amountMl)) throw new Refusal(400, 'err.invalid')
    // The phone picks the id of the part, so that it can undo the use later and a repeat can be
    // recognised. With an id made here, neither works for it.
    const partId = typeof closeId === 'string' && closeId ? closeId : newUuid()
    if (await diary.get('stash', partId)) return jsonResponse(view(portion))
    // Taking 60 of 100 ml leaves 40 in the old row and puts 60 in a new, closed one. If nothing is
    // left, the whole portion is closed below under its own id and with its full amount; closeId
    // then names no row.
    const { taken, left } = takeFromStash(portion.amountMl ?? 0, amountMl)
    if (left > 0) {
      const rest = { ...portion, amountMl: left }
      diary.put('stash', rest)
      diary.put('stash', { ...portion, id: partId, amountMl: taken, ...closed })
      return jsonResponse(view(rest))
    }
  }
  const gone = { ...portion, ...closed }
  diary.put('stash', gone)
  return jsonResponse(view(gone))
}

registerHandler('DELETE', 'stash/:id', async (request) => {
  await resolveBaby(request)
  const id = request.parts[1] ?? ''
  if (await request.diary.get('stash', id)) request.diary.remove('stash', id)
  return done()
})

/** Puts the milk of a feeding that didn't take place back to where it came from. */
export async function returnMilkOf(diary: Diary, feedingId: string) {
  // Discarded milk stays gone; only used portions carry a feeding.
  const used = (await diary.all('stash')).filter(
    (row) => row.feedingId === feedingId && row.status === 'used',
  )
  for (const part of used) {
    const isRest = (portion: Portion) =>
      !!part.pumpedAt && portion.pumpedAt === part.pumpedAt && isSameMilk(part, portion)
    // The stash is read afresh for each part, because the one before may have changed the rest.
    // With a rest of 40 and two parts of 30, a single reading would write 70 twice instead of 70
    // and then 100. A part that went back by itself can also be the rest for the next one.
    giveBack(diary, part, (await storedStash(diary)).find(isRest))
  }
}
