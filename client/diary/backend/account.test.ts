/*
 * Sends requests through the local router to a diary in memory and checks the answers and what is
 * kept. The bare imports matter for their side effects, since loading the account module is what
 * registers its handlers. Before each test a new diary is made and begun with auth/device, because
 * without a user and a space the profile request is refused.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { loadCatalogue } from '../../core/text/catalogue'
import './account'
import './accountOnly'
import './babies'
import { dispatchLocal } from './router'
import './space'

/**
 * Takes a single digit; a longer number would break the length of the id.
 */
const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
const born = { sex: 'f', birthDate: '2025-12-01' }

let diary: ReturnType<typeof memoryDiary>

beforeAll(async () => {
  vi.stubGlobal('navigator', { languages: ['en-GB'], language: 'en-GB' })
  await loadCatalogue('en')
})
beforeEach(async () => {
  diary = memoryDiary()
  await send('POST', 'auth/device')
})
afterEach(() => void vi.useRealTimers())

async function send(method: string, path: string, body?: object) {
  const answer = await dispatchLocal(path, { method, body: body && JSON.stringify(body) }, diary)
  // The body is spread last, so a field called status in an answer would hide the HTTP status.
  return { status: answer.status, ...(await answer.json()) }
}
const me = () => send('GET', 'me')

it('begins a diary once, and tells who keeps it', async () => {
  const again = await send('POST', 'auth/device')
  const { user, ...profile } = await me()
  // The user and the space are known by now, so the second call answers with the same id and
  // creates nothing.
  expect(again).toEqual({ status: 200, token: 'local', userId: user.id })
  expect(user).toMatchObject({ name: 'Parent', email: null, social: [] })
  expect(profile).toMatchObject({
    role: 'owner',
    feedFrom: 'end',
    dayWay: 'wake',
    babies: [],
    push: { join: true },
  })
  expect(await dispatchLocal('me', {}, memoryDiary())).toHaveProperty('status', 401)
  expect(await send('POST', 'invites')).toMatchObject({ status: 409, code: 'err.needAccount' })
})

it('keeps what a parent decides, and only what makes sense', async () => {
  const layout = { blocks: [{ id: 'sleep', size: '2x3' }], hidden: [] }
  // The edits run in this order on one diary and build on each other. The first automatic layout
  // is stored, the family's own layout then clears it, and the second automatic one is ignored
  // because a home exists. Column 6 is refused on the phone, whose columns run from 0 to 5, but
  // fits the wide grid, which ends at 11.
  const edits: [path: string, body: object, status: number][] = [
    ['me/profile', { kin: 'mom', kinLabel: 'Mother' }, 200],
    ['me/profile', {}, 400],
    ['me/home-auto', { home: layout }, 200],
    ['me/home', { home: layout }, 200],
    ['me/home-auto', { home: { ...layout, hidden: ['walk'] } }, 200],
    ['me/home', { home: { ...layout, blocks: [{ id: 'sleep', size: '7x1' }] } }, 400],
    ['me/home', { home: { ...layout, blocks: [{ id: 'sleep', size: '1x1', x: 6 }] } }, 400],
    ['me/home-wide', { home: { ...layout, blocks: [{ id: 'sleep', size: '1x1', x: 6 }] } }, 200],
    ['me/scene', { babyId: id(1), pick: { use: 'look', look: 'sea.day' } }, 200],
    ['me/prefs', { prefs: { 'nuvika.spoon': 'tsp' } }, 200],
    ['me/prefs', { prefs: { 'nuvika.secret': 'x' } }, 400],
    ['space/feed-from', { from: 'start' }, 200],
    ['space/features', { key: 'constructor', on: true }, 400],
    ['space/pause', { on: true }, 200],
  ]
  for (const [path, body, status] of edits) {
    // Path and body stand on both sides so that a failure shows which edit it was.
    expect([path, body, (await send('PATCH', path, body)).status]).toEqual([path, body, status])
  }
  const profile = await me()
  // The label sent with the role is gone, as only the role "other" keeps one.
  expect(profile).toMatchObject({
    kin: 'mom',
    kinLabel: null,
    home: layout,
    homeAuto: null,
    feedFrom: 'start',
    prefs: { 'nuvika.spoon': 'tsp' },
    scene: { [id(1)]: { use: 'look' } },
    pause: { by: profile.user.id, byName: 'Parent' },
  })
})

