/** Breast feedings, timed live or entered later, and what happens when a feeding is changed. */

import * as z from 'zod/mini'
import { isRecord } from '../../core/platform/outside'
import { breastAction, timedFeeding, timeFieldsToIso } from '../rules/breastTimer'
import { feedingPatch } from '../rules/feedingEdits'
import { instantOf } from '../rules/records'
import * as schemas from '../schemas/entries'
import { type Baby, resolveBaby } from './baby'
import type { Diary, RowOf } from './draft'
import { Refusal, registerHandler } from './router'
import { created, done, rowOfBaby, rowsOfBaby, signed } from './rows'
import { openEntry } from './sleeps'

type FeedingRow = RowOf<'feedings'>

/**
 * Tells by endedAt alone; resumedAt is not asked, so whether the timer is counting at this moment
 * makes no difference.
 */
const isOpenBreast = ({ kind, endedAt }: FeedingRow) => kind === 'breast' && !endedAt

/** The child's breast feeding whose timer has not been stopped for good. */
export const openBreastOf = async (diary: Diary, baby: Baby) =>
  (await rowsOfBaby(diary, 'feedings', baby)).find(isOpenBreast)

// Takes two shapes of body: one with startedAt starts a live timer, and one without it enters a
// feeding that is already over.
registerHandler('POST', 'breast', async (request) => {
  const { user, baby } = await resolveBaby(request)
  const { body, diary, now } = request
  const common = { babyId: baby.id, kind: 'breast', amountMl: null, note: null, photoId: null } as const

  if (isRecord(body) && body.startedAt !== undefined) {
    const { id, side, startedAt } = z.parse(schemas.breastStart, body)
    const open = await openBreastOf(diary, baby)
    // A second timer is refused, and the answer carries the id and start of the open one. If the
    // open one has the same id, this is a repeat and goes on to the next check.
    if (open && open.id !== id) throw new Refusal(409, 'err.feedingOpen', openEntry(open.id, open.startedAt))
    // A known id is answered as created without writing, so a repeat that arrives late cannot
    // reset a timer that has since moved on.
    if (await diary.get('feedings', id)) return created()
    // Nothing has been counted yet: durationMs is 0 and the running stretch begins at the start
    // itself.
    const running = { startedAt, endedAt: null, resumedAt: startedAt, durationMs: 0, at: startedAt }
    diary.put('feedings', { id, side, ...common, ...running, ...signed(user, now) })
    return created()
  }

  const {
    id,
    side = null,
    at,
    durationMs = null,
    leftMs = null,
    rightMs = null,
  } = z.parse(schemas.breastLog, body)
  if (await diary.get('feedings', id)) return created()
  // Here at is the end, and the start is reckoned back from it: 10:20 with a durationMs of 900,000
  // gives 10:05. Without a duration the start stays null.
  const startedAt = durationMs === null ? null : new Date(instantOf(at) - durationMs).toISOString()
  const over = { startedAt, endedAt: at, resumedAt: null, durationMs, at, leftMs, rightMs }
  diary.put('feedings', { id, side, ...common, ...over, ...signed(user, now) })
  return created()
})

registerHandler('POST', 'breast/:id', async (request) => {
  const { baby } = await resolveBaby(request)
  const { body, diary, now, parts } = request
  const { action, at, side } = z.parse(schemas.breastAction, body)
  const feeding = await rowOfBaby(diary, 'feedings', baby, parts[1])
  // The feeding itself is left out, or it would count as the other open one in the checks below.
  const others = (await rowsOfBaby(diary, 'feedings', baby)).filter(({ id }) => id !== feeding.id)
  const outcome = breastAction(
    timedFeeding(feeding),
    action,
    now,
    at === undefined ? undefined : instantOf(at),
    side,
    {
      // Open looks for another breast timer, whereas newer counts later feedings of every kind,
      // bottles too.
      open: () => others.some(isOpenBreast),
      newer: (than) => others.some((other) => instantOf(other.at) > than),
    },
  )
  // A failure carries the arguments of the refusal, and nothing is written. An outcome with
  // neither failure nor patch leaves the row as it is and still answers done.
  if ('fail' in outcome) throw new Refusal(...outcome.fail)
  if (outcome.patch) diary.put('feedings', { ...feeding, ...timeFieldsToIso(outcome.patch) })
  return done()
})

registerHandler('PATCH', 'feedings/:id', async (request) => {
  const { baby } = await resolveBaby(request)
  const { body, diary, now, parts } = request
  const feeding = await rowOfBaby(diary, 'feedings', baby, parts[1])
  // The two times are parted from the rest because feedingPatch gets them as milliseconds. A time
  // that was not sent stays absent from the edit, while a startedAt of null is passed on as null.
  const { at, startedAt, ...edit } = z.parse(schemas.feedingEdit, body)
  const change = feedingPatch(
    timedFeeding(feeding),
    {
      ...edit,
      ...(at !== undefined && { at: instantOf(at) }),
      ...(startedAt !== undefined && { startedAt: startedAt === null ? null : instantOf(startedAt) }),
    },
    now,
  )
  // What a parent has changed is no longer the plan's.
  diary.put('feedings', { ...feeding, ...timeFieldsToIso(change), auto: null })
  return done()
})
