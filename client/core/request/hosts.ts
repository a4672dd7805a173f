import { API_HOST_LIST } from '../../../shared/site/site'
import { pause, singleFlight } from '../platform/jobs'
import { safeGet, safeSet } from '../platform/storage'

const HOST_KEY = 'apiHost'
const RACE_LIMIT_MS = 4_000
const RACE_AFTER_HIDDEN_MS = 300_000
/** Pauses between the races that follow a change of the network. */
const RACE_RETRIES_MS = [2_000, 5_000]

/** Origins under which the service can be reached, the main one first. */
export const API_HOSTS: readonly string[] =
  API_HOST_LIST.length > 0 ? API_HOST_LIST : globalThis.location ? [location.origin] : []

let current = storedHost()

function storedHost(): number {
  const stored = Number(safeGet(HOST_KEY))
  return API_HOSTS[stored] ? stored : 0
}

/** The origin to which requests go now. */
export const apiBase = () => API_HOSTS[current] ?? ''

/** The address of a service path, for pictures, sound and files. */
export const apiUrl = (path: string) => `${apiBase()}/api${path}`

/** The host in an address, as reports name it. */
export const hostNameOf = (url: string) => url.replace(/^[a-z]+:\/\//i, '').replace(/\/.*$/, '')

let usedMediaHost: string | undefined

/** Notes where pictures and sound come from: a host, or `direct` for the service itself. */
export function setMediaHost(url: string): void {
  usedMediaHost = hostNameOf(url) || 'direct'
}

export const mediaHost = () => usedMediaHost

/** The host a URL lies on, as a place in the list; -1 for a stranger's. */
const hostOf = (url: string) => API_HOSTS.findIndex((host) => url === host || url.startsWith(`${host}/`))

const onHost = (url: string, from: number, to: number) =>
  `${API_HOSTS[to] ?? ''}${url.slice(API_HOSTS[from]?.length)}`

function useHost(index: number) {
  if (index === current) return
  current = index
  // A storage that refuses costs the next start a try, not this request.
  safeSet(HOST_KEY, String(index))
}

/** The same URL on the next host, which becomes the current one; nothing when there is none to go to. */
export function nextHostUrl(url: string): string | undefined {
  const from = hostOf(url)
  if (API_HOSTS.length < 2 || from !== current) return undefined
  useHost((current + 1) % API_HOSTS.length)
  return onHost(url, from, current)
}

/**
 * Where to send a request whose host can't be reached.
 * Of several that fail together, only the first one moves on; the others follow it.
 */
export const otherHostUrl = (url: string): string | undefined => nextHostUrl(url) ?? currentHostUrl(url)

function currentHostUrl(url: string): string | undefined {
  const from = hostOf(url)
  return from < 0 || from === current ? undefined : onHost(url, from, current)
}

/** Makes the host of this URL the current one. */
export function useHostOf(url: string): void {
  const host = hostOf(url)
  if (host >= 0) useHost(host)
}

let isRacing = false

/** Asks all hosts at once and stays with the first whole answer. False when none came in time. */
export const raceHostsOnce = singleFlight(async (limitMs: number = RACE_LIMIT_MS): Promise<boolean> => {
  if (API_HOSTS.length < 2) return true
  isRacing = true
  const race = new AbortController()
  const timer = setTimeout(() => race.abort(), limitMs)
  try {
    useHost(await Promise.any(API_HOSTS.map((host, index) => runRace(host, index, race.signal))))
    return true
  } catch {
    return false
  } finally {
    clearTimeout(timer)
    race.abort()
    isRacing = false
  }
})

async function runRace(host: string, index: number, signal: AbortSignal): Promise<number> {
  const answer = await fetch(`${host}/api/health?pad`, { cache: 'no-store', signal })
  if (!answer.ok) throw new Error(`${host} answered ${answer.status}`)
  // Some networks let the first bytes through and hold the rest back.
  await answer.arrayBuffer()
  return index
}

/** Races the hosts now, after a long absence and whenever the network changes. */
export function startHostWatch(): void {
  void raceHostsOnce()
  watchNetwork(raceAfterOnline)
  let hiddenAt = 0
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) hiddenAt = Date.now()
    else if (Date.now() - hiddenAt >= RACE_AFTER_HIDDEN_MS) void raceHostsOnce()
  })
}

let networkChange = 0

async function raceAfterOnline() {
  networkChange++
  const change = networkChange
  // A race begun on the old network says nothing about the new one.
  if (isRacing) await raceHostsOnce()
  for (const pauseMs of [0, ...RACE_RETRIES_MS]) {
    if (pauseMs) await pause(pauseMs)
    if (change !== networkChange || (await raceHostsOnce())) return
  }
}

/** Calls back when the connection returns or becomes one of another kind; answers how to stop that. */
export function watchNetwork(changed: () => void): () => void {
  window.addEventListener('online', changed)
  const connection = networkConnection()
  let kind = connection?.type
  const compareKind = () => {
    if (connection?.type === kind) return
    kind = connection?.type
    changed()
  }
  connection?.addEventListener('change', compareKind)
  return () => {
    window.removeEventListener('online', changed)
    connection?.removeEventListener('change', compareKind)
  }
}

/** Not every browser tells about its connection, and the page's types know nothing of it. */
type NetworkConnection = EventTarget & { type?: string }

function networkConnection(): NetworkConnection | undefined {
  const connection: unknown = Reflect.get(navigator, 'connection')
  return connection instanceof EventTarget ? connection : undefined
}
