/*
 * Checks what the app reports about itself: faults, funnel steps, daily visits and the campaign it
 * was opened from. The browser is replaced by stubs, and the `fetch` stub notes each request that
 * gets through in `sent`, which the tests then compare. The modules are loaded once, after the
 * stubs, so what they keep in memory carries over from test to test. Storage, address, connection
 * and `sent` are reset before each one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'

/**
 * `location` is this very object, so a test changes the address by setting `page.search`.
 * `document` below only gets a copy of the fields.
 */
const page = { search: '', hidden: false }
const storage = new Map<string, string>()
const sent: { url: string; body?: unknown }[] = []
let isOnline = true

vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('location', page)
vi.stubGlobal('history', { state: { overlay: 'player' } })
vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 Chrome/130', webdriver: false })
vi.stubGlobal('document', Object.assign(new EventTarget(), page, { querySelector: () => null }))
vi.stubGlobal('localStorage', {
  getItem: (key: string) => storage.get(key) ?? null,
  setItem: (key: string, value: string) => void storage.set(key, value),
  removeItem: (key: string) => void storage.delete(key),
})
// Both storages share one map, so clearing it empties the two together.
vi.stubGlobal('sessionStorage', localStorage)
// Offline it throws before anything is noted, as a real `fetch` rejects with a TypeError. Only
// bodies sent as bytes are decoded; for others `body` stays undefined.
vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
  if (!isOnline) throw new TypeError('fetch failed')
  const body = init?.body instanceof Uint8Array ? JSON.parse(new TextDecoder().decode(init.body)) : undefined
  sent.push({ url: url.replace('http://service.test/api', ''), body })
  return new Response()
})

/**
 * Imported dynamically because static imports would run before the stubs are in place.
 */
const { reportError, reportFault, setFaultHook } = await import('./faults')
const { classifyFailure } = await import('./failureCodes')
const { funnelOnce } = await import('./funnel')
const { dailyVisit, firstActionEvent, welcomeEvent } = await import('./usage')
const { attributionRecord, campaignQuery } = await import('./campaign')
const { ApiError, NetError } = await import('../request/errors')
const { RecoveryError } = await import('../session/recovery')

/**
 * A timer fires after the promise callbacks already queued, which lets the sending started by a
 * call finish against the stub.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve))
/**
 * An address of another form stays whole, so a stray request shows up in the comparison.
 */
const steps = () => sent.map(({ url }) => url.replace(/^\/funnel\/(.*)\?c=web$/, '$1'))

beforeEach(() => {
  sent.length = 0
  storage.clear()
  page.search = ''
  isOnline = true
})

describe('faults', () => {
  it('are told once from each place, and not without end', async () => {
    reportFault('storage', { message: 'x'.repeat(600), place: 'a' })
    reportFault('storage', { message: 'x'.repeat(600), place: 'a' })
    reportFault('storage', { message: 'x'.repeat(600), place: 'b' })
    // A lost connection is no fault to tell: only the reports from `a` and `b` are expected.
    reportError('rejection', new NetError())
    await settle()
    expect(sent.map(({ body }) => body)).toEqual([
      expect.objectContaining({ message: 'x'.repeat(500), place: 'a', screen: 'player', app: 'stories' }),
      expect.objectContaining({ place: 'b' }),
    ])
    // Two reports went out above, so 18 of these 30 get through before the limit of 20.
    for (let number = 0; number < 30; number++) reportFault('error', { message: `${number}`, place: '' })
    await settle()
    expect(sent).toHaveLength(20)
  })

  it('tell no private link, wherever its address stands', () => {
    const told: unknown[] = []
    setFaultHook((_, fault) => told.push(fault))
    const link = 'https://fenwyn.test/?voice=secret'
    const error = new TypeError(`No answer from ${link}#now, nor from /api/stories?s=secret`)
    // The stack mixes the two ways engines write a frame, `at name (address)` and `name@address`.
    // Query and hash must go while line and column stay. In the message the comma after `#now`
    // goes too.
    error.stack = `TypeError\n    at ready (${link}:135:36)\nread@capacitor://localhost/a.js?s=secret:1:2`
    reportError('error', error)
    reportError('error', 'ready is not defined', `${link}:135:36`)
    // The hook lives in the module and would outlast this test.
    setFaultHook(undefined)
    expect(told).toEqual([
      {
        message: 'TypeError: No answer from https://fenwyn.test/ nor from /api/stories',
        place: 'https://fenwyn.test/:135:36 < capacitor://localhost/a.js:1:2',
      },
      { message: 'ready is not defined', place: 'https://fenwyn.test/:135:36' },
    ])
  })

  it('have one code each, whatever threw them', () => {
    const refused = new RecoveryError('outbox_owner', '')
    refused.status = 409
    // SQLite's result code 13 means a full disk, and is found in the message. `constructor` is a
    // name that plain objects inherit, so a careless table lookup would find something for it;
    // `unknown` is expected.
    const native = (code: string, message = '') => Object.assign(new Error(message), { code })
    expect(
      [
        new ApiError(423, ''),
        new NetError(),
        refused,
        native('DATABASE', 'No room (sqlite 13)'),
        native('KEYCHAIN_-25308'),
        native('constructor'),
        new DOMException('', 'QuotaExceededError'),
        'text',
      ].map((error) => Object.values(classifyFailure(error))),
    ).toEqual([
      ['http', 423],
      ['network', undefined],
      ['outbox_owner', 409],
      ['native_disk_full', undefined],
      ['native_keychain', undefined],
      ['unknown', undefined],
      ['quota', undefined],
      ['unknown', undefined],
    ])
  })
})

