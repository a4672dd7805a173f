/** While the service asks for it, tells the makers how one person's app is doing, as it happens. */

import { clientId, newUuid, systemLine } from '../platform/app'
import { diaryOffsetMinutes, formatDiary, shellOffsetMinutes, zoneName } from '../platform/clock'
import { quietly } from '../platform/jobs'
import { listOf, recordOf } from '../platform/outside'
import { readWidgetQueue } from '../platform/widget'
import { api } from '../request/api'
import { localSide } from '../request/localSide'
import { getMode } from '../session/modes'
import { oldestQueuedAt, readQueue, setOutboxLog } from '../sync/outbox'
import { intlLocale } from '../text/catalogue'
import { withoutQueries } from './failures'
import { openScreen, setFaultHook } from './faults'
import { queueReport } from './reportOutbox'
import { type LiveContext, syncSchema, widgetQueueSchema } from './reportSchema'
import { storageSnapshot } from './storageProbe'

const SNAPSHOT_EVERY_MS = 300_000
const SECOND_SNAPSHOT_MS = 20_000
const FAULTS_A_RUN = 100
const LOG_LINES_A_RUN = 300
const LONGEST_AGE_MS = 1_000_000_000_000

/**
 * Minus infinity makes the first wanted tick take a snapshot at once, whatever the clock says.
 */
let lastSnapshotAt = Number.NEGATIVE_INFINITY
let secondSnapshot: ReturnType<typeof setTimeout> | undefined
let faults = 0
let lines = 0

/** Called whenever the flags have come: begins, goes on or ends, as `isWanted` says. */
export async function liveTick(isWanted: () => boolean, now = Date.now()): Promise<void> {
  // The feed is set on every tick, before the time check, so it follows the flag even when no
  // snapshot is due.
  setFaultFeed(isWanted())
  if (!isWanted() || now - lastSnapshotAt < SNAPSHOT_EVERY_MS) return
  // Set before the snapshot is awaited, so that a tick arriving meanwhile does not take another
  // one.
  lastSnapshotAt = now
  clearTimeout(secondSnapshot)
  // A second look follows 20 seconds after each regular snapshot. It asks `isWanted` again,
  // because the flag may have gone off since, and it leaves `lastSnapshotAt` as it is.
  secondSnapshot = setTimeout(() => {
    if (isWanted() && !document.hidden) void quietly(takeSnapshot)
  }, SECOND_SNAPSHOT_MS)
  await takeSnapshot()
}

export function resetLive(): void {
  lastSnapshotAt = Number.NEGATIVE_INFINITY
  clearTimeout(secondSnapshot)
  faults = 0
  lines = 0
  setFaultFeed(false)
}

/**
 * The outbox drops an entry that fails `reportSchema` when it reads it back, so one field that the
 * schema refuses costs the whole report. Keep these cuts in step with the schema.
 */
function report(context: LiveContext) {
  queueReport({
    version: 1,
    id: newUuid(),
    kind: 'live',
    capturedAt: new Date().toISOString(),
    client: clientId().slice(0, 100),
    system: systemLine().slice(0, 160),
    screen: openScreen().slice(0, 60),
    hidden: document.hidden,
    mode: getMode(),
    context,
  })
}

// ---- The state of things ----

async function takeSnapshot(): Promise<void> {
  const now = new Date()
  const [samples, storage, widgetQueue, sync] = await Promise.all([
    recentSamples(),
    quietly(storageSnapshot),
    readWidgetQueue(),
    quietly(async () => localSide.syncStatus?.()),
  ])
  // Read after the awaits, in one stretch with `oldestQueuedAt`, so that the counts and the age
  // describe the same queue.
  const waiting = readQueue()
  // Codes are cut before the `Set` removes duplicates, so two that differ only after 60 characters
  // count as one.
  const codes = waiting.flatMap(({ refusedCode }) => (refusedCode ? [refusedCode.slice(0, 60)] : []))
  // `getTimezoneOffset` counts minutes behind UTC, and the subtraction turns the sign: at UTC+3 it
  // gives -180, and the report says 180.
  report({
    part: 'snapshot',
    clock: {
      timeZone: zoneName().slice(0, 80) || '?',
      native: shellOffsetMinutes(now.getTime()) ?? null,
      webview: 0 - now.getTimezoneOffset(),
      shown: diaryOffsetMinutes(now),
      deviceNow: now.toISOString(),
    },
    samples,
    queue: {
      pending: waiting.length,
      held: waiting.filter(({ held }) => held).length,
      retrying: waiting.filter(({ tries }) => tries).length,
      oldestAgeMs: waiting.length > 0 ? ageOf(oldestQueuedAt(), now.getTime()) : null,
      codes: [...new Set(codes)].slice(0, 10),
    },
    storage: storage ?? null,
    sync: syncSchema.safeParse(sync).data ?? null,
    // An unknown form of it must not cost the whole report.
    widgetQueue: widgetQueueSchema.safeParse(widgetQueue).data ?? null,
  })
}

