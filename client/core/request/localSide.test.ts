import { afterEach, expect, it, vi } from 'vitest'
import { TestStorage } from '../../../tests/phone/nodeShell'

vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false, querySelector: () => null }))
const fetching = vi.fn(async () => Response.json({ from: 'service' }))
vi.stubGlobal('fetch', fetching)

const { api } = await import('./api')
const { connectLocalSide, localSide } = await import('./localSide')
const { setToken } = await import('../session/token')
const unconnected = { ...localSide }

setToken('family')
afterEach(() => {
  connectLocalSide(unconnected)
  vi.useRealTimers()
})

it('answers from the diary on this device, and from the service what the diary doesn’t know', async () => {
  connectLocalSide({
    covers: (path) => path === '/sleeps',
    ready: async () => true,
    read: async () => Response.json({ from: 'diary' }),
  })
  expect(await api('/sleeps')).toEqual({ from: 'diary' })
  expect(await api('/stories')).toEqual({ from: 'service' })
  expect(await api('/sleeps', {}, { fresh: true })).toEqual({ from: 'service' })
})

it('opens the diary without a connection, when the service can’t be asked', async () => {
  connectLocalSide({ covers: () => true, read: async () => Response.json({ from: 'diary' }) })
  fetching.mockRejectedValue(new TypeError('fetch failed'))
  expect(await api('/me')).toEqual({ from: 'diary' })
  await expect(api('/me', {}, { net: true })).rejects.toMatchObject({ name: 'NetError' })
  fetching.mockImplementation(async () => Response.json({ from: 'service' }))
})

it('waits two seconds for a diary that hangs, not longer', async () => {
  vi.useFakeTimers()
  const hang = () => new Promise<never>(() => {})
  connectLocalSide({ covers: () => true, ready: hang, read: hang, keep: hang })
  const answer = api('/sleeps')
  await vi.advanceTimersByTimeAsync(2_000)
  expect(await answer).toEqual({ from: 'service' })
})

it('keeps no answer for the family that signs in while it is on its way', async () => {
  const keep = vi.fn(async () => {})
  connectLocalSide({ covers: () => true, keep })
  vi.stubGlobal('localStorage', new TestStorage())
  fetching.mockImplementationOnce(async () => {
    setToken('other')
    return Response.json(['Iron'])
  })
  await api('/health/meds')
  expect(keep).not.toHaveBeenCalled()
  expect(await api('/health/meds')).toEqual({ from: 'service' })
})
