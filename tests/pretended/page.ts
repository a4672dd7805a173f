/** A page of the app without a browser: its code runs in Node.js, among all that a page finds around itself. */

import { setMaxListeners } from 'node:events'
import { compileFunction } from 'node:vm'
import type { Plugin } from '../phone/plugin'
import type { Chance } from '../queue/chance'
import type { Databases } from './databases'
import { createLife, type Life } from './life'
import { numbersBy } from './numbers'
import type { PageStorages } from './pageStorage'
import type { Time } from './time'

/**
 * Bounds each way of a shell call: there and back together take less than 8 ms, beside what the
 * plugin itself needs.
 */
const SLOWEST_CALL_MS = 4
const FRAME_MS = 16

/** What is around the pages of one device, and outlives them. */
export type Device = {
  platform: 'web' | 'ios' | 'android'
  /** The phone's shell around the page. */
  shell?: Record<string, Plugin>
  databases: Databases
  storages: PageStorages
  locks: Locks
  fetch: (request: Request) => Promise<Response>
  isOnline: () => boolean
}

/** By how much the page's clock is wrong may change while it is open. */
type World = { time: Time; chance: Chance; aheadMs: () => number }

export type Page = { window: Pick<EventTarget, 'dispatchEvent'>; close: () => void }

/** What the app's code finds under these names is the page's own. */
const GLOBALS = [
  ...[
    'window',
    'self',
    'globalThis',
    'document',
    'navigator',
    'location',
    'history',
    'performance',
    'crypto',
  ],
  ...[
    'localStorage',
    'sessionStorage',
    'indexedDB',
    'fetch',
    'Date',
    'Math',
    'Blob',
    'FileReader',
    'console',
  ],
  ...['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'requestAnimationFrame'],
  ...[
    'cancelAnimationFrame',
    'addEventListener',
    'removeEventListener',
    'dispatchEvent',
    'AbortSignal',
    'Intl',
  ],
]

export type Program = (globals: object) => void

/** The app's code, to be run in each page that is opened. */
export function programOf(code: string): Program {
  // The names become parameters, so inside the code they hide what Node.js has under them. It is
  // compiled once and run anew for each page, with variables of its own each time.
  const run = compileFunction(code, GLOBALS, { filename: 'family.js' })
  // Arguments go by position, so both sides must follow the order of GLOBALS; a name that the page
  // lacks arrives as undefined.
  return (globals) => run(...GLOBALS.map((name) => Reflect.get(globals, name)))
}

/**
 * The program has run its first pass when this returns, so the caller can use what it left on the
 * window. Closing only ends the life: the objects remain, but timers stay silent and answers never
 * arrive.
 */
export function openPage(program: Program, device: Device, world: World): Page {
  const life = createLife(world.time, world.chance)
  const window = windowOf(device, life, world)
  program(window)
  return { window, close: life.end }
}

function windowOf(device: Device, life: Life, { time, chance, aheadMs }: World) {
  const target = new EventTarget()
  const document = documentOf()
  // Node.js warns of a leak beyond ten listeners for one event; 0 lifts that limit.
  setMaxListeners(0, target, document)
  const events = {
    addEventListener: target.addEventListener.bind(target),
    removeEventListener: target.removeEventListener.bind(target),
    dispatchEvent: target.dispatchEvent.bind(target),
  }
  // `aheadMs` is asked at each reading, so the date can jump while the page is open; `steadily`
  // leaves it out and never jumps with it.
  const now = () => Math.floor(life.now()) + aheadMs()
  const openedAt = life.now()
  const steadily = () => life.now() - openedAt
  const window = {
    ...events,
    ...timersOf(life),
    document,
    navigator: {
      get onLine() {
        return device.isOnline()
      },
      ...{ languages: ['en-US'], language: 'en-US', userAgent: '' },
      locks: device.locks.on(life),
      storage: { persist: async () => true, persisted: async () => true },
    },
    location: new URL('http://family.test/'),
    history: { state: null, pushState() {}, replaceState() {}, go() {} },
    performance: { timeOrigin: now(), now: steadily },
    crypto: { subtle: crypto.subtle, ...numbersBy(chance) },
    localStorage: device.storages.on(life, (key) =>
      events.dispatchEvent(Object.assign(new Event('storage'), { key })),
    ),
    sessionStorage: { getItem: () => null, setItem() {}, removeItem() {} },
    indexedDB: device.databases.on(life),
    Date: clockOf(now),
    Math: Object.assign(Object.create(Math), { random: () => chance.below(2 ** 30) / 2 ** 30 }),
    ...filesOf(time),
    Intl: Object.assign(Object.create(Intl), { DateTimeFormat: formatOfTime }),
    console: { ...console, error() {}, warn() {}, info() {}, log() {} },
    AbortSignal: {
      timeout(ms: number) {
        const limit = new AbortController()
        // It counts in the evening's time, not in that of Node.js, and no longer fires once the
        // page is closed.
        life.after(ms, () => limit.abort(new DOMException('Too late', 'TimeoutError')))
        return limit.signal
      },
    },
    fetch: (input: string, init: RequestInit = {}) => fetchFor(device, life, input, init),
    ...shellOf(device, life),
  }
  // The window is extended, not copied, so all three names lead to the one object that the
  // program's globals are read from.
  return Object.assign(window, { window, self: window, globalThis: window })
}

function fetchFor(device: Device, life: Life, input: string, { signal, ...init }: RequestInit) {
  // The signal was taken out above, so giving up ends only the waiting: the request itself goes on
  // and may still reach the service.
  const request = new Request(new URL(input, 'http://family.test/'), { ...init, credentials: undefined })
  const answer = life.hear(device.fetch(request))
  if (!signal) return answer
  // An aborted signal rejects at once and wins, since `answer` needs at least one more turn. If
  // the answer fails after that, the race has already taken charge of its rejection.
  const givenUp = new Promise<never>((_, reject) => {
    const giveUp = () => reject(signal.reason)
    if (signal.aborted) giveUp()
    else signal.addEventListener('abort', giveUp, { once: true })
  })
  return Promise.race([answer, givenUp])
}

function timersOf(life: Life) {
  let ids = 0
  // Holds for each id how to call off its current appointment; a repeated timer puts a new one
  // under the same id at every ring.
  const timers = new Map<number, () => void>()
  function start(job: (...told: unknown[]) => void, ms: number, told: unknown[], isRepeated: boolean) {
    const id = ++ids
    const begin = () => {
      const ring = () => {
        // The next ring is arranged before the job runs, so that a job can clear its own interval.
        // The other way round, the timer would start again after being cleared.
        if (isRepeated) begin()
        else timers.delete(id)
        job(...told)
      }
      // A missing or negative delay counts as 0. A repeated one takes at least 1 ms: at 0 it would
      // fill the same moment for ever and time would never go on.
      timers.set(id, life.after(Math.max(Number(ms) || 0, isRepeated ? 1 : 0), ring))
    }
    begin()
    return id
  }
  const stop = (id: number) => {
    timers.get(id)?.()
    timers.delete(id)
  }
  return {
    setTimeout: (job: () => void, ms: number, ...told: unknown[]) => start(job, ms, told, false),
    setInterval: (job: () => void, ms: number, ...told: unknown[]) => start(job, ms, told, true),
    clearTimeout: stop,
    clearInterval: stop,
    requestAnimationFrame: (job: (at: number) => void) => start(() => job(0), FRAME_MS, [], false),
    cancelAnimationFrame: stop,
  }
}

/** The screens of an evening show nothing. */
function documentOf() {
  const element = () => ({
    ...{ classList: { add() {}, remove() {}, toggle() {} }, style: {}, dataset: {}, childNodes: [] },
    ...{ setAttribute() {}, removeAttribute() {}, append() {}, remove() {} },
  })
  return Object.assign(new EventTarget(), {
    ...{
      hidden: false,
      visibilityState: 'visible',
      body: element(),
      head: element(),
      documentElement: element(),
    },
    ...{ querySelector: () => null, querySelectorAll: () => [], createElement: element, cookie: '' },
  })
}

/** Node.js reads files beside all else: no time may pass meanwhile. */
function filesOf(time: Time) {
  class PageBlob extends Blob {
    /**
     * A real read ends whenever Node.js is done with it; holding the clock until then keeps the
     * order of an evening's moments the same.
     */
    override arrayBuffer = () => time.during(super.arrayBuffer())
    override text = () => time.during(super.text())
  }
  class FileReader {
    result: string | null = null
    onload: (() => void) | null = null
    async readAsDataURL(file: Blob) {
      const bytes = Buffer.from(await time.during(file.arrayBuffer()))
      // The result has to be in place before `onload`, which is told nothing and looks for it
      // here.
      this.result = `data:${file.type};base64,${bytes.toString('base64')}`
      this.onload?.()
    }
  }
  return { Blob: PageBlob, FileReader }
}

const formats = new Map<string, Intl.DateTimeFormat>()

/** Each costs as much as a request, and pages ask for the same ones thousands of times. */
function formatOfTime(...told: ConstructorParameters<typeof Intl.DateTimeFormat>) {
  // The time zone is part of the key, as a format without one of its own takes that of the process
  // when it is made. Called with `new`, the function still answers the kept format, because a
  // returned object replaces the new one.
  const key = JSON.stringify([process.env.TZ, ...told])
  const format = formats.get(key) ?? new Intl.DateTimeFormat(...told)
  formats.set(key, format)
  return format
}

/** The page's clock, which may be wrong. */
const clockOf = (now: () => number) =>
  class PageDate extends Date {
    constructor(...told: [] | [string | number | Date]) {
      // Only a call with no arguments reads the page's clock; an explicit undefined still gives an
      // invalid date, as with the real one.
      super(...((told.length === 0 ? [now()] : told) as [number]))
    }
    static override now = now
  }

function shellOf({ platform, shell }: Device, life: Life) {
  if (!shell) return {}
  const bridge = { postMessage() {} }
  const headers = Object.entries(shell).map(([name, part]) => ({
    name,
    methods: [
      ...Object.keys(part).map((method) => ({ name: method, rtype: 'promise' })),
      { name: 'addListener', rtype: 'callback' },
    ],
  }))
  const call = (plugin: string, method: string, options: Record<string, unknown> = {}) =>
    new Promise((resolve, reject) => {
      // If the page closes on the way there, the plugin never hears of the call; if it closes on
      // the way back, the work is done but the page never learns of it.
      life.soon(SLOWEST_CALL_MS, () => {
        // The async wrapper turns an error thrown at once into a rejection; an unknown plugin or
        // method answers undefined.
        const answer = (async () => shell[plugin]?.[method]?.(options))()
        life.soon(SLOWEST_CALL_MS, () => answer.then(resolve, reject))
        // The page's handlers come only after the way back, and until then Node.js would take a
        // failure for an unhandled rejection.
        answer.catch(() => {})
      })
    })
  return {
    Capacitor: { PluginHeaders: headers, nativePromise: call, nativeCallback: async () => 'listener' },
    ...(platform === 'android' ? { androidBridge: bridge } : { webkit: { messageHandlers: { bridge } } }),
  }
}

// ---- Locks that all pages of a device share ----

type Locks = ReturnType<typeof createLocks>

type Job<Result> = (lock: object | null) => Promise<Result> | Result

export function createLocks() {
  // For each name, those who asked, in order: the first holds the lock or is about to, the others
  // wait.
  const lines = new Map<string, (() => void)[]>()
  function leave(name: string) {
    const line = lines.get(name)
    line?.shift()
    line?.[0]?.()
  }
  return {
    on: (life: Life) => ({
      /** What is asked for beside the name stands between the two. */
      request: <Result>(
        name: string,
        ...told: [Job<Result>] | [{ ifAvailable?: boolean }, Job<Result>]
      ): Promise<Result> =>
        new Promise((resolve, reject) => {
          // Who is closed already would hold it for ever.
          if (!life.isOpen()) return
          const job = told.at(-1)
          // Thrown inside the promise's executor, so the caller gets a rejection.
          if (typeof job !== 'function') throw new TypeError('Nothing to do')
          const line = lines.get(name) ?? []
          lines.set(name, line)
          // Does not join the line: the job runs at once with null, and nothing has to be released
          // afterwards.
          if (line.length > 0 && Object(told[0]).ifAvailable) return resolve(job(null))
          let isOver = false
          const end = () => {
            // Both the job's end and the page's end lead here. A second pass would find no
            // `begin`, and `splice(-1, 1)` would throw out the last one waiting.
            if (isOver) return
            isOver = true
            forgetEnd()
            if (line[0] === begin) leave(name)
            else line.splice(line.indexOf(begin), 1)
          }
          // The job starts by the page's life, never within the request itself. With A1, A2 and B1
          // in line, closing page A makes A1 call A2, whose start is dropped; then A2's own end
          // calls B1.
          const begin = () =>
            void life.after(0, async () => {
              try {
                resolve(await job({ name }))
              } catch (error) {
                reject(error)
              } finally {
                end()
              }
            })
          const forgetEnd = life.onEnd(end)
          line.push(begin)
          if (line[0] === begin) begin()
        }),
    }),
  }
}
