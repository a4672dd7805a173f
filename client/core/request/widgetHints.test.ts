/*
 * Runs `tellWidget` over a table of requests, with the widget's functions replaced by recorders,
 * and compares the whole list of calls, so their order counts too.
 */
import { beforeEach, expect, it, vi } from 'vitest'

const told: string[] = []
vi.mock('../platform/widget', () => ({
  notifySleepStartSaved: (id: string) => told.push(`${id} sleeps`),
  notifySleepWakeSaved: (id: string) => told.push(`${id} is awake`),
}))
const { tellWidget } = await import('./widgetHints')

const ID = '0b7c1f7e-3f0a-4a5b-9d43-2f6f0a1f8c11'
const endedAt = '2026-03-01T20:00:00.000Z'

// Emptied in place, because the mocked functions go on pushing into this same array.
beforeEach(() => void told.splice(0))

it.each([
  ['POST', '/sleeps', { id: ID }, [`${ID} sleeps`]],
  ['POST', '/sleeps?baby=mia', { id: ID, endedAt }, [`${ID} sleeps`, `${ID} is awake`]],
  ['PATCH', `/sleeps/${ID}`, { endedAt }, [`${ID} is awake`]],
  ['PATCH', `/sleeps/${ID}`, { endedAt: null }, []],
  ['DELETE', `/sleeps/${ID}`, undefined, [`${ID} is awake`]],
])('the widget hears of a sleep: %s %s %o', (method, path, body, expected) => {
  tellWidget(method, path, JSON.stringify(body))
  expect(told).toEqual(expected)
})
