/*
 * Runs the account code of one or two tabs against a service in the same process and checks whose
 * token stays. Each `openTab` loads fresh modules, while the tabs of one test share a
 * `localStorage`, so a tab can learn of another's sign-in only through that storage. The stubbed
 * `fetch` notes each path before the service answers, so `sent` counts failed requests too.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createService } from '../../../service/service'
import { TestStorage } from '../../../tests/phone/nodeShell'

const LATE = { kind: 'slow', ms: 50, times: 1 } as const
const service = createService()
const sent: string[] = []

vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('fetch', (url: string, init?: RequestInit) => {
  sent.push(new URL(url).pathname)
  return service.respond(new Request(url, init))
})

/** Each tab runs an app of its own over the one storage of the browser. */
async function openTab() {
  // Without this reset the second tab would get the first one's modules, along with their state
  // and running flights.
  vi.resetModules()
  const { ensureDeviceAccount } = await import('./deviceAccount')
  const { adoptSession } = await import('./profile')
  return { ...(await import('./token')), ensureDeviceAccount, adoptSession }
}

beforeEach(() => {
  // The tabs share one window here, and its native bridge complains of that.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('localStorage', new TestStorage())
  service.faults.reset()
  sent.length = 0
})

describe('a device that nobody signed in on', () => {
  it('gets one account, however many screens ask for it', async () => {
    const { ensureDeviceAccount, getToken } = await openTab()
    // These two share one flight of `createAccount`; the later call finds a token and sends
    // nothing.
    await Promise.all([ensureDeviceAccount(), ensureDeviceAccount()])
    await ensureDeviceAccount()
    expect(getToken()).toBeTruthy()
    expect(sent).toEqual(['/api/auth/device'])
  })

  it('keeps the account in which another tab has begun to write', async () => {
    const [slow, quick] = [await openTab(), await openTab()]
    // The delay is for one request, so the quick tab has its token first, and the slow one must
    // drop the token it gets afterwards.
    service.faults.set(LATE)
    const late = slow.ensureDeviceAccount()
    await quick.ensureDeviceAccount()
    const first = quick.getToken()
    await late
    expect([slow.getToken(), quick.getToken()]).toEqual([first, first])
  })

  it('keeps the session of someone who signs in meanwhile, here or in another tab', async () => {
    const [here, there] = [await openTab(), await openTab()]
    for (const tab of [here, there]) {
      here.setToken(null)
      const account = here.ensureDeviceAccount()
      // `ensureDeviceAccount` is still at its first await here, so its second look at the token is
      // what finds the sign-in.
      tab.setToken('grandma')
      await account
      expect(here.getToken()).toBe('grandma')
    }
  })

  it('gets none while the last family is still leaving', async () => {
    localStorage.setItem('nuvika.leaving', '1')
    const { ensureDeviceAccount } = await openTab()
    const account = ensureDeviceAccount()
    // The wait looks every 100 ms: at 150 it has looked twice and must still hold back the
    // request.
    await new Promise((resolve) => setTimeout(resolve, 150))
    expect(sent).toEqual([])
    localStorage.removeItem('nuvika.leaving')
    await account
    expect(sent).toEqual(['/api/auth/device'])
  })

  it('tries again after a failure', async () => {
    const { ensureDeviceAccount, getToken } = await openTab()
    service.faults.set({ kind: 'json503', times: 1 })
    await expect(ensureDeviceAccount()).rejects.toMatchObject({ status: 503 })
    // This passes only if `singleFlight` lets go of a flight that failed.
    await ensureDeviceAccount()
    expect(getToken()).toBeTruthy()
  })
})

it('takes no exchanged session once somebody has signed in in another tab, however late that is seen', async () => {
  const [here, there] = [await openTab(), await openTab()]
  here.setToken('family')
  vi.spyOn(service, 'respond').mockImplementationOnce(async () => {
    // The answer comes about 100 ms before this sign-in, so a look at the token just on its
    // arrival would still find `family`.
    setTimeout(() => there.setToken('grandma'), 100)
    return Response.json({ token: 'exchanged' })
  })
  await here.adoptSession()
  expect(here.getToken()).toBe('grandma')
})
