import { watchHiding } from '../platform/presence'
import { reportFault } from './faults'

const PROBE_LIMIT_MS = 20_000
const NO_ANSWER = -1

/** Looks at a media host that the app has just left, and reports what is wrong with it. */
export async function probeCdn(url: string, label: string, place: string): Promise<void> {
  const hiding = watchHiding()
  const status = await statusOf(url)
  hiding.stop()
  // A page in the background is slowed down by the system, not by the host.
  if (!hiding.wasHidden()) reportFault('net', { message: `CDN ${describe(status)}: ${label}`, place })
}

async function statusOf(url: string): Promise<number> {
  try {
    const signal = AbortSignal.timeout(PROBE_LIMIT_MS)
    const answer = await fetch(url, { cache: 'no-store', credentials: 'omit', signal })
    return answer.ok ? 0 : answer.status
  } catch {
    return NO_ANSWER
  }
}

function describe(status: number): string {
  if (status === NO_ANSWER) return 'не отвечает'
  return status ? `ошибка ${status}` : 'медленный'
}
