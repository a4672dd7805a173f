import { installChannel, installStore, isAutomated, platform } from '../platform/app'
import { quietly } from '../platform/jobs'
import { localDayKey } from '../platform/localDay'
import { safeGet, safeHas, safeRemove, safeSet } from '../platform/storage'
import { postReport } from '../request/beacon'

/** Steps that went badly: nobody is asked for a review after one. */
const CRASH_EVENTS = ['crash', 'webview-crash', 'cry-undo', 'monitor-fail', 'st-voice-fail']
let hasCrashed = false

/** Whether this run has shown the family a failure. */
export const sawCrash = () => hasCrashed

/** Counts a step, every time. */
export function funnelEvent(event: string): void {
  if (CRASH_EVENTS.includes(event)) hasCrashed = true
  void sendFunnel(event)
}

/** Counts a step once ever. */
export function funnelOnce(event: string): void {
  const marker = markerOf(event)
  if (!safeHas(marker) && safeSet(marker, '1')) void sendMarked(event, '1')
}

/** Counts a step once a day. */
export function funnelDaily(event: string): void {
  const now = new Date()
  // Starts are compared across the world, and so counted by one clock.
  const day = event === 'launch' ? now.toISOString().slice(0, 10) : localDayKey(now)
  if (safeGet(markerOf(event)) === day) return
  safeSet(markerOf(event), day)
  void sendMarked(event, day)
}

const markerOf = (event: string) => `nuvika.funnel.${event}`

/** What could not be sent is tried on the next occasion. */
async function sendMarked(event: string, mark: string) {
  const isSent = await sendFunnel(event)
  if (!isSent && safeGet(markerOf(event)) === mark) safeRemove(markerOf(event))
}

/** Sends one step without a word about who took it. False when it could not be sent. */
export async function sendFunnel(event: string): Promise<boolean> {
  const isPreview = new URLSearchParams(location.search).has('preview')
  if (isPreview || isAutomated()) return true
  const channel = await funnelChannel()
  if (channel === 'testflight') return true
  return postReport(`/api/funnel/${encodeURIComponent(event)}?c=${encodeURIComponent(channel)}`)
}

let channel: Promise<string> | undefined

/** Where this install came from, as the counts are sorted. */
export function funnelChannel(): Promise<string> {
  channel ??= findChannel()
  return channel
}

async function findChannel(): Promise<string> {
  if (platform() === 'web') return 'web'
  if (platform() === 'ios') return (await quietly(installChannel)) === 'testFlight' ? 'testflight' : 'ios'
  const store = await installStore()
  return store === 'appGallery' ? 'appgallery' : (store ?? 'apk')
}
