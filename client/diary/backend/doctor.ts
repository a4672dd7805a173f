/** Visits to the doctor, and the medicines that a child was given lately. */

import { DAY_MS } from '../../core/platform/spans'
import { medicineKey } from '../../core/sync/medPlans'
import { healthDays } from '../rules/health'
import { instantOf } from '../rules/records'
import { resolveBaby } from './baby'
import { newestFirst } from './lists'
import { jsonResponse, registerHandler } from './router'
import { rowsOfBaby } from './rows'

registerHandler('GET', 'visits/next', async (request) => {
  const { baby } = await resolveBaby(request)
  // A planned visit whose time has passed is no longer the next.
  const planned = (await rowsOfBaby(request.diary, 'visits', baby)).filter(
    ({ planned, at }) => planned && instantOf(at) >= request.now,
  )
  // The newest come first, so the last of those still ahead is the soonest. Without one the answer
  // is null.
  const next = newestFirst(planned).at(-1)
  return jsonResponse(next ? { nextAt: next.at, whom: next.whom ?? null } : null)
})

// Gives one entry for each medicine, with the details of its latest dose and the number of doses
// in the time asked for.
registerHandler('GET', 'health/meds', async (request) => {
  const { diary, now, query } = request
  const { baby } = await resolveBaby(request)
  const from = now - healthDays(query.get('days')) * DAY_MS
  const given = (await rowsOfBaby(diary, 'health', baby)).filter(
    ({ kind, medName, at }) => kind === 'med' && medName && instantOf(at) >= from,
  )
  // Keeps the order of insertion, so the medicine given last is listed first.
  const medicines = new Map<string, { n: number }>()
  for (const {
    medName,
    medRef = null,
    doseText = null,
    at,
    everyHours = null,
    untilAt = null,
  } of newestFirst(given)) {
    const key = medicineKey(medName ?? '')
    // The first dose met is the newest and sets the details; older ones only raise n. 'Iron' and a
    // later ' iron' give ' iron' with n 2.
    const newest = medicines.get(key) ?? { medName, medRef, doseText, at, everyHours, untilAt, n: 0 }
    medicines.set(key, { ...newest, n: newest.n + 1 })
  }
  return jsonResponse([...medicines.values()])
})
