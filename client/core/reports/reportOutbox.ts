/** Diagnostic reports wait on the device until the service has them. */

import { listOf, parseJson, recordOf } from '../platform/outside'
import { WEEK_MS } from '../platform/spans'
import { safeGet, safeSet } from '../platform/storage'
import { apiBase } from '../request/hosts'
import { storedChatToken } from '../session/chatCredential'
import { isLocalMode } from '../session/modes'
import { getToken, LOCAL_TOKEN, ownerOfToken } from '../session/token'
import { type DiagnosticReport, reportSchema } from './reportSchema'

const OUTBOX = 'nuvika.diagnostics'
const REPORTS_MAX = 10
const KEPT_MS = WEEK_MS
const UPLOAD_LIMIT_MS = 10_000

/** `owner`: who was signed in when the report was made. */
type Waiting = { report: DiagnosticReport; owner?: string }

/** The last list, for a page storage that refuses to keep it. */
let memory: Waiting[] = []
let isMemoryNewer = false

/** Sends a report as soon as that is possible. Never fails. */
export function queueReport(report: DiagnosticReport): void {
  const owner = report.kind === 'startup-recovery' ? undefined : userOfToken(reportToken())
  write([...read(), { report, owner }])
  void uploadReports()
}

function write(waiting: Waiting[]) {
  memory = waiting.slice(-REPORTS_MAX)
  isMemoryNewer = !safeSet(OUTBOX, JSON.stringify(memory))
}

function read(): Waiting[] {
  const stored = isMemoryNewer ? memory : (parseJson(safeGet(OUTBOX) ?? '[]') ?? memory)
  const sound = listOf(stored).flatMap(soundEntry).slice(-REPORTS_MAX)
  if (!Array.isArray(stored) || sound.length < stored.length) write(sound)
  return sound
}

function soundEntry(entry: unknown): Waiting[] {
  const { report, owner } = recordOf(entry)
  const checked = reportSchema.safeParse(report)
  if (!checked.success || Date.now() - Date.parse(checked.data.capturedAt) > KEPT_MS) return []
  const isOwned = typeof owner === 'string' && checked.data.kind !== 'startup-recovery'
  return [{ report: checked.data, ...(isOwned && { owner }) }]
}

function reportToken(): string | null {
  const token = isLocalMode() ? storedChatToken() : getToken()
  return token === LOCAL_TOKEN ? null : token
}

/** A user's id is a UUID; a token that says anything else belongs to nobody we know. */
const userOfToken = (token: string | null): string | undefined =>
  /^account:([0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12})$/i.exec(ownerOfToken(token) ?? '')?.[1]

let isUploading = false

/** Ends the moment that nothing is left: `singleFlight` ends a little later, and a report that came between would stay. */
async function uploadReports() {
  if (isUploading) return
  isUploading = true
  try {
    for (let sent = 0; sent < REPORTS_MAX && navigator.onLine !== false; sent++) {
      const [next] = read()
      if (!next || !(await upload(next))) return
      write(read().filter(({ report }) => report.id !== next.report.id))
    }
  } finally {
    isUploading = false
  }
}

/** Answers whether the report is dealt with: taken, or refused for good. */
async function upload({ report, owner }: Waiting): Promise<boolean> {
  const token = reportToken()
  // A report of somebody else's time goes without a name.
  const isOwn = owner !== undefined && owner === userOfToken(token)
  try {
    const { ok, status } = await fetch(`${apiBase()}/api/diagnostics`, {
      method: 'POST',
      keepalive: true,
      credentials: 'omit',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ report, ...(isOwn && { token }) }),
      signal: AbortSignal.timeout(UPLOAD_LIMIT_MS),
    })
    return ok || status === 413 || status === 422 || (status === 400 && report.kind === 'sleep-validation')
  } catch {
    return false
  }
}
