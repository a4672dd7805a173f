/** How stories are read, told to the service so that the library gets better. */

import { lastingId, newUuid } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { clamp } from '../../../core/platform/numbers'
import { getToken } from '../../../core/session/token'
import { postBeacon, reportingChannel, telemetryOff } from './beacon'

/** The deepest way a story was used; it only ever gets deeper. */
const MODES = ['cover', 'read', 'audio', 'play'] as const
/**
 * Derived from `MODES`, whose order `deepen` compares by index; a new mode must stand there at its
 * proper depth.
 */
type ReadingMode = (typeof MODES)[number]
type ReadingFailure = 'story_load' | 'network' | 'audio_load' | 'audio_gen'

export type ReadingProgress = {
  mode?: ReadingMode
  kidLock?: boolean
  line?: number
  totalLines?: number
  page?: number
  totalPages?: number
  /** 0 to 100. */
  pct?: number
  listenedSec?: number
  stuckGame?: string | null
  gameHints?: number
}

/**
 * What the player holds for one opened story. After `close`, all of these do nothing.
 */
export type ReadingReport = {
  loaded: (lines: number, pages: number, isPlay: boolean) => void
  progress: (update: ReadingProgress) => void
  fail: (kind: ReadingFailure) => void
  finish: () => void
  close: () => void
}

/**
 * Counts that `raise` only lets grow, so an update that goes back to an earlier page lowers
 * nothing.
 */
type Count = 'maxLine' | 'totalLines' | 'maxPage' | 'totalPages' | 'maxPct' | 'listenedSec' | 'gameHints'

/** Every report carries all of it, so that a lost one costs nothing. */
type ReportState = Record<Count, number> & {
  id: string
  storyId: string
  installId: string
  deviceLang: string
  source: string
  mode: ReadingMode
  kidLock: boolean
  ended: boolean
  failedKind: ReadingFailure | null
  /** The game where the child is now. */
  stuckGame: string | null
}

const SEND_EVERY_MS = 15_000
const LONGEST_LISTENING_SEC = 7_200
/**
 * Handed out when telemetry is off, so callers need no check of their own.
 */
const SILENT: ReadingReport = {
  loaded() {},
  progress() {},
  fail() {},
  finish() {},
  close() {},
}

/** Opens the report of one opened story; close it when the story changes or the player closes. */
export function startReadingReport(storyId: string, source: string, deviceLang: string): ReadingReport {
  if (telemetryOff()) return SILENT

  // The `id` is made once per opening, so all reports of that opening share it.
  const report: ReportState = {
    id: newUuid(),
    storyId,
    installId: lastingId('stories.installId'),
    deviceLang,
    source,
    mode: 'cover',
    kidLock: false,
    maxLine: 0,
    totalLines: 0,
    maxPage: 0,
    totalPages: 0,
    maxPct: 0,
    listenedSec: 0,
    ended: false,
    failedKind: null,
    stuckGame: null,
    gameHints: 0,
  }
  let isDirty = false
  let isSentOnce = false
  let isClosed = false
  // Zero lies so far back that the first change is sent without a wait.
  let sentAt = 0

  const send = (isForced: boolean) => {
    if (!isForced && (!isDirty || Date.now() - sentAt < SEND_EVERY_MS)) return
    isDirty = false
    isSentOnce = true
    sentAt = Date.now()
    // A copy is sent because `post` waits before it posts, and the report may change meanwhile.
    void quietly(() => post('/api/stories/play', { ...report }))
  }

  const raise = (field: Count, value: number | undefined, most = Number.MAX_SAFE_INTEGER) => {
    // A missing value counts as 0 and so changes nothing; a `pct` of 130 becomes 100.
    const count = clamp(Math.round(value ?? 0), 0, most)
    if (!(count > report[field])) return
    report[field] = count
    isDirty = true
  }

  const deepen = (mode: ReadingMode | undefined): boolean => {
    if (!mode || MODES.indexOf(mode) <= MODES.indexOf(report.mode)) return false
    report.mode = mode
    isDirty = true
    return true
  }

  // Sends at once, since the 15 seconds may never pass on a page that is put away. A story that
  // was merely opened is left to `close`.
  const onHide = () => {
    if (isDirty || isSentOnce) send(true)
  }
  const onVisibility = () => {
    if (document.hidden) onHide()
  }
  document.addEventListener('visibilitychange', onVisibility)
  addEventListener('pagehide', onHide)

  return {
    loaded(lines, pages, isPlay) {
      if (isClosed) return
      raise('totalLines', lines)
      raise('totalPages', pages)
      if (isPlay) deepen('play')
      isDirty = true
      send(true)
    },
    progress(update) {
      if (isClosed) return
      // Remembered until the end, so that the forced send carries the whole update and not just
      // the new mode.
      const isDeeper = deepen(update.mode)
      if (update.kidLock && !report.kidLock) {
        report.kidLock = true
        isDirty = true
      }
      raise('totalLines', update.totalLines)
      raise('totalPages', update.totalPages)
      raise('maxLine', update.line)
      raise('maxPage', update.page)
      raise('maxPct', update.pct, 100)
      raise('listenedSec', update.listenedSec, LONGEST_LISTENING_SEC)
      raise('gameHints', update.gameHints)
      // `undefined` leaves the game as it is, while `null` says that the child has left it.
      if (update.stuckGame !== undefined && update.stuckGame !== report.stuckGame && !report.ended) {
        report.stuckGame = update.stuckGame
        isDirty = true
      }
      send(isDeeper)
    },
    fail(kind) {
      // A failure after the end is ignored, so a finished story keeps its `failedKind` of null.
      if (isClosed || report.ended) return
      report.failedKind = kind
      isDirty = true
      send(true)
    },
    finish() {
      if (isClosed || report.ended) return
      Object.assign(report, { ended: true, maxPct: 100, failedKind: null, stuckGame: null })
      // Lines and pages count from 0: 20 lines give 19. Before `loaded`, the -1 is clamped to 0.
      raise('maxLine', report.totalLines - 1)
      raise('maxPage', report.totalPages - 1)
      isDirty = true
      send(true)
    },
    close() {
      if (isClosed) return
      // A story that never sent anything gets its one report here, with mode `cover` if nothing
      // deeper happened.
      if (isDirty || !isSentOnce) send(true)
      isClosed = true
      document.removeEventListener('visibilitychange', onVisibility)
      removeEventListener('pagehide', onHide)
    },
  }
}

/** Tells of one thing that was done with a story, from a signed-in page only. */
export function logStoryEvent(kind: string, fields: Record<string, unknown> = {}): void {
  // Unlike reading reports, events also need a session token.
  if (telemetryOff() || !getToken()) return
  void quietly(() => post('/api/stories/events', { id: newUuid(), kind, ...fields }))
}

async function post(path: string, body: Record<string, unknown>) {
  const client = await reportingChannel()
  // Without a reporting channel nothing is posted.
  if (client !== undefined) await postBeacon(path, { ...body, client }, true)
}
