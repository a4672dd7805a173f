/*
 * Plays phones against one service without a network: requests go straight to `service.respond`.
 * The tests share that service, so each opens accounts of its own and can use short ids such as
 * `d1` without meeting the rows of another test. `phone` gives a function that signs its requests,
 * and the answers show how the diary numbers changes, takes repeated writes and settles conflicts
 * between phones.
 */
import { expect, test } from 'vitest'
import { createService } from '../service.ts'

const service = createService()

/** A phone with an account of its own, or with the one that a token opens. */
async function phone(token?: string) {
  const call = async (method: string, path: string, body?: unknown, headers = {}) => {
    const init = { method, headers: { ...headers }, body: body === undefined ? null : JSON.stringify(body) }
    const answer = await service.respond(new Request(`http://fenwyn.test/api${path}`, init))
    // Each answer is read as JSON, so a route that answers with an empty body would fail here.
    return { status: answer.status, said: await answer.json() }
  }
  const opened = token ?? (await call('POST', '/auth/device')).said.token
  return (method: string, path: string, body?: unknown, headers = {}) =>
    call(method, path, body, { Authorization: `Bearer ${opened}`, ...headers })
}

const AT = '2026-03-01T20:00:00.000Z'

test('a phone hears page by page what has changed since it last asked', async () => {
  const ask = await phone()
  // These writes get the numbers 1 to 201, one more than a page holds, so the first page ends at
  // 200 and says that there is more.
  for (let index = 0; index < 201; index++) await ask('POST', '/diapers', { id: `d${index}`, at: AT })
  const first = (await ask('GET', '/sync?since=0')).said
  expect([first.more, first.next, first.rows.diapers.length]).toEqual([true, 200, 200])
  expect(first.rows.diapers[0]).toMatchObject({ id: 'd0', rev: 1 })

  await ask('DELETE', '/diapers/d200')
  // The id stays known after its deletion, so this POST changes nothing and uses up no number: the
  // delete is 202 and the tooth is 203.
  await ask('POST', '/diapers', { id: 'd200', at: AT })
  await ask('PUT', '/teeth?baby=b', { tooth: 51, date: '2026-03-01' })
  expect((await ask('GET', '/sync?since=200')).said).toMatchObject({
    ...{ more: false, next: 203, others: false, rows: {} },
    ...{ deleted: [{ kind: 'diapers', id: 'd200' }], touched: { teeth: ['b'], milestones: [] } },
  })
  expect((await ask('GET', '/diapers?limit=500')).said).toHaveLength(200)
})

test('a second sleep is part of the open one, or refused', async () => {
  const ask = await phone()
  await ask('POST', '/sleeps', { id: 's1', startedAt: AT })
  const second = { id: 's2', startedAt: '2026-03-01T21:00:00.000Z' }
  expect(await ask('POST', '/sleeps', second)).toMatchObject({
    status: 409,
    said: { code: 'err.sleeping', open: { id: 's1', startedAt: AT } },
  })
  // Without `X-Merge-End` the new sleep counts as part of the open one, so the phone is given `s1`
  // and `s2` is not stored.
  expect((await ask('POST', '/sleeps', second, { 'X-Merge': '1' })).said.merged.id).toBe('s1')
  await ask('POST', '/breast', { id: 'f1', side: 'l', startedAt: AT })
  await ask('POST', '/breast/f1', { action: 'finish', at: '2026-03-01T20:10:00.000Z' })
  expect((await ask('GET', '/feedings')).said).toMatchObject([{ id: 'f1', durationMs: 600_000 }])
})

test('a plan that was made from an old one is sent back with the new one', async () => {
  const ask = await phone()
  const put = (names: string[], baseRev: number) =>
    ask('PUT', '/med-plans/b', { items: names.map((name) => ({ name })), baseRev })
  const { rev } = (await put(['Iron', 'Vitamin D'], 0)).said
  await put(['Vitamin D'], rev)
  // The base is one change behind: the second plan dropped iron under the number `rev + 1`, and
  // the refusal carries both that plan and the number at which iron went.
  expect(await put(['Iron'], rev)).toMatchObject({
    status: 409,
    said: { plan: { items: [{ name: 'Vitamin D' }], gone: { iron: rev + 1 } } },
  })
})

