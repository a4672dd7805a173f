/*
 * Takes a device from account to account against the service itself, run in the same process, and
 * checks where heroes and drawings end up. Browser globals are replaced first, then the client's
 * modules are loaded, and their requests reach the service through `fetch`. The tests share one
 * service and one storage, so a test that needs a certain session sets its token itself.
 */
import { expect, it, vi } from 'vitest'
import { createService } from '../../../../service/service'
import { TestStorage } from '../../../../tests/phone/nodeShell'

const service = createService()
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('location', { search: '', href: 'http://service.test/' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
vi.stubGlobal('localStorage', new TestStorage())
const respond = (url: string, init?: RequestInit) => service.respond(new Request(url, init))
vi.stubGlobal('fetch', respond)
vi.spyOn(console, 'error').mockImplementation(() => {})
/**
 * Loaded only here, because static imports would run before the stubs above.
 */
const { takeSessionByCode } = await import('./takeSession')
const { createCastMember } = await import('../content/cast')
const { isAnythingUnsent, keepUnsent, painter } = await import('../colouring/unsent')
const { getToken, setToken } = await import('../../../core/session/token')
const { api } = await import('../../../core/request/api')
type Me = import('../../../core/session/profile').Me

const auth = { me: null, reload: () => api<Me>('/me', {}, { fresh: true }), forgetMe() {} }
const ask = (token: string, path: string, body?: object) =>
  api<unknown>(
    path,
    {
      method: body ? 'POST' : 'GET',
      body: body && JSON.stringify(body),
      headers: { Authorization: `Bearer ${token}` },
    },
    { fresh: true },
  )
const goOver = (id: string) => takeSessionByCode(auth, service.familyApp.transferCode(id))

it('leaves a saved account its heroes when one of its phones goes on with another', async () => {
  const { id, token } = service.familyApp.openAccount({ children: [] })
  // With an address the account is no longer this device's alone, so `takeSession` leaves its
  // stories where they are.
  await ask(token, '/me/email/start', { email: 'anna@example.com' })
  await ask(token, '/me/email/confirm', { code: service.mailedCode('anna@example.com') })
  await ask(token, '/stories/cast', { kind: 'hero', name: 'Mira', role: 'girl', born: '2022-03-04' })
  await goOver(id)
  await goOver(service.familyApp.openAccount({ children: [] }).id)
  expect(await ask(token, '/stories/cast')).toHaveLength(1)
})

it('brings a hero along who came to the old account late, though the line broke and another sign-in followed', async () => {
  const { token } = service.familyApp.openAccount({ children: [] })
  setToken(token)
  const account = service.familyApp.openAccount({ children: [] })
  const moves: Promise<Response>[] = []
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    if (!url.endsWith('/stories/adopt')) return respond(url, init)
    // Later rounds get no answer, which is no refusal, so the rest stays noted.
    if (moves.length > 0) throw new TypeError('Failed to fetch')
    // The move is finished before the hero is made, so this first round can't have taken her
    // along.
    moves.push(respond(url, init))
    await moves[0]
    await ask(token, '/stories/cast', { kind: 'hero', name: 'Mira', role: 'girl', born: '2022-03-04' })
    return moves[0]
  })
  await goOver(account.id)
  vi.stubGlobal('fetch', respond)
  // The same account again: nothing is left to move but the noted rest, which `begin` hands on to
  // the new change. It follows in the background, hence the polling.
  await goOver(account.id)
  await expect.poll(() => ask(account.token, '/stories/cast')).toHaveLength(1)
})

it('brings a hero along who is still on the way to the old account when the new one is open', async () => {
  setToken(service.familyApp.openAccount({ children: [] }).token)
  const { id, token } = service.familyApp.openAccount({ children: [] })
  let arrive = () => {}
  const line = new Promise<void>((resolve) => {
    arrive = resolve
  })
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    if (url.endsWith('/stories/cast') && init?.method === 'POST') await line
    return respond(url, init)
  })
  // Not awaited: the request hangs on `line` while the account changes.
  const making = createCastMember({ kind: 'hero', name: 'Mira' })
  await goOver(id)
  await new Promise((resolve) => setTimeout(resolve, 50))
  // Once this write has settled, `moveRests` looks into the old account again without waiting out
  // its six seconds.
  arrive()
  await making
  vi.stubGlobal('fetch', respond)
  await expect.poll(() => ask(token, '/stories/cast')).toHaveLength(1)
})

it('asks before a code is spent over a drawing that can’t be sent, and gives it up only when told to', async () => {
  const { token } = service.familyApp.openAccount()
  setToken(token)
  const paint = { x: 0, y: 0, w: 0, h: 0, lengths: new Uint32Array(), colours: new Uint32Array() }
  const drawing = { id: 'd1', owner: painter(), version: '1', page: 'fox', title: 'Fox', paint }
  // Nothing can be painted here, so that it can't be sent.
  await keepUnsent({ ...drawing, lines: new Blob() })
  const other = service.familyApp.openAccount({ children: [] })
  const code = service.familyApp.transferCode(other.id)
  // The same code both times: losses are found before it is claimed, so two rejections leave it
  // usable for the try with `discard`.
  for (let tries = 0; tries < 2; tries++) {
    await expect(takeSessionByCode(auth, code)).rejects.toMatchObject({ losses: [{ what: 'drawings' }] })
  }
  expect([getToken(), await isAnythingUnsent()]).toEqual([token, true])
  await takeSessionByCode(auth, code, { discard: true })
  expect((await auth.reload()).user.id).toBe(other.id)
  // The drawing carries an owner, so the old session is opened again before looking: an empty
  // answer under the new one would prove less.
  setToken(token)
  expect(await isAnythingUnsent()).toBe(false)
})
