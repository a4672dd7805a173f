/*
 * Runs the survey picker through a table of moments, own-story counts and stored values. Each row
 * is written into a new storage object, the picker is called with a fixed clock, and its answer is
 * compared as one string made of kind and reason. A row that expects undefined means that nobody
 * is invited.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { TestStorage } from '../../../../tests/phone/nodeShell'
import { DAY_MS } from '../../../core/platform/spans'

// These stubs must stand before the dynamic import below; a static import would be hoisted above
// them and load the module without them.
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
vi.stubGlobal('localStorage', new TestStorage())
const { pickPollInvite } = await import('./invitation')

/**
 * Months count from zero, so this is 1 May at ten, local time; at(15) is 16 May.
 */
const START = new Date(2026, 4, 1, 10)
const at = (day: number, hour = 10, minute = 0) => new Date(2026, 4, 1 + day, hour, minute)
const stories = (count: number) => JSON.stringify(Array.from({ length: count }, (_, index) => `${index}`))

beforeEach(() => {
  vi.stubGlobal('localStorage', new TestStorage())
})

// The first row lies one millisecond short of seven full days, the next ones exactly on them,
// which pins the border from both sides.
it.each<[string, { now: Date; own?: number; kept?: Record<string, unknown> }, string | undefined]>([
  ['a parent who is still new', { now: new Date(START.getTime() + 7 * DAY_MS - 1), own: 3 }, undefined],
  ['nobody without a reason', { now: at(7) }, undefined],
  ['a parent with stories of their own', { now: at(7), own: 3 }, 'like many'],
  ['nobody before eight', { now: at(7, 7, 59), own: 3 }, undefined],
  ['nobody in the evening', { now: at(7, 19), own: 3 }, undefined],
  ['a parent before the evening', { now: at(7, 18, 59), own: 3 }, 'like many'],
  ['who came back, before all else', { now: at(9), own: 3, kept: { 'st.poll.back': 1 } }, 'risk back'],
  [
    'who opened the app and hardly listened',
    { now: at(10), kept: { 'st.poll.launches': 3, 'st.finishedStories': stories(1) } },
    'risk early',
  ],
  ['the same, two weeks after the start', { now: at(15), kept: { 'st.poll.launches': 4 } }, undefined],
  ['who listened a lot', { now: at(15), kept: { 'st.finishedStories': stories(5) } }, 'like many'],
  ['who loved a story yesterday', { now: at(9), kept: { 'st.poll.loved': at(8).getTime() } }, 'like love'],
  ['not yet who loved it today', { now: at(9), kept: { 'st.poll.loved': at(9, 8).getTime() } }, undefined],
  [
    'nobody on a day with a question from the store',
    { now: at(9), own: 3, kept: { 'nuvika.review': at(9, 8).getTime() } },
    undefined,
  ],
  ['nobody twice', { now: at(9), own: 3, kept: { 'st.poll.done': 1 } }, undefined],
])('invites %s', (_, { now, own = 0, kept = {} }, expected) => {
  for (const [key, value] of Object.entries({ 'st.poll.first': START.getTime(), ...kept }))
    localStorage.setItem(key, String(value))
  const invited = pickPollInvite(own, now.getTime())
  // Without an invitation the && hands on undefined itself, not a text.
  expect(invited && `${invited.kind} ${invited.why}`).toBe(expected)
})
