/*
 * Runs three versions of one medicine through `rebasePlan`, as it was, as changed here and as the
 * service now has it, and compares the items to be sent again.
 */
import { expect, it } from 'vitest'
import { ApiError } from '../request/errors'
import type { Body } from './items'
import { rebasePlan } from './plans'

const syrup = { name: 'Syrup', dose: '5 ml', times: ['08:00'] }
const drops = { name: 'Drops', dose: '1 drop', times: ['09:00'] }
const stopped = { ...syrup, ended: '2026-03-09' }

it.each<[why: string, before: Body, ours: Body, theirs: Body, kept: Body]>([
  ['stays stopped when this phone only added another one', syrup, syrup, stopped, stopped],
  [
    'and when its times were changed here',
    syrup,
    { ...syrup, times: ['10:00'] },
    stopped,
    { ...stopped, times: ['10:00'] },
  ],
  [
    'begins again when that was changed here',
    stopped,
    syrup,
    { ...stopped, until: '2026-04-01' },
    { ...syrup, until: '2026-04-01' },
  ],
  [
    'is given as one of them prescribed it, not by halves of both',
    syrup,
    { ...syrup, dose: '2.5 ml' },
    { ...syrup, dose: '4 ml', times: ['08:00', '20:00'] },
    { ...syrup, dose: '2.5 ml' },
  ],
])('a medicine that both parents have in their plan %s', (_, before, ours, theirs, kept) => {
  // What the plan was made from belongs to the write, as it does for formulas.
  const body = { items: [ours, drops], baseRev: 5, seen: ['syrup'], base: [before] }
  // Only a 409 whose plan has an items array and a numeric `rev` is merged; any other error gives
  // undefined.
  const refused = new ApiError(409, 'stale', false, undefined, { plan: { items: [theirs], rev: 6 } })
  const write = { id: 'mia', method: 'PUT', path: '/med-plans/mia', body }
  // Drops are missing from `seen`, `base` and the service's plan, so they count as added here and
  // must survive.
  expect(rebasePlan(write, refused)?.body.items).toEqual([kept, drops])
})
