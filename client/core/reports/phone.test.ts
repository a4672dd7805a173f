import { beforeEach, describe, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../tests/phone/nodeShell'

const shell = putShell('ios')
const sent: string[] = []
let answer = () => new Response(null, { status: 503 })

vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '' })
vi.stubGlobal('fetch', async (url: string) => {
  sent.push(new URL(url).pathname.replace('/api/', ''))
  return answer()
})

/**
 * Loaded dynamically, after the shell and the globals are in place. Static imports would be
 * hoisted above the stubs, and the modules would run without them.
 */
const { firstOpenAdsAttribution } = await import('./attribution')
const { adsAttributionJson } = await import('./ads')
const { askReviewAt, askReviewIfDue } = await import('./review')
const { funnelEvent } = await import('./funnel')

const asked = vi.fn(() => ({ done: true }))
const storage = () => Object.assign({}, localStorage)

beforeEach(() => {
  sent.length = 0
  asked.mockClear()
  vi.stubGlobal('localStorage', new TestStorage())
  // Spreading keeps the other methods of the shell's part and replaces only these two.
  shell.parts.Review = { ...shell.parts.Review, ask: asked, adToken: () => ({ token: 'ad' }) }
})

describe('the advertisement that led to an install', () => {
  const firstDay = new Date(2026, 2, 9, 20)
  const later = (days: number) => new Date(2026, 2, 9 + days, 20)

  it('is asked for until the service answers, and given up after a week', async () => {
    await firstOpenAdsAttribution(firstDay)
    // The 503 leaves only the noted day behind, so the run three days later asks again. On day
    // eight the empty answer is stored without a call, and `sent` stays at two.
    expect(storage()).toEqual({ 'nuvika.firstOpen': '2026-03-09' })
    await firstOpenAdsAttribution(later(3))
    expect(sent).toEqual(['ads/attribution', 'ads/attribution'])
    await firstOpenAdsAttribution(later(8))
    expect(storage()).toMatchObject({ 'nuvika.ads': '{}' })
    expect(sent).toHaveLength(2)
  })

  it('travels in a header, whatever letters its name has', async () => {
    // This reply stays for the tests that follow, since `beforeEach` does not reset it.
    answer = () => Response.json({ attribution: true, campaign: 'Сказки' })
    await firstOpenAdsAttribution(firstDay)
    const value = adsAttributionJson() ?? ''
    // `Headers` throws on letters beyond Latin-1, so the Cyrillic name passes only in its escaped
    // form. Parsing brings it back, without the `attribution` flag, which is not among the copied
    // fields.
    expect(new Headers({ 'X-Ad': value }).get('X-Ad')).toBe(value)
    expect(JSON.parse(value)).toEqual({ campaign: 'Сказки' })
  })

  it('is nobody’s business when the app was here before', async () => {
    // One trace of earlier use is enough: the day is noted as `old`, and nothing is sent.
    localStorage.setItem('stories.welDone', '1')
    await firstOpenAdsAttribution(firstDay)
    expect([sent, localStorage.getItem('nuvika.firstOpen')]).toEqual([[], 'old'])
  })
})

describe('a store review', () => {
  it('is asked for by day, once in a while, and not after something broke', async () => {
    // Only `Date` is faked, so real timers and promises go on working between the awaits.
    vi.useFakeTimers({ now: new Date(2026, 2, 9, 23, 30), toFake: ['Date'] })
    await askReviewIfDue(5)
    expect(asked).toHaveBeenCalledTimes(0)
    vi.setSystemTime(new Date(2026, 2, 10, 12))
    await askReviewIfDue(2)
    await askReviewIfDue(5)
    await askReviewIfDue(5)
    await askReviewAt('2026-03-09T00:00:00Z')
    expect(asked).toHaveBeenCalledTimes(1)
    vi.setSystemTime(new Date(2026, 5, 1, 12))
    await askReviewAt('2026-05-30T00:00:00Z')
    expect(asked).toHaveBeenCalledTimes(2)
    // Comes last because the crash is remembered in the funnel module for the rest of the run. The
    // date moves on three months, so the crash is what the final check tests, not the wait between
    // prompts.
    funnelEvent('crash')
    vi.setSystemTime(new Date(2026, 8, 1, 12))
    await askReviewIfDue(5)
    expect(asked).toHaveBeenCalledTimes(2)
    vi.useRealTimers()
  })
})
