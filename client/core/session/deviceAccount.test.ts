import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createService } from '../../../service/service'

const service = createService()
const sent: string[] = []

vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('fetch', (url: string, init?: RequestInit) => {
  sent.push(new URL(url).pathname)
  return service.respond(new Request(url, init))
})
const { ensureDeviceAccount } = await import('./deviceAccount')
const { getToken, setToken } = await import('./token')

beforeEach(() => {
  setToken(null)
  sent.length = 0
})

describe('a device that nobody signed in on', () => {
  it('gets one account, however many screens ask for it', async () => {
    await Promise.all([ensureDeviceAccount(), ensureDeviceAccount()])
    await ensureDeviceAccount()
    expect(getToken()).toBeTruthy()
    expect(sent).toEqual(['/api/auth/device'])
  })

  it('keeps the session of someone who signs in meanwhile', async () => {
    const account = ensureDeviceAccount()
    setToken('grandma')
    await account
    expect(getToken()).toBe('grandma')
  })

  it('tries again after a failure', async () => {
    service.faults.set({ kind: 'json503', times: 1 })
    await expect(ensureDeviceAccount()).rejects.toMatchObject({ status: 503 })
    await ensureDeviceAccount()
    expect(getToken()).toBeTruthy()
  })
})
