/** Where a phone gets the files of the shelf from: the quickest of the media hosts, or the service itself. */

import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { probeCdn } from '../../../core/reports/probe'
import { ApiError } from '../../../core/request/errors'
import { apiUrl, hostNameOf, setMediaHost } from '../../../core/request/hosts'
import { fetchRetry } from '../../../core/request/transport'
import { translate } from '../../../core/text/catalogue'

const HEAD_LIMIT_MS = 5_000
const BODY_LIMIT_MS = 20_000
/** Stands for the service among the hosts. */
const SERVICE = ''

let hosts: readonly string[] = []
let chosen: string | undefined
let race: Promise<Blob> | undefined
/** They failed in a race that somebody else won, and are left alone until the service names other hosts. */
const reported = new Set<string>()

/** Takes the hosts that the service names; other ones than before have to race again. */
export function setSoundHosts(named: readonly string[]) {
  if (named.join() === hosts.join()) return
  hosts = named
  chosen = undefined
  reported.clear()
}

export async function fetchShelfFile(path: string): Promise<Blob> {
  if (!isNative()) return fetchFromService(path)
  let failed: string | undefined
  for (;;) {
    while (race) await quietly(() => race)
    if (hosts.length === 0 || chosen === SERVICE) return fetchFromService(path)
    if (failed !== undefined || chosen === undefined) return startRace(path, failed)
    try {
      return await fetchFromHost(chosen, path)
    } catch {
      failed = chosen
    }
  }
}

export async function fetchFromService(path: string, init: RequestInit = {}): Promise<Blob> {
  const answer = await fetchRetry(apiUrl(path), { credentials: 'omit', ...init })
  if (!answer.ok) throw noFile(answer.status)
  return answer.blob()
}

export const noFile = (status: number) => new ApiError(status, translate('snd.shelf.noNet'))

async function fetchFromHost(host: string, path: string, signal?: AbortSignal): Promise<Blob> {
  const request = new AbortController()
  const stop = () => request.abort()
  signal?.addEventListener('abort', stop)
  let timer = setTimeout(stop, HEAD_LIMIT_MS)
  try {
    const answer = await fetch(`${host}/api${path}`, { credentials: 'omit', signal: request.signal })
    clearTimeout(timer)
    // Some networks send a page of their own in place of the file.
    const isSound = answer.headers.get('Content-Type')?.startsWith('audio/')
    if (!answer.ok || !isSound) throw noFile(answer.status)
    timer = setTimeout(stop, BODY_LIMIT_MS)
    return await answer.blob()
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', stop)
  }
}

/** One at a time: whoever comes meanwhile waits for the winner. */
async function startRace(path: string, failed: string | undefined): Promise<Blob> {
  const started = raceHosts(path, failed)
  race = started
  try {
    return await started
  } finally {
    race = undefined
  }
}

async function raceHosts(path: string, excluded: string | undefined): Promise<Blob> {
  const runners = hosts
  const losers = new Set(excluded === undefined ? [] : [excluded])
  const end = new AbortController()
  const run = async (host: string) => {
    try {
      return { host, file: await fetchFromHost(host, path, end.signal) }
    } catch (error) {
      if (!end.signal.aborted) losers.add(host)
      throw error
    }
  }
  const candidates = runners.filter((host) => !reported.has(host) && !losers.has(host))
  const fromService = fetchFromService(path, { signal: end.signal })
  try {
    const service = fromService.then((file) => ({ host: SERVICE, file }))
    const winner = await Promise.any([...candidates.map(run), service])
    if (hosts === runners) choose(winner.host, losers, path)
    return winner.file
  } catch {
    // With all of them out, the service's own reason is the one to tell.
    return await fromService
  } finally {
    end.abort()
  }
}

function choose(winner: string, losers: ReadonlySet<string>, path: string) {
  chosen = winner
  setMediaHost(winner)
  for (const host of losers) {
    if (reported.has(host)) continue
    reported.add(host)
    void quietly(() => probeCdn(`${host}/api${path}`, 'белый шум', hostNameOf(host)))
  }
}
