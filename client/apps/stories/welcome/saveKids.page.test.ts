/*
 * Runs the kid saver through three tries of one first run, with a stubbed fetch that breaks down
 * at a chosen point. The stub counts requests for new heroes and lets everything else through to
 * the real fetch. Between tries the test renames, drops and changes children, then compares the
 * stored drafts and the service's cast.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { kidDrafts } from '../content/kidDrafts'
import { fetchCast } from '../content/reads'
import { type KidEntry, newKid } from './kids'
import { createKidSaver } from './saveKids'

const realFetch = window.fetch
/** How many heroes the service still takes before it breaks down. */
let room: number

beforeEach(() => {
  localStorage.clear()
  room = Number.POSITIVE_INFINITY
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) => {
    const isNewHero = init?.method === 'POST' && input.endsWith('/stories/cast')
    // The count drops only for new heroes, since && stops early for other requests. With room at
    // 2, two pass and the third gets a 503; infinity minus one stays infinity, so the default
    // never runs out.
    if (isNewHero && room-- <= 0) return Promise.resolve(new Response('Busy', { status: 503 }))
    return realFetch(input, init)
  })
})
afterEach(() => vi.unstubAllGlobals())

const kid = (name: string, fields: Partial<KidEntry> = {}): KidEntry => ({
  ...newKid(),
  name,
  born: '2023-01-05',
  ...fields,
})
const heroes = async () => (await fetchCast()).map(({ name, role }) => `${name} ${role}`)

test('children become heroes once each, however often and with whatever changes a parent tries', async () => {
  const save = createKidSaver()
  const [mira, leo, zoe] = [kid(' Mira '), kid('Leo'), kid('Zoe')]
  room = 2
  await expect(save([mira, leo, zoe])).rejects.toThrow()
  expect(kidDrafts().map(({ name }) => name)).toEqual(['Zoe'])

  // Mira and Leo are heroes by now, so this try has only Zoe left to create, and she is refused
  // again.
  room = 0
  await expect(save([{ ...mira, name: 'Mirabel' }, zoe])).rejects.toThrow()
  room = 5
  await save([
    { ...mira, name: 'Mirabel' },
    { ...zoe, role: 'boy' },
  ])
  expect(await heroes()).toEqual(['Mirabel girl', 'Zoe boy'])
  expect(kidDrafts()).toEqual([])
})
