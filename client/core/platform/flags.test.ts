/*
 * Plays whole visits of the app against a faked service: `answer` makes the next reply and `asked`
 * collects the requests. Each `openApp` loads the modules afresh while local storage stays, so a
 * second call within a test acts like a later start on the same device.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { TestStorage } from '../../../tests/phone/nodeShell'

const asked: { url: URL; headers: Headers }[] = []
/**
 * Not reset between tests, so a test that depends on the reply sets its own.
 */
let answer = () => new Response(null, { status: 503 })

vi.stubEnv('VITE_API_HOSTS', 'https://service.test')
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
vi.stubEnv('TZ', 'Europe/Vienna')
vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
  asked.push({ url: new URL(url), headers: new Headers(init?.headers) })
  return answer()
})

const openApp = async () => {
  vi.resetModules()
  // Both imports follow one reset and so share one flag table: what `fetchFlags` stores,
  // `flagValue` reads.
  return { ...(await import('./flags')), ...(await import('./flagUpdates')) }
}

beforeEach(() => {
  // Every new app registers its plugins again.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('localStorage', new TestStorage())
  asked.length = 0
})

it('keeps what the service switched until the next answer, and falls back to what is built in', async () => {
  const flags = await openApp()
  expect([flags.flagValue('storyInk'), flags.flagValue('diag'), flags.flagValue('unknown')]).toEqual([
    true,
    false,
    false,
  ])
  // `beta` is no boolean, so the table drops it and the line below lacks it.
  answer = () => Response.json({ storyInk: false, diag: true, beta: 'yes' })
  await flags.fetchFlags()
  const later = await openApp()
  expect([later.flagValue('storyInk'), later.flagsLine()]).toEqual([false, ',diag=1,storyInk=0,'])
  // An empty table still replaces the old one, which brings `storyInk` back to its default, true.
  answer = () => Response.json({})
  await later.fetchFlags()
  expect([later.flagValue('storyInk'), later.flagsLine()]).toEqual([true, ''])

  // A list holds no flag names; even its index 0 could not be reported, as a name must begin with
  // a letter.
  localStorage.setItem('nuvika.flags', '[true]')
  expect((await openApp()).flagsLine()).toBe('')
})

it('is counted once a day, by an answer that arrived', async () => {
  const { fetchFlags } = await openApp()
  const counts = () => asked.map(({ url }) => url.searchParams.get('count'))
  const evening = new Date(2026, 2, 9, 20)
  answer = () => new Response(null, { status: 503 })
  await fetchFlags(evening)
  answer = () => Response.json({})
  await fetchFlags(evening)
  await fetchFlags(evening)
  await fetchFlags(new Date(2026, 2, 10, 20))
  // The 503 leaves the day unmarked, so the second request counts again. Its success marks the
  // day, the third goes uncounted, and the next day starts anew.
  expect(counts()).toEqual(['1', '1', null, '1'])
  expect(Object.fromEntries(asked[0]?.url.searchParams ?? [])).toMatchObject({
    platform: 'web',
    store: '',
    country: 'at',
  })
})

it('says who asks only for a session of the service', async () => {
  const { fetchFlags } = await openApp()
  await fetchFlags()
  // The token `local` stands for no session of the service, so it sends no header, just like a
  // missing one.
  localStorage.setItem('nuvika:token', 'local')
  await fetchFlags()
  localStorage.setItem('nuvika:token', 'abc')
  await fetchFlags()
  expect(asked.map(({ headers }) => headers.get('Authorization'))).toEqual([null, null, 'Bearer abc'])
})

// Without characters the hash stays at its start value, 2166136261, whose remainder by 100 is 61.
it.each([
  ['', 61],
  ['a', 20],
])('puts %j into share %i', async (text, share) => {
  const { flagBucket } = await openApp()
  expect(flagBucket(text)).toBe(share)
})
