import { beforeEach, describe, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../tests/shell/nodeShell'
import { Refusal } from '../../../tests/shell/plugin'

const shell = putShell('android')
const page = Object.assign(new EventTarget(), { hidden: false, querySelector: () => null })
vi.stubGlobal('document', page)
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('navigator', { onLine: true, languages: ['en-US'], userAgent: '' })
vi.stubGlobal('addEventListener', () => {})
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')

/** The phone tells its push token to whoever listens. */
const listeners = new Map<string, (event: { value: string }) => void>()
let pushToken = 'first'
const tellToken = (value: string) => {
  pushToken = value
  for (const listener of [...listeners.values()]) listener({ value })
}
Reflect.get(globalThis, 'Capacitor').nativeCallback = async (
  plugin: string,
  _method: string,
  { eventName }: { eventName: string },
  listener: (event: { value: string }) => void,
) => {
  const id = `${listeners.size}`
  if (plugin === 'PushNotifications' && eventName === 'registration') listeners.set(id, listener)
  return id
}

let sent: string[] = []
let onRequest = () => {}
vi.stubGlobal('fetch', async (input: string, init: RequestInit = {}) => {
  const path = new URL(input).pathname.replace('/api', '')
  const { token } = JSON.parse(String(init.body ?? '{}'))
  sent.push([init.method, path, token].filter(Boolean).join(' '))
  onRequest()
  return Response.json(path === '/me' ? { spaceId: 'home' } : {})
})

const { setMode } = await import('../session/modes')
const { diaryIdentity, forgetDiaryIdentity } = await import('../session/diaryIdentity')
const { setToken } = await import('../session/token')
const { durableRead, durableState } = await import('../storage/durable')
const { restoreOutbox } = await import('./outbox')
const { apiWrite } = await import('./writes')
const journal = await import('./mergeJournal')
const push = await import('./push')

await restoreOutbox()
setToken('guest')
setMode('cloud')

beforeEach(() => {
  // The queue's second copy needs a page; it tells each time that it has none here.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  sent = []
  onRequest = () => {}
})

const say = (id: string) => apiWrite('/feedback', { body: { id, text: 'Hello' }, chat: true })

it('keeps the first words of a new account under the name of its diary', async () => {
  forgetDiaryIdentity()
  let kept = ''
  onRequest = () => {
    kept = durableState.getItem('nuvika:queue') ?? ''
  }
  await say('hello')
  expect(sent).toEqual(['GET /me', 'POST /feedback'])
  expect(kept).toContain('hello')
  expect(diaryIdentity()).toBe('account:home')
})

describe('while two diaries are brought together', () => {
  it('nothing is written, until the service has answered', async () => {
    await journal.beginMergeJournal('token', { rows: [] })
    await expect(say('lost')).rejects.toMatchObject({ status: 423 })
    await journal.commitMergeJournal()
    expect(await journal.readMergeJournal()).toMatchObject({ phase: 'committed', token: 'token' })
    expect([await journal.clearJournalOnRefusal(500), await journal.clearJournalOnRefusal(409)]).toEqual([
      false,
      true,
    ])
    expect(await durableRead('system', 'merge')).toEqual([])
    await say('heard')
    expect(sent).toEqual(['POST /feedback'])
  })

  it('a merge that could not be noted leaves the family free to write', async () => {
    const storage = { ...shell.parts.DiaryStorage }
    const write = () => {
      throw new Refusal('DISK_FULL')
    }
    Object.assign(shell.parts, { DiaryStorage: { ...storage, write } })
    await expect(journal.beginMergeJournal('token', {})).rejects.toMatchObject({ code: 'DISK_FULL' })
    Object.assign(shell.parts, { DiaryStorage: storage })
    await say('still here')
  })
})

describe('notifications', () => {
  beforeEach(() => {
    Object.assign(shell.parts.PushNotifications ?? {}, { register: () => tellToken(pushToken) })
  })

  it('go to the phone’s newest token, and to nobody after a sign-out', async () => {
    onRequest = () => {
      if (pushToken === 'first') tellToken('second')
    }
    await push.startPush()
    expect(sent).toEqual(['POST /me/push/token first', 'POST /me/push/token second'])
    sent = []
    await push.unregisterPush()
    tellToken('third')
    expect(sent).toEqual(['DELETE /me/push/token second'])
  })
})
