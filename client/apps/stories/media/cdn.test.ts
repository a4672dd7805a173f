import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const ONE = 'https://one.example'
const TWO = 'https://two.example'
const SERVICE = ''
const library = (cdns: string[]) => ({
  cdns,
  stories: [{ id: 'a', title: '', minutes: 3, age: 3, art: 'moon' }],
})

const told = vi.fn()
vi.mock('../../../core/reports/probe', () => ({ probeCdn: (...report: unknown[]) => told(...report) }))
const mediaHost = vi.fn()
vi.mock('../../../core/request/hosts', async (original) => ({
  ...(await original<typeof import('../../../core/request/hosts')>()),
  setMediaHost: (host: string) => mediaHost(host),
}))

/** Every host answers after so many ms; none fails at once. */
let answers: Record<string, number | undefined>
let cdn: typeof import('./cdn')

beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', { onLine: true })
  vi.stubGlobal('fetch', (url: string, { signal }: { signal: AbortSignal }) => {
    const ms = answers[[ONE, TWO].find((host) => url.startsWith(host)) ?? SERVICE]
    return new Promise((resolve, reject) => {
      if (ms === undefined) return reject(new TypeError('Failed to fetch'))
      signal.addEventListener('abort', () => reject(new DOMException('Aborted', 'AbortError')))
      setTimeout(() => resolve(new Response('picture')), ms)
    })
  })
  vi.resetModules()
  cdn = await import('./cdn')
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.clearAllMocks()
})

test.each([
  ['a media host that answers soon after the service wins', { '': 400, [ONE]: 550 }, ONE],
  ['one that answers too late loses to the service', { '': 400, [ONE]: 800 }, null],
  ['a slow service gives media hosts half its own time', { '': 1000, [ONE]: 1450 }, ONE],
  ['the second host wins when the first one fails', { '': 400, [TWO]: 500 }, TWO],
  ['when every media host fails, the service remains', { '': 400 }, null],
  ['when nothing answers, the first host stays', { '': 9000, [ONE]: 9000, [TWO]: 9000 }, ONE],
])('%s', async (_, times, winner) => {
  answers = times
  cdn.setupCdnChoice(library([ONE, TWO]))
  await vi.advanceTimersByTimeAsync(6000)
  expect(cdn.cdnState()?.base).toBe(winner)
  expect(cdn.mediaUrl('/stories/art/moon')).toBe(`${winner ?? ''}/api/stories/art/moon`)
})

test('offline, the race waits for a library that comes online, and then runs only once', async () => {
  answers = { '': 100, [ONE]: 900, [TWO]: 200 }
  vi.stubGlobal('navigator', { onLine: false })
  cdn.setupCdnChoice(library([ONE, TWO]))
  await vi.advanceTimersByTimeAsync(6000)
  expect(cdn.cdnState()?.base).toBe(ONE)

  vi.stubGlobal('navigator', { onLine: true })
  cdn.setupCdnChoice(library([ONE, TWO]))
  await vi.advanceTimersByTimeAsync(6000)
  expect(cdn.cdnState()?.base).toBe(TWO)

  answers = { '': 100, [ONE]: 10, [TWO]: 900 }
  cdn.setupCdnChoice(library([ONE, TWO]))
  await vi.advanceTimersByTimeAsync(6000)
  expect(cdn.cdnState()?.base).toBe(TWO)
})

test('a failed host is skipped at once, and told of once another file has come', () => {
  cdn.setupCdnChoice({ cdns: [ONE, TWO], stories: [] })
  expect(cdn.cdnQuery()).toEqual({ q: '', base: ONE })

  expect(cdn.reportImageFailure(`${ONE}/api/stories/art/moon`, 'обложка')).toBe(true)
  expect(cdn.cdnQuery()).toEqual({ q: '&cdn=1', base: TWO })
  expect(cdn.cdnQuery([TWO])).toEqual({ q: '&direct=1', base: null })
  expect(told).not.toHaveBeenCalled()
  expect(mediaHost).not.toHaveBeenCalled()

  cdn.markCdnOk(`${TWO}/api/stories/art/moon`, '/stories/art/moon')
  cdn.markCdnOk(`${TWO}/api/stories/art/sun`, '/stories/art/sun')
  expect(told.mock.calls).toEqual([[`${ONE}/api/stories/art/moon`, 'обложка', 'one.example']])
  expect(mediaHost.mock.calls).toEqual([[TWO]])
  expect(cdn.cdnState()).toEqual({ base: TWO, confirmed: true })
})
