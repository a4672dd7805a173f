/**
 * Which sleeps make up a night, and when the baby usually goes to bed. The window of a night runs from
 * 20:00 to 08:00, diary time; the night itself is what the baby slept around it.
 */

import { diaryDate, toDiaryWall } from '../../core/platform/clock'
import { diaryDayKey, diaryDayStartMs, minuteOfDay } from '../../core/platform/days'
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../core/platform/spans'
import { median } from './estimates'
import { byText, instantOf, type Sleep } from './records'
import { cutTo, mergeSpans, type Span, totalMs } from './spans'

const DAY_MINUTES = 24 * 60
const NOON = 12 * 60
const NIGHT_FROM_HOUR = 20
const NIGHT_TO_HOUR = 8

/** How far a night can reach beyond its window, on each side. */
const MARGIN_MS = 4 * HOUR_MS
/** An evening sleep begins the night when it begins so shortly before the window, or the usual bedtime. */
const BEFORE_WINDOW_MS = 2 * HOUR_MS
const BEFORE_BEDTIME_MS = 1.5 * HOUR_MS
const LEAST_OF_WINDOW_MS = 30 * MINUTE_MS
/** A baby awake for so long has ended one stretch of sleep; but not before the morning. */
const APART_MS = HOUR_MS
const MORNING_MINUTE = 5 * 60

const USUAL_BED_DAYS = 8
const USUAL_BED_NIGHTS = 7
const USUAL_BED_MIN_NIGHTS = 3

type SleepKind = Sleep['kind']

/** A sleep whose times can be read, up to now. */
export type SleepSpan = Span & { row: Sleep; isOpen: boolean }

export type Night = {
  /** The morning's day. */
  date: string
  from: number
  to: number
  sleepMs: number
  spans: Span[]
  wakes: Span[]
  rows: Sleep[]
  open: boolean
  /** The most wakes that a parent noted on one of its sleeps. */
  noted: number | null
}

/** The window that a sleep belongs to when it begins at a moment. */
export function nightWindow(instant: number, kind?: SleepKind): Span {
  const wall = toDiaryWall(instant)
  const morningEnds = kind === 'night' ? NOON : NIGHT_TO_HOUR * 60
  const isMorning = wall.getUTCHours() * 60 + wall.getUTCMinutes() < morningEnds
  return windowOf(wall, isMorning ? -1 : 0)
}

function windowOf(wall: Date, daysLater: number): Span {
  const [year, month, day] = [wall.getUTCFullYear(), wall.getUTCMonth(), wall.getUTCDate() + daysLater]
  return {
    from: diaryDate(year, month, day, NIGHT_FROM_HOUR).getTime(),
    to: diaryDate(year, month, day + 1, NIGHT_TO_HOUR).getTime(),
  }
}

/** What of a sleep is night sleep. */
export function nightSpans(from: number, to: number, kind?: SleepKind): Span[] {
  if (!(to > from) || kind === 'day') return []
  if (kind === 'night') return [{ from, to }]
  const windows: Span[] = []
  const wall = toDiaryWall(from)
  for (let day = -1; ; day++) {
    const window = windowOf(wall, day)
    if (!(window.from < to)) return cutTo(windows, { from, to })
    windows.push(window)
  }
}

export const nightMs = (from: number, to: number, kind?: SleepKind): number =>
  totalMs(nightSpans(from, to, kind))

export const isNightSleep = (from: number, to: number, kind?: SleepKind): boolean =>
  kind ? kind === 'night' : nightMs(from, to) * 2 >= to - from

/** The minute of the day, counted from the midnight that is nearer: 20:30 is -210. */
export function bedMinute(instant: number): number {
  const minute = minuteOfDay(instant)
  return minute < NOON ? minute : minute - DAY_MINUTES
}

/** The moment of a bed minute around the midnight that ends the day. */
export function bedtimeAt(evening: number, bed: number): number {
  const wall = toDiaryWall(evening)
  return diaryDate(wall.getUTCFullYear(), wall.getUTCMonth(), wall.getUTCDate() + 1, 0, bed).getTime()
}

export const wakeCount = ({ wakes, noted }: Pick<Night, 'wakes' | 'noted'>): number =>
  Math.max(wakes.length, noted ?? 0)

/** The sleep up to now; none when it hasn't begun, or when nobody can read its times. */
export function sleepUntil(now: number, row: Sleep): SleepSpan | undefined {
  const from = instantOf(row.startedAt)
  const end = row.endedAt ? instantOf(row.endedAt) : Number.POSITIVE_INFINITY
  if (!(from < now && from < end)) return undefined
  return { row, from, to: Math.min(end, now), isOpen: end > now }
}

export const sleepsUntil = (now: number, sleeps: readonly Sleep[]): SleepSpan[] =>
  sleeps
    .flatMap((row) => sleepUntil(now, row) ?? [])
    .sort((a, b) => a.from - b.from || a.to - b.to || byText(a.row.id ?? '', b.row.id ?? ''))

/** What of a sleep can belong to the night of a window. */
type Piece = Span & { sleep: SleepSpan }

/**
 * The baby's nights, oldest first. The usual bedtime decides whether an evening nap was the start of the
 * night; it is worked out where it isn't given, and null when there is none.
 */
