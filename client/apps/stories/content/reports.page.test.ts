import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settled } from '../../../../tests/settled'
import { setToken } from '../../../core/session/token'
import { reportLangDemand } from './langDemand'
import { logStoryEvent, startReadingReport } from './reports'

// The tests' own browser is automated, and would stay silent.
vi.mock('../../../core/platform/app', async (importOriginal) => ({
  ...(await importOriginal<typeof import('../../../core/platform/app')>()),
  isAutomated: () => false,
}))

let posted: { path: string; body: Record<string, unknown> }[]
let isServiceUp: boolean
let isHidden: boolean

beforeEach(() => {
  localStorage.clear()
  posted = []
  isServiceUp = true
  isHidden = false
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-09T19:00:00Z') })
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => isHidden)
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (!isServiceUp) throw new TypeError('Failed to fetch')
    posted.push({ path: new URL(url, location.href).pathname, body: JSON.parse(`${init.body}`) })
    return new Response(null, { status: 204 })
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  history.replaceState(null, '', location.pathname)
})

/** The reports are posted after a moment. */
const reports = async () => {
  await settled()
  return posted.map(({ body }) => body)
}
const later = (ms: number) => vi.setSystemTime(Date.now() + ms)

test('a story that is heard is reported every 15 seconds, and at once when it goes from reading to hearing', async () => {
  const report = startReadingReport('owl', 'home', 'de')
  report.loaded(20, 6, false)
  report.progress({ mode: 'read', page: 1 })
  for (let second = 1; second <= 20; second++) {
    later(1000)
    report.progress({ line: second, listenedSec: second })
  }
  report.progress({ mode: 'audio', listenedSec: 9000, pct: 130 })
  const sent = await reports()
  expect(sent.map(({ mode, maxLine }) => [mode, maxLine])).toEqual([
    ['cover', 0],
    ['read', 0],
    ['read', 15],
    ['audio', 20],
  ])
  expect(sent.at(-1)).toMatchObject({
    storyId: 'owl',
    source: 'home',
    deviceLang: 'de',
    totalLines: 20,
    maxPct: 100,
    listenedSec: 7200,
  })
  expect(new Set(sent.map(({ id }) => id)).size).toBe(1)
  report.close()
})

test('the end of a story settles its report', async () => {
  const report = startReadingReport('owl', 'home', 'de')
  report.loaded(20, 6, true)
  report.progress({ stuckGame: 'wipe' })
  report.fail('network')
  report.finish()
  report.fail('audio_load')
  report.progress({ stuckGame: 'count' })
  report.close()
  const sent = await reports()
  expect(sent).toHaveLength(3)
  expect(sent.at(-1)).toMatchObject({
    ended: true,
    failedKind: null,
    stuckGame: null,
    maxLine: 19,
    maxPage: 5,
    mode: 'play',
  })
})

test('a page that is put away reports what it has; a story that was only opened reports when it is closed', async () => {
  const report = startReadingReport('owl', 'home', 'de')
  isHidden = true
  document.dispatchEvent(new Event('visibilitychange'))
  expect(await reports()).toHaveLength(0)
  report.progress({ line: 3 })
  document.dispatchEvent(new Event('visibilitychange'))
  report.close()
  expect(await reports()).toHaveLength(2)
  startReadingReport('cat', 'home', 'de').close()
  expect((await reports()).at(-1)).toMatchObject({ storyId: 'cat', mode: 'cover' })
})

test('the wanted language is told once a day, and again when nobody answered', async () => {
  isServiceUp = false
  await reportLangDemand('fi', 'en', true)
  isServiceUp = true
  await reportLangDemand('fi', 'en', true)
  await reportLangDemand('fi', 'en', true)
  await reportLangDemand('fi', 'sv', false)
  expect(posted.map(({ body }) => body.servedLang)).toEqual(['en', 'sv'])
})

test('guests send nothing, and events need a session', async () => {
  logStoryEvent('link_copy', { storyId: 'owl' })
  setToken('family')
  logStoryEvent('link_copy', { storyId: 'owl' })
  expect(await reports()).toMatchObject([{ kind: 'link_copy', storyId: 'owl', client: 'web' }])
  history.replaceState(null, '', '?share=1')
  logStoryEvent('link_copy', { storyId: 'owl' })
  startReadingReport('owl', 'home', 'de').close()
  await reportLangDemand('fi', 'en', true)
  expect(await reports()).toHaveLength(1)
})
