import { APP_FLAVOUR, clientId, systemLine } from '../platform/app'
import { quietly } from '../platform/jobs'
import { apiBase } from '../request/hosts'
import { describeError, isNetworkLike, withoutQueries } from './failures'

type FaultSource =
  'error' | 'rejection' | 'storage' | 'net' | 'render' | 'held' | 'dropped' | 'queue' | 'console'

export type Fault = { message: string; place: string }
type FaultHook = (source: FaultSource, fault: Fault) => void

const MESSAGE_MAX = 500
const FAULTS_A_RUN = 20

const sent = new Set<string>()
let hook: FaultHook | undefined
let flagsLine = () => ''

/** Sees every fault before it is sorted out. */
export function setFaultHook(next: FaultHook | undefined) {
  hook = next
}

/** Where reports learn which features are on. */
export function connectFlagsLine(line: () => string) {
  flagsLine = line
}

/** Tells the makers what went wrong: each fault once a run, and only so many. Never fails. */
export function reportFault(source: FaultSource, { message, place }: Fault): void {
  const fault = { message: withoutQueries(message), place: withoutQueries(place) }
  void quietly(() => hook?.(source, fault))
  const key = `${source}|${fault.message}|${fault.place}`
  if (sent.has(key) || sent.size >= FAULTS_A_RUN) return
  sent.add(key)
  void quietly(() =>
    // Without a content type there is no question to ask first, and the report outlives the page.
    fetch(`${apiBase()}/api/fault?client=${encodeURIComponent(clientId())}`, {
      method: 'POST',
      keepalive: true,
      body: new TextEncoder().encode(JSON.stringify(describeFault(source, fault))),
    }),
  )
}

function describeFault(source: FaultSource, { message, place }: Fault) {
  return {
    source,
    message: message.slice(0, MESSAGE_MAX),
    place,
    client: clientId(),
    screen: openScreen(),
    hidden: document.hidden,
    system: systemLine(),
    flags: flagsLine() || undefined,
    app: APP_FLAVOUR,
  }
}

/** The screen over the tabs, as reports name it. */
export function openScreen(): string {
  const overlay: unknown = history.state?.overlay
  return typeof overlay === 'string' ? overlay : 'home'
}

/** Reports an error, unless it only says that the network failed. */
export function reportError(source: FaultSource, error: unknown, place = ''): void {
  if (isNetworkLike(error)) return
  const described = describeError(error)
  reportFault(source, { message: described.message, place: described.place || place })
}

/** Reports what nobody caught. */
export function installFaultCapture(): void {
  window.addEventListener('error', ({ error, message, filename, lineno, colno }) => {
    // Extensions of the browser fail in our page too.
    if (filename && !/^(https?|capacitor):/.test(filename)) return
    reportError('error', error ?? message, filename && `${filename}:${lineno}:${colno}`)
  })
  window.addEventListener('unhandledrejection', ({ reason }) => reportError('rejection', reason))
}