describe('steps', () => {
  it('that could not be sent are sent on the next occasion, and then never again', async () => {
    isOnline = false
    funnelOnce('st-app-first')
    await settle()
    isOnline = true
    // The first round sends what failed offline, the second must send nothing. Each waits for the
    // sending to end before the next call.
    for (const _ of [1, 2]) {
      funnelOnce('st-app-first')
      await settle()
    }
    expect(steps()).toEqual(['st-app-first'])
  })

  it('stay on the device in the preview frame', async () => {
    page.search = '?preview'
    funnelOnce('st-app-first')
    page.search = ''
    // Still silent without `?preview` in the address: the call made in the preview has used up the
    // step.
    funnelOnce('st-app-first')
    await settle()
    expect(steps()).toEqual([])
  })

  it('count a family that comes back after eight days', async () => {
    // Eight calendar days lie between the visits, though less than eight times 24 hours. That
    // reaches the marks 1 and 7 but not 14, and the third call falls on a day already counted.
    // Only `Date` is faked, as `settle` needs real timers.
    vi.useFakeTimers({ now: new Date(2026, 2, 25, 20), toFake: ['Date'] })
    dailyVisit()
    vi.setSystemTime(new Date(2026, 3, 2, 7))
    dailyVisit()
    dailyVisit()
    vi.useRealTimers()
    await settle()
    expect(steps()).toEqual(['st-daily', 'st-daily-first', 'st-daily', 'st-back-d1', 'st-back-d7'])
  })

  it('begin with the first story after the welcome', async () => {
    // Ignored, since the welcome isn't marked as done yet.
    firstActionEvent('open')
    welcomeEvent('done')
    firstActionEvent('open')
    await settle()
    expect(steps()).toEqual(['st-wel-done', 'st-first-open'])
  })
})

describe('the campaign of an address', () => {
  it('is remembered without what does not belong into it', () => {
    // `%0A` is a line break, which is dropped from the click id. The source is cut to 80
    // characters in the record, but to 160 in the query.
    page.search = `?gclid=a%0Ab&utm_source=${'s'.repeat(200)}&other=1`
    const record = { source: 's'.repeat(80), click: 'gclid:ab' }
    expect(attributionRecord()).toEqual(record)
    page.search = ''
    expect(attributionRecord()).toEqual(record)
    expect(campaignQuery()).toBe(`&utm_source=${'s'.repeat(160)}&gclid=ab`)
  })

  it('is nothing without one', () => {
    // Not JSON, so reading it must give nothing instead of throwing.
    storage.set('pemra.utm', 'broken')
    expect([attributionRecord(), campaignQuery()]).toEqual([undefined, ''])
  })
})
