/*
 * Runs `api` against two instances of the service, `home` and `spare`, each of which can be told
 * to fail in a given way. The tests look at the error a caller gets, at how many requests arrived,
 * and at which host is in use afterwards. Before each test the faults are cleared, a race is run
 * to its end and `home` is chosen again, since the chosen host is kept between requests.
 */
import { afterAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { listen } from '../../../service/mount'
import { createService, type Service } from '../../../service/service'

/** A service under an address of its own, with what reached it beside races. */
async function startHost() {
  const service = createService()
  const requests: Request[] = []
  const counted: Service = {
    ...service,
    respond: (request) => {
      // Health checks are passed on but not counted, or a race would spoil the numbers of tries
      // expected below.
      if (!request.url.includes('/health')) requests.push(request)
      return service.respond(request)
    },
  }
  return { ...service, requests, ...(await listen(counted)) }
}

/**
 * The addresses are known only once both listen, and have to be in the environment before `./api`
 * is loaded. The slash and the space in the list are there to be trimmed: `apiBase` is later
 * expected to equal the bare address.
 */
const [home, spare] = await Promise.all([startHost(), startHost()])
vi.stubEnv('VITE_API_HOSTS', `${home.url}/, ${spare.url}`)
const { api, setCurrentBabyId, withBaby } = await import('./api')
const { apiBase, raceHostsOnce, useHostOf } = await import('./hosts')
const { setToken } = await import('../session/token')

beforeEach(async () => {
  for (const host of [home, spare]) host.faults.reset()
  // A request that ran out of time leaves a race behind.
  await raceHostsOnce()
  useHostOf(home.url)
  // Emptied last, so that late requests of the test before don't count.
  for (const host of [home, spare]) host.requests.length = 0
})

afterAll(async () => {
  vi.unstubAllEnvs()
  await Promise.all([home.close(), spare.close()])
})

describe('a service that fails', () => {
  // `tries` counts what reached `home` alone. A gateway's HTML page is a `NetError`, while a JSON
  // answer from the service is an `ApiError`. After a 503 a GET is asked twice but a POST once,
  // since the first may have had its effect.
  it.each([
    { fault: 'drop', method: 'GET', error: 'NetError', sent: false, tries: 1 },
    { fault: 'blocked', method: 'GET', error: 'NetError', sent: true, tries: 1 },
    { fault: 'html503', method: 'GET', error: 'NetError', sent: true, tries: 2 },
    { fault: 'html503', method: 'POST', error: 'NetError', sent: true, tries: 1 },
    { fault: 'json503', method: 'GET', error: 'ApiError', status: 503, tries: 2 },
    { fault: 'cut', method: 'GET', error: 'NetError', sent: true, tries: 1 },
  ] as const)('$fault on $method ends in $error', async ({ fault, method, error, tries, ...fields }) => {
    for (const host of [home, spare]) host.faults.set({ kind: fault })
    const path = method === 'GET' ? '/flags' : '/auth/device'
    // A blocked host gives no answer, so the test shortens the wait.
    const timeoutMs = fault === 'blocked' ? 1_000 : undefined
    await expect(api(path, { method }, { timeoutMs })).rejects.toMatchObject({ name: error, ...fields })
    expect(home.requests).toHaveLength(tries)
  })

  it('is patient with a slow answer, and asks a tired gateway again', async () => {
    // The first fault is used up by the first try, and the second try meets the slow answer.
    home.faults.set({ kind: 'html503', path: '/flags', times: 1 }, { kind: 'slow', ms: 50 })
    await expect(api('/flags')).resolves.toBeTruthy()
  })

  it('tells in the words of the service why not', async () => {
    await expect(api('/nowhere')).rejects.toMatchObject({ status: 404, message: 'Not found', generic: false })
  })
})

describe('a host that can not be reached', () => {
  it('sends every one of several requests to the next host, and stays there', async () => {
    home.faults.set({ kind: 'drop' })
    // A dropped request counts as not sent, as in the table above, so even the POST may go to the
    // next host.
    const answers = [api('/flags'), api('/flags'), api('/auth/device', { method: 'POST' })]
    await expect(Promise.all(answers)).resolves.toHaveLength(3)
    expect(apiBase()).toBe(spare.url)
  })

  it('never gets a second time what must be made once, and says that it may be made', async () => {
    for (const kind of ['drop', 'html503', 'cut'] as const) {
      for (const host of [home, spare]) host.faults.set({ kind })
      // With `once`, even a dropped request is not passed on to the other host. Three kinds of
      // failure therefore make three requests over both hosts together.
      const order = api('/auth/device', { method: 'POST' }, { once: true })
      await expect(order).rejects.toMatchObject({ name: 'NetError', sent: true })
    }
    expect(home.requests.length + spare.requests.length).toBe(3)
  })

  it('is left once a request has waited for it in vain', async () => {
    home.faults.set({ kind: 'blocked' })
    await expect(api('/flags', {}, { timeoutMs: 50 })).rejects.toMatchObject({ sent: true })
    // The request is rejected before the change of host is done, hence the polling.
    await expect.poll(apiBase).toBe(spare.url)
    await expect(api('/flags')).resolves.toBeTruthy()
  })

  it('comes back to the first host when only a gateway answers on the next', async () => {
    home.faults.set({ kind: 'drop' })
    spare.faults.set({ kind: 'html503' })
    // The POST moves on after the drop, but the 503 from `spare` ends it, because that host may
    // have acted on it.
    await expect(api('/auth/device', { method: 'POST' })).rejects.toMatchObject({
      name: 'NetError',
      sent: true,
    })
    expect(apiBase()).toBe(home.url)
  })

  it('loses the race to one whose whole answer arrives', async () => {
    // A host that begins to answer and breaks off must not win, however quick it was. Once `spare`
    // is blocked as well, nobody wins and the race gives false.
    home.faults.set({ kind: 'cut' })
    await expect(raceHostsOnce()).resolves.toBe(true)
    expect(apiBase()).toBe(spare.url)
    spare.faults.set({ kind: 'blocked' })
    await expect(raceHostsOnce(100)).resolves.toBe(false)
  })
})

describe('headers', () => {
  it('name the session, unless the caller wants to come without one', async () => {
    setToken('someone')
    await api('/flags')
    // An empty value takes the header away altogether: the service sees null, not an empty string.
    await api('/flags', { headers: { Authorization: '' } })
    const sent = home.requests.map(({ headers }) => headers.get('Authorization'))
    expect(sent).toEqual(['Bearer someone', null])
  })
})

describe('the open child', () => {
  it('goes with every path that names none', async () => {
    setCurrentBabyId('a b')
    // The name is encoded, and `mybaby` shows that only a parameter called exactly `baby` counts
    // as naming a child.
    expect(['/stories', '/stories?x=1', '/x?baby=c', '/x?mybaby=c'].map(withBaby)).toEqual([
      '/stories?baby=a%20b',
      '/stories?x=1&baby=a%20b',
      '/x?baby=c',
      '/x?mybaby=c&baby=a%20b',
    ])
  })
})
