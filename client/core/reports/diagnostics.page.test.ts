/*
 * Runs the live feed, the fault reporter and the report outbox together against a stubbed `fetch`.
 * Reports that the stub accepts land in `sent`, and `told` reduces each to its message or its
 * part. Setting `status` to 500 plays a service that is down.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setToken } from '../session/token'
import { liveTick, resetLive } from './diagnostics'
import { reportFault } from './faults'

/**
 * The ids have the form of UUIDs because the outbox takes no other form for an owner.
 */
const MIRA = '3f2b8c1e-0000-4000-8000-000000000001'
const OTTO = '3f2b8c1e-0000-4000-8000-000000000002'
const tokenOf = (user: string) => `${btoa(`${user}:1`)}.signature`

type Sent = { report: { context: { part: string; message?: string } }; token?: string }
let sent: Sent[] = []
let status = 200
const told = () => sent.map(({ report: { context } }) => context.message ?? context.part)

beforeEach(() => {
  sent = []
  status = 200
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.stubGlobal('fetch', async (input: string, init?: RequestInit) => {
    // Faults also go to their own address and snapshots ask for diary lists; an empty list answers
    // both and keeps them out of `sent`.
    if (!String(input).endsWith('/api/diagnostics')) return Response.json([])
    if (status === 200) sent.push(await new Response(init?.body).json())
    return new Response(null, { status })
  })
  setToken(tokenOf(MIRA))
})

afterEach(() => {
  resetLive()
  localStorage.clear()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('while it is wanted, one snapshot every five minutes, and every fault as it comes', async () => {
  const now = Date.now()
  await liveTick(() => true, now)
  await liveTick(() => true, now + 60_000)
  reportFault('storage', { message: 'full', place: 'here' })
  console.error('odd', new TypeError('really'))
  await expect.poll(told).toEqual(['snapshot', 'full', 'odd TypeError: really'])
  await liveTick(() => false)
  reportFault('storage', { message: 'unheard', place: 'here' })
  // 301 seconds after the first snapshot the five minutes are over, so this one is the fourth
  // report.
  await liveTick(() => true, now + 301_000)
  await expect.poll(told).toHaveLength(4)
  expect(told()).not.toContain('unheard')
})

test('reports outlive a service that is down, but not the account that they tell of', async () => {
  status = 500
  await liveTick(() => true)
  for (let number = 0; number < 12; number++) reportFault('net', { message: `fault ${number}`, place: '' })
  await expect.poll(() => localStorage.getItem('nuvika.diagnostics')).toContain('fault 11')
  setToken(tokenOf(OTTO))
  status = 200
  reportFault('net', { message: 'last', place: '' })
  await expect.poll(() => told().at(-1)).toBe('last')
  // The outbox keeps ten. The snapshot and 12 faults shrink to faults 2 to 11, and `last` pushes
  // out fault 2. The nine left belong to the first user and go without a token; only `last`
  // carries one.
  expect(told()).toHaveLength(10)
  expect(sent.map(({ token }) => token !== undefined)).toEqual([...Array(9).fill(false), true])
})