export function nightSessions(sleeps: readonly Sleep[], now = Date.now(), bed?: number | null): Night[] {
  let usualBed = bed
  const bedOf = (evening: number) => {
    if (usualBed === undefined) usualBed = usualBedMinute(sleeps, now)
    return usualBed === null ? null : bedtimeAt(evening, usualBed)
  }

  const byWindow = new Map<number, { window: Span; pieces: Piece[] }>()
  for (const sleep of sleepsUntil(now, sleeps)) {
    if (sleep.row.kind === 'day') continue
    const window = nightWindow(sleep.from, sleep.row.kind)
    const known = byWindow.get(window.from) ?? { window, pieces: [] }
    const around = { from: window.from - MARGIN_MS, to: window.to + MARGIN_MS }
    known.pieces.push(...cutTo([sleep], around).map((part) => ({ ...part, sleep })))
    byWindow.set(window.from, known)
  }

  const nights = [...byWindow.values()].flatMap(({ window, pieces }) => {
    const isMostlyNight = (piece: Piece) => totalMs(cutTo([piece], window)) * 2 >= piece.to - piece.from
    const ofNight = pieces.filter(
      (piece) =>
        piece.sleep.row.kind === 'night' ||
        isMostlyNight(piece) ||
        isEveningStart(piece.sleep, { window, pieces, now, bedOf }),
    )
    return ofNight.length > 0 ? [nightOf(window, ofNight, now)] : []
  })
  return nights.sort((a, b) => a.from - b.from)
}

type Evening = {
  window: Span
  pieces: Piece[]
  now: number
  bedOf: (evening: number) => number | null
}

/** Whether a sleep that began before the window was already the night, not one more nap. */
function isEveningStart({ from, to, isOpen }: SleepSpan, { window, pieces, now, bedOf }: Evening): boolean {
  if (from < window.from - MARGIN_MS || from >= window.from) return false
  const bedtime = bedOf(from)
  if (from < (bedtime === null ? window.from - BEFORE_WINDOW_MS : bedtime - BEFORE_BEDTIME_MS)) return false
  if (isOpen) return bedtime !== null
  if (to < window.from + LEAST_OF_WINDOW_MS) return false
  const sleptOn = ({ sleep }: Piece) => sleep.from >= to && sleep.from - to <= APART_MS
  return now - to < APART_MS || pieces.some(sleptOn)
}

function nightOf(window: Span, pieces: Piece[], now: number): Night {
  const clusters = clustersOf(pieces)
  const main = mainCluster(clusters, window, now)
  const ofNight = clusters.flat().filter((piece) => main.includes(piece) || piece.sleep.row.kind === 'night')
  const spans = mergeSpans(ofNight.map(({ from, to }) => ({ from, to })))
  const noted = ofNight.flatMap(({ sleep }) => sleep.row.nightWakes ?? [])
  return {
    date: diaryDayKey(window.to),
    from: spans[0]?.from ?? window.from,
    to: spans.at(-1)?.to ?? window.to,
    sleepMs: totalMs(spans),
    spans,
    wakes: spans.slice(1).map(({ from }, index) => ({ from: spans[index]?.to ?? from, to: from })),
    rows: ofNight.map(({ sleep }) => sleep.row),
    open: ofNight.some(({ sleep }) => sleep.isOpen),
    noted: noted.length > 0 ? Math.max(...noted) : null,
  }
}

/** Pieces with a long time awake between them stand apart, unless the next one began before the morning. */
function clustersOf(pieces: readonly Piece[]): Piece[][] {
  const clusters: Piece[][] = []
  let end = Number.NEGATIVE_INFINITY
  for (const piece of [...pieces].sort((a, b) => a.from - b.from)) {
    const last = clusters.at(-1)
    const isApart = piece.from - end >= APART_MS && minuteOfDay(piece.from) >= MORNING_MINUTE
    if (last && !isApart) last.push(piece)
    else clusters.push([piece])
    end = Math.max(end, piece.to)
  }
  return clusters
}

/** The sleep that goes on since the evening is the night; afterwards it is the longest. */
function mainCluster(clusters: Piece[][], window: Span, now: number): Piece[] {
  const midnight = diaryDayStartMs(window.to)
  const isRunning = (cluster: Piece[]) =>
    cluster.some(({ from }) => from < midnight) && cluster.some(({ sleep }) => sleep.isOpen)
  const running = now < window.to && clusters.find(isRunning)
  if (running) return running
  const sleepMs = (cluster: Piece[]) => totalMs(mergeSpans(cluster))
  return clusters.reduce((best, cluster) => (sleepMs(cluster) > sleepMs(best) ? cluster : best))
}

/** The bed minute in the middle of the last nights; none while there are too few. */
export function usualBedMinute(sleeps: readonly Sleep[], now = Date.now()): number | null {
  const isOver = ({ date, open }: Night) => !open && instantOf(`${date}T08:00`) <= now
  const minutes = nightSessions(sleeps, now, null)
    .filter((night) => isOver(night) && night.from >= now - USUAL_BED_DAYS * DAY_MS)
    .slice(-USUAL_BED_NIGHTS)
    .map(({ from }) => bedMinute(from))
  return minutes.length < USUAL_BED_MIN_NIGHTS ? null : Math.round(median(minutes))
}