it('switches the counting of formula off after the phone’s clock was ahead', async () => {
  await send('POST', 'babies', { id: id(1), ...born })
  const count = (on: boolean) => send('PATCH', 'space/features', { key: 'formulaStock', on })
  vi.useFakeTimers({ now: Date.parse('2028-03-08T10:00Z'), toFake: ['Date'] })
  await count(true)
  // The clock goes back a year between the two switches, so the later decision carries the earlier
  // time and must still count.
  vi.setSystemTime(Date.parse('2027-03-08T10:00Z'))
  expect(await count(false)).toEqual({ status: 200, formulaStock: false })
})

it('weighs the family’s own clothes, up to twenty of them', async () => {
  const own = (index: number) => `own:00000000-0000-4000-8000-0000000000${String(index).padStart(2, '0')}`
  const weigh = (key: string, grams: number | null) =>
    send('PATCH', 'space/tare', { key, grams, name: 'Hat' })
  // Indexes 0 to 19 fill the twenty places, which makes number 20 the first one too many.
  for (let index = 0; index < 20; index += 1)
    expect(await weigh(own(index), 30)).toMatchObject({ status: 200 })
  expect(await weigh(own(20), 30)).toMatchObject({ status: 400, code: 'err.invalid' })
  // Null grams take a piece out. The key is given in an array so that it is matched as one name
  // and not read as a path.
  expect((await weigh(own(3), null)).tare).not.toHaveProperty([own(3)])
  expect((await weigh('socks', 9)).tare).toMatchObject({ socks: { g: 9 }, [own(4)]: { g: 30, n: 'Hat' } })
})

it('keeps three children, and what belongs to all when one of them leaves', async () => {
  for (const digit of [1, 2, 3]) {
    expect(await send('POST', 'babies', { id: id(digit), ...born })).toMatchObject({
      status: 201,
      outfit: {},
    })
  }
  expect(await send('POST', 'babies', born)).toMatchObject({ status: 409, code: 'err.babyLimit' })
  // The same id again is answered with the child already kept, even though the limit is reached,
  // and the new name is not taken over.
  expect(await send('POST', 'babies', { id: id(1), ...born, name: 'Other' })).toMatchObject({
    status: 201,
    name: null,
  })

  const edit = (body: object) => send('PATCH', `babies/${id(1)}`, body)
  // The due date and the weeks born early exclude each other: setting the weeks clears the date.
  expect(await edit({ dueDate: '2025-12-20' })).toMatchObject({ dueDate: '2025-12-20' })
  expect(await edit({ pretermWeeks: 3 })).toMatchObject({ pretermWeeks: 3, dueDate: null })
  for (const wrong of [
    { bedGoalMin: 1420 },
    { outfit: { alt: { head: 2 } } },
    { outfit: { sizeMinMm: 600 } },
  ]) {
    expect(await edit(wrong)).toMatchObject({ status: 400, code: 'err.invalid' })
  }
  expect(await edit({})).toMatchObject({ status: 400, code: 'err.nothingToEdit' })

  const row = { id: 'r', babyId: id(1) }
  await diary.keep({
    rows: new Map([
      ['stash', new Map([['r', row]])],
      ['todos', new Map([['r', row]])],
      ['sleeps', new Map([['r', row]])],
    ]),
    meta: new Map(),
  })
  expect(await send('DELETE', `babies/${id(1)}`)).toMatchObject({ status: 200 })
  expect(
    await Promise.all([diary.get('stash', 'r'), diary.get('todos', 'r'), diary.get('sleeps', 'r')]),
  ).toEqual([{ id: 'r', babyId: id(2) }, { id: 'r', babyId: null }, null])
})