test('milk that is poured together is neither more nor less', async () => {
  const ask = await phone()
  for (const [id, amountMl] of [['m1', 80] as const, ['m2', 50] as const]) {
    await ask('POST', '/stash', { id, amountMl, place: 'fridge', pumpedAt: AT })
  }
  const merge = () => ask('POST', '/stash/merge', { id: 'm3', ids: ['m1', 'm2'] })
  await merge()
  await merge()
  // The merge made 130 ml of 80 and 50, once, although it was sent twice. Of these 100 are used
  // and closed under `m4`, so 30 stay in `m3` and the sum is still 130.
  await ask('PATCH', '/stash/m3', { status: 'used', amountMl: 100, closeId: 'm4' })
  const amounts = (await ask('GET', '/stash')).said.map((portion: { id: string; amountMl: number }) => [
    portion.id,
    portion.amountMl,
  ])
  expect(amounts.sort()).toEqual([
    ['m3', 30],
    ['m4', 100],
  ])
})

test('a diary joins another one as a whole, and as often as it is sent', async () => {
  const { familyApp } = service
  const [home, former] = [familyApp.openAccount({ children: [{ name: 'Ann' }] }), familyApp.openAccount()]
  const ask = await phone(former.token)
  const [mine = { id: '' }] = (await (await phone(home.token))('GET', '/me')).said.babies
  // Sent by hand, since `phone` would turn the body into JSON.
  const photo = await service.respond(
    new Request('http://fenwyn.test/api/photos/p1', {
      method: 'POST',
      headers: { Authorization: `Bearer ${home.token}` },
      body: 'jpeg',
    }),
  )
  expect(photo.status).toBe(200)
  const feedings = [{ id: 'f9', at: AT, babyId: mine.id, photoId: 'p1' }]
  const teeth = [{ babyId: mine.id, tooth: 51, date: '2026-03-01' }]
  const dump = { babies: [mine], rows: { feedings }, teeth, notes: [{ id: 'n9' }], photosFrom: home.token }
  // One feeding and one note make the two rows; the tooth is not counted. `home` still has Ann, so
  // it isn't spare.
  expect((await ask('POST', '/import/merge', dump)).said).toEqual({ rows: 2, spare: false })
  expect((await ask('POST', '/import/merge', dump)).said).toEqual({ rows: 0, spare: false })
  expect((await ask('GET', '/me')).said.babies).toHaveLength(3)
  expect((await ask('GET', `/teeth?baby=${mine.id}`)).said).toMatchObject([{ tooth: 51 }])
  // The photo was sent to `home`; this account may name it only because the merge shared it.
  expect((await ask('POST', '/feedings', { id: 'f10', at: AT, photoId: 'p1' })).status).toBe(201)

  const fourth = { ...dump, babies: [{ id: 'b4', name: 'Tim' }], rows: { feedings: [{ id: 'f11', at: AT }] } }
  expect((await ask('POST', '/import/merge', fourth)).said.code).toBe('err.babyLimit')
  // Three children and one more are over the limit, which is checked before any row is written.
  expect(familyApp.diary(former.id).get('feedings', 'f11')).toBeUndefined()
})

test('two members write in one diary', async () => {
  const owner = service.familyApp.openAccount()
  const member = service.familyApp.invite(owner.id)
  const [mother, father] = [await phone(owner.token), await phone(member.token)]
  expect((await mother('GET', '/me')).said).toMatchObject({ shared: true, role: 'owner' })
  expect((await father('GET', '/me')).said).toMatchObject({ shared: true, role: 'member' })
  await father('POST', '/diapers', { id: 'd1', at: AT })
  // `others` is true because the entry came from the father's account and not from the one that
  // asks.
  expect((await mother('GET', '/sync?since=0')).said).toMatchObject({ others: true, rows: { diapers: [{}] } })
})
