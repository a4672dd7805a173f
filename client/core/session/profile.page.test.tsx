/*
 * Runs the real AuthProvider on a page against a scripted service, and checks when a profile, a
 * session or a setting may change. Screen copies the hooks' newest values into module variables at
 * each render, so tests call the actions from outside and poll for what the next render brings.
 * The service is a table of answers by path that tests swap while a request is under way, which is
 * how late, refused and overtaken answers are made. Writes to a path without an entry stay in the
 * outbox.
 */
import { render } from 'preact'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { isPaused } from '../platform/pause'
import { setFaultHook } from '../reports/faults'
import { clearOutbox, drainSettled, hasPending } from '../sync/outbox'
import { apiWrite } from '../sync/writes'
import { useDiarySettings } from './diarySettings'
import { LogoutPending } from './ending'
import { type Auth, AuthProvider, type Me, readCachedMe, useAuth } from './profile'
import { getToken, setToken } from './token'
import { useWriteTargets } from './writeTargets'

const MIRA = { id: 'mira', name: 'Mira' }
const OTTO = { id: 'otto', name: 'Otto' }
const profileOf = (name: string): Me => ({ user: { id: name, name }, spaceId: name, babies: [MIRA, OTTO] })

/** How the service answers a path; without an entry there is no connection. */
let service: Record<string, () => Response | Promise<Response>> = {}
let faults: string[] = []
let auth: Auth
let settings: ReturnType<typeof useDiarySettings>
let targets: ReturnType<typeof useWriteTargets>
const root = document.body.appendChild(document.createElement('div'))
/**
 * Makes an answer anew at each call, because the body of a Response can be read only once.
 */
const refusal = (status: number, code?: string) => () => Response.json({ message: 'No', code }, { status })

function Screen() {
  auth = useAuth()
  settings = useDiarySettings()
  targets = useWriteTargets()
  return <p>{auth.me?.user.name}</p>
}

async function open() {
  render(
    <AuthProvider>
      <Screen />
    </AuthProvider>,
    root,
  )
  // Waits for the first load to end, so that a test's own reload does not overlap with it.
  await expect.poll(() => auth.loading).toBe(false)
}

beforeEach(() => {
  localStorage.clear()
  faults = []
  service = { '/me': () => Response.json(profileOf('Anna')) }
  setFaultHook((source, { message }) => faults.push(`${source}: ${message}`))
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.stubGlobal('fetch', async (url: string) => {
    // Looked up at the time of the request, so a test can change the answer between two requests.
    // The table's keys go without the `/api` prefix.
    const answer = service[new URL(url, location.href).pathname.replace('/api', '')]
    // The same kind of error that a browser's fetch raises without a connection.
    if (!answer) throw new TypeError('Failed to fetch')
    return answer()
  })
  // Comes after the storage was cleared, which would take the token away again.
  setToken('anna')
})