/**
 * An entry queued while the snapshot was being gathered can be younger than `now`; it gets age 0
 * instead of a negative one. The upper bound holds for broken times: 0 against a clock of
 * 1,700,000,000,000 gives 1,000,000,000,000.
 */
const ageOf = (time: number, now: number) => Math.min(Math.max(0, Math.round(now - time)), LONGEST_AGE_MS)

/** The newest entries of the diary, with their times as the app shows them. */
async function recentSamples() {
  const lists = ['feedings', 'sleeps', 'diapers'] as const
  const samples = await Promise.all(
    lists.map(async (list) => {
      // Each list is fetched under its own `quietly`, so one that fails does not take the others
      // with it.
      const rows = await quietly(() => api(`/${list}?limit=5`))
      return listOf(rows)
        .slice(0, 5)
        .flatMap((row) => {
          const { id, at, startedAt } = recordOf(row)
          const time = new Date(String(at ?? startedAt))
          // A row without a readable time is left out; `toISOString` would throw on it.
          if (Number.isNaN(time.getTime())) return []
          const shown = formatDiary(time, intlLocale, SAMPLE_TIME).slice(0, 40)
          return [{ list, id: String(id).slice(0, 80), at: time.toISOString(), shown }]
        })
    }),
  )
  return samples.flat()
}

const SAMPLE_TIME = { day: 'numeric', month: 'short', hour: '2-digit', minute: '2-digit' } as const

// ---- Faults and lines of the log, as they come ----

type Writer = (...parts: unknown[]) => void
/**
 * Set exactly while `console.error` is replaced; it holds the function to put back.
 */
let usualWriter: Writer | undefined

function setFaultFeed(isOn: boolean) {
  if (!isOn) {
    setFaultHook(undefined)
    setOutboxLog(null)
    if (usualWriter) console.error = usualWriter
    usualWriter = undefined
    return
  }
  setFaultHook((source, { message, place }) => tell(source, message, place))
  setOutboxLog((line) => {
    // Lines of the queue have a budget of their own, apart from the faults. Turning the feed off
    // and on does not refill either; only `resetLive` does.
    if (lines++ < LOG_LINES_A_RUN) reportLine('queue', line, '')
  })
  // Ticks come again and again. Without this check the wrapper would be wrapped itself, each error
  // would be told twice, and turning the feed off would put a wrapper back.
  if (usualWriter) return
  const write: Writer = console.error
  usualWriter = write
  console.error = (...parts: unknown[]) => {
    // The usual writer goes first, so the console shows the line whatever becomes of the report.
    write(...parts)
    void quietly(() => tell('console', parts.map(inWords).join(' '), ''))
  }
}

function tell(source: string, message: string, place: string) {
  // Faults from the hook and lines from the console share this one count.
  if (faults++ < FAULTS_A_RUN) reportLine(source, message, place)
}

/**
 * Console and queue lines arrive here with their addresses whole, unlike those from `reportFault`,
 * so queries are removed here for all of them.
 */
const reportLine = (source: string, message: string, place: string) =>
  report({
    part: 'fault',
    source,
    message: withoutQueries(message).slice(0, 500),
    place: place.slice(0, 600),
  })

function inWords(part: unknown): string {
  // `JSON.stringify` would turn an ordinary error into `{}`, since its name and message are not
  // enumerable fields of its own.
  if (part instanceof Error) return `${part.name}: ${part.message}`
  if (typeof part === 'string') return part
  try {
    // `JSON.stringify` gives undefined for undefined and for functions, and throws on cycles and
    // on BigInt. `String` takes over in both cases.
    return JSON.stringify(part) ?? String(part)
  } catch {
    return String(part)
  }
}