// The screen goes first, so nothing new is asked. Sending must settle while the fake fetch is
// still in place, and the outbox is emptied before the next test.
afterEach(async () => {
  render(null, root)
  await drainSettled()
  clearOutbox()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

// A 403 with the code `readOnly` concerns a right and not the session, so name and token stay. The
// 401 ends the session and takes the unsent message along, which is reported as dropped.
it('signs out when the session is refused, and only then', async () => {
  await open()
  service['/me'] = refusal(403, 'readOnly')
  await expect(auth.reload()).rejects.toThrow('No')
  expect([root.textContent, getToken()]).toEqual(['Anna', 'anna'])

  await apiWrite('/feedback', { body: { id: 'a' }, chat: true })
  service['/me'] = refusal(401)
  expect(await auth.reload()).toBeNull()
  expect([root.textContent, getToken(), hasPending(), faults]).toEqual(['', null, false, ['dropped: logout']])
})

// The outer brackets are the argument lists, so the first case is an empty array. None of the four
// has a user record, which a profile needs; a broken child, as in the second half, is merely left
// out.
it.each([[[]], [null], [{ babies: [] }], ['<html>']])(
  'stays as it is when the profile comes as %j',
  async (answer) => {
    await open()
    service['/me'] = () => Response.json(answer)
    await expect(auth.reload()).rejects.toMatchObject({ name: 'ApiError' })
    expect([root.textContent, getToken()]).toEqual(['Anna', 'anna'])
    service['/me'] = () => Response.json({ ...profileOf('Anna'), babies: [null, MIRA] })
    expect((await auth.reload())?.babies).toEqual([MIRA])
  },
)

it('takes no answer to an earlier sign-in for one to this one', async () => {
  await open()
  const late: ((answer: Response) => void)[] = []
  service['/me'] = () => new Promise((resolve) => late.push(resolve))
  const loading = auth.reload()
  // The request must be out before the token changes, or it would already be asked as Boris.
  await expect.poll(() => late).toHaveLength(1)
  service['/me'] = () => Response.json(profileOf('Boris'))
  setToken('boris')
  // This 401 belongs to anna's token. As the token has changed since, load asks again instead of
  // signing Boris out.
  late[0]?.(refusal(401)())
  expect((await loading)?.user.name).toBe('Boris')
  expect(getToken()).toBe('boris')
})

it('leaves a session alone that another page has begun, however late this one sees it', async () => {
  await open()
  service['/me'] = () => {
    service['/me'] = () => Response.json(profileOf('Boris'))
    // The other page's token turns up 100 ms after the refusal. isStillOpen waits a second before
    // it believes that the session is over, so it sees the change and the profile is loaded anew.
    setTimeout(() => localStorage.setItem('nuvika:token', 'boris'), 100)
    return refusal(401)()
  }
  expect((await auth.reload())?.user.name).toBe('Boris')
  expect(getToken()).toBe('boris')
})

// The open diary is still anna's while the stored token is already ben's, so a write could land
// with the wrong family and is refused with 423. The reload opens the diary for the new token, and
// the same write passes.
it('writes nothing for its children while another page has another account open', async () => {
  const sessionOf = (user: string) => `${btoa(`${user}:1`)}.x`
  setToken(sessionOf('anna'))
  await open()
  localStorage.setItem('nuvika:token', sessionOf('ben'))
  const write = () => apiWrite('/diapers', { body: { id: 'd', at: '2026-03-01T20:00:00Z' } })
  await expect(write()).rejects.toMatchObject({ status: 423 })
  await auth.reload()
  await write()
})

it('keeps a new child whom the service has heard of since it was asked', async () => {
  await open()
  service['/babies'] = () => Response.json({ id: 'nina' }, { status: 201 })
  // Nina is written and sent while the profile is being answered, so she is missing in the answer
  // and no longer waiting in the outbox. A second question would meet the same gap, so she has to
  // be put back from the recent writes.
  service['/me'] = async () => {
    await apiWrite('/babies', { body: { id: 'nina', name: 'Nina' } })
    await drainSettled()
    return Response.json(profileOf('Anna'))
  }
  expect((await auth.reload())?.babies).toMatchObject([MIRA, OTTO, { name: 'Nina', pretermWeeks: 0 }])
  expect([hasPending(), faults]).toEqual([false, []])
})

it('keeps a new name that has arrived since the service was asked', async () => {
  await open()
  const late: ((answer: Response) => void)[] = []
  service['/me'] = () => new Promise((resolve) => late.push(resolve))
  const loading = auth.reload()
  await expect.poll(() => late).toHaveLength(1)
  service['/babies/mira'] = () => Response.json({})
  await apiWrite('/babies/mira', { method: 'PATCH', body: { name: 'Mila' } })
  await drainSettled()
  // Set before the late answer is let go: that one still says Mira, and as a setting has been sent
  // meanwhile, the profile is asked for once more and brings the new name.
  service['/me'] = () => Response.json({ ...profileOf('Anna'), babies: [{ ...MIRA, name: 'Mila' }] })
  late[0]?.(Response.json(profileOf('Anna')))
  expect((await loading)?.babies[0]?.name).toBe('Mila')
})

it('lets nobody sign out over words that were never sent, unless they want to', async () => {
  await open()
  await apiWrite('/feedback', { body: { id: 'a' }, chat: true })
  // The message has no connection and waits on this device alone, so the plain logout fails and
  // leaves the session untouched. With `discard` it is given up and reported as dropped.
  await expect(auth.logout()).rejects.toBeInstanceOf(LogoutPending)
  expect(getToken()).toBe('anna')
  service['/auth/logout'] = () => Response.json({})
  await auth.logout({ discard: true })
  expect([root.textContent, getToken(), hasPending(), faults]).toEqual(['', null, false, ['dropped: logout']])
})

it('shows a setting at once, and undoes it only when it is refused and still the newest', async () => {
  await open()
  service['/space/pause'] = refusal(400)
  const pausing = settings.setPause(true)
  // Read before the promise is awaited: cache and pause switch have changed although the service
  // has not answered yet.
  expect([readCachedMe()?.pause?.byName, isPaused()]).toEqual(['Anna', true])
  await expect(pausing).rejects.toThrow('No')
  expect([readCachedMe()?.pause, isPaused()]).toEqual([null, false])

  let newer: Promise<void> | undefined
  service['/space/bottle-milk'] = () => {
    if (newer) return Response.json({})
    // A second choice is made while the first is still being answered. The first is then refused,
    // but undoing it would wipe out the newer `breast`, so that one must remain.
    newer = settings.setBottleMilk('breast')
    return refusal(400)()
  }
  await expect(settings.setBottleMilk('formula')).rejects.toThrow('No')
  await newer
  expect(readCachedMe()).toMatchObject({ bottleMilk: 'breast' })
})

// No child was chosen, so the first one, mira, counts. Writing for otto alone leaves her out and
// is ignored; with both named, the result follows the order of the profile and not that of the
// call.
it('writes for twins together, when the chosen child is one of them', async () => {
  await open()
  expect(targets).toMatchObject({ targets: [], writeTo: ['mira'] })
  targets.setWriteTo(['otto'])
  await expect.poll(() => targets).toMatchObject({ targets: [], writeTo: ['mira'] })
  targets.setWriteTo(['otto', 'mira'])
  await expect.poll(() => targets).toMatchObject({ both: true, writeTo: ['mira', 'otto'] })
})
