/**
 * New scripts, styles and pictures without a store update: asks which release to run, downloads it, and
 * switches to it at a moment when a reload disturbs nobody.
 */

import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { askPhone } from '../../../core/platform/native/ask'
import { Updater } from '../../../core/platform/native/updater'
import { isRecent } from '../../../core/platform/spans'
import { localWait } from '../../../core/request/localWait'
import { awaitIdentity } from '../../../core/session/token'
import { durableAvailable } from '../../../core/storage/nativeStore'
import { flushDurableState } from '../../../core/storage/phoneState'
import { isAnythingQueued } from '../../../core/sync/occasions'
import { isPageBusy } from './busy'
import { downloadRelease } from './download'
import {
  applying,
  BUILT_IN,
  checkedAt,
  downloading,
  endedTests,
  failedReleases,
  joinedTest,
  type PendingBundle,
  pending,
} from './memory'
import { askRelease, type Offer, type ReleaseAnswer, reportTest, STORAGE_VERSION, sendHit } from './service'

const FIRST_CHECK_MS = 5_000
const CHECK_TIMEOUT_MS = 5_000
const START_CHECK_TIMEOUT_MS = 1_500
const CHECK_AGAIN_AFTER_MS = 1_800_000
const CALM_AFTER_MS = 300_000
const TICK_MS = 30_000
const DRAIN_LIMIT_MS = 2_000

type Reason = 'resume' | 'downloaded' | 'tick'

let isSwitching = false
/** Set by a crash: what is there or comes is applied at once. */
let isHurried = false
let tick: ReturnType<typeof setInterval> | undefined

/** Switches to a waiting bundle, in which case the page is about to go; else watches for the next one. */
export async function startOta(now = Date.now()): Promise<boolean> {
  if (!isNative()) return false
  const running = await quietly(() => askPhone(runningBundle(), undefined))
  if (running) {
    settleLastSwitch(running)
    if (pending.get()?.bundle === running.id) pending.clear()
    if (await applyAtStart(running.name)) return true
  }
  void quietly(() => watchApp(now))
  setTimeout(check, FIRST_CHECK_MS)
  return false
}

/** Looks for a mended bundle after a crash, once a run. */
export async function checkOtaNow(): Promise<void> {
  if (!isNative() || isHurried) return
  isHurried = true
  await check()
  await applySoon()
}

/** Tells the updater that this bundle works, before it rolls it back, and tidies the others. */
export async function confirmRunningBundle(): Promise<void> {
  if (!isNative() || isSwitching) return
  try {
    const { bundle } = await Updater.notifyAppReady()
    if (isSwitching) return
    const name = nameOf(bundle)
    if (name !== BUILT_IN) {
      sendHit(name, 'apply')
      if (applying.get() === name) {
        applying.clear()
        if (joinedTest.get() === name) void reportTest(name, 'applied')
      }
    }
    await dropOtherBundles(bundle.id)
  } catch (error) {
    console.error('ota: notifyAppReady', error)
  }
}

/** The running bundle's id with the updater, and its release. */
export async function runningBundle(): Promise<{ id: string; name: string }> {
  const { bundle } = await Updater.current()
  return { id: nameOf(bundle) === BUILT_IN ? BUILT_IN : bundle.id, name: nameOf(bundle) }
}

const nameOf = (bundle: { id: string; version: string }) =>
  bundle.id === BUILT_IN || bundle.version === BUILT_IN ? BUILT_IN : bundle.version

/** A switch that did not last means that the release doesn't run here. */
function settleLastSwitch(running: { name: string }) {
  const release = applying.get()
  if (release && release !== running.name) giveUpRelease(release)
}

function giveUpRelease(release: string) {
  failedReleases.add(release)
  sendHit(release, 'fail')
  applying.clear()
  if (joinedTest.get() !== release) return
  joinedTest.clear()
  void reportTest(release, 'failed')
}

/** The bundle's screens don't load: it is left for good. Answers whether the page is being replaced. */
export async function leaveBrokenBundle(): Promise<boolean> {
  const running = await quietly(runningBundle)
  if (!running || running.id === BUILT_IN) return false
  giveUpRelease(running.name)
  await isEverythingKept()
  return (await quietly(() => Updater.reset().then(() => true))) ?? false
}

async function applyAtStart(running: string): Promise<boolean> {
  const waiting = pending.get()
  if (!waiting) return false
  if (waiting.bundle !== BUILT_IN) {
    const answer = await askRelease(running, needsStorageVersion(), START_CHECK_TIMEOUT_MS)
    if (answer) await dropSuperseded(answer)
  }
  const left = pending.get()
  return left ? applyBundle(left, { waits: false }) : false
}

async function watchApp(startedAt: number) {
  let leftAt = startedAt
  await AppPlugin.addListener('appStateChange', async ({ isActive }) => {
    if (!isActive) {
      leftAt = Date.now()
      return
    }
    if (await tryToApply('resume', Date.now() - leftAt)) return
    if (!isRecent(checkedAt.get() ?? 0, CHECK_AGAIN_AFTER_MS)) await check()
  })
}

/** Asks the service, and does what it says. */
export async function check(): Promise<void> {
  try {
    checkedAt.set(Date.now())
    const { name: running } = await runningBundle()
    const answer = await askRelease(running, needsStorageVersion(), CHECK_TIMEOUT_MS)
    if (!answer || (answer.offer && !isReadable(answer.offer))) return
    await dropSuperseded(answer)
    endTest(answer, running)
    if (answer.reset) await leaveRelease(running)
    else if (answer.offer) await takeOffer(answer.offer, running)
  } catch (error) {
    console.error('ota:', error)
  }
}

/** A diary in the phone's own store is lost to bundles from before that store. */
const needsStorageVersion = () => durableAvailable()
const isReadable = ({ storageVersion }: { storageVersion?: number }) =>
  !needsStorageVersion() || storageVersion === STORAGE_VERSION

async function dropSuperseded({ offer }: ReleaseAnswer) {
  const waiting = pending.get()
  if (!waiting || waiting.bundle === BUILT_IN || waiting.release === offer?.id) return
  pending.clear()
  await quietly(() => Updater.delete({ id: waiting.bundle }))
}

function endTest({ offer, reset }: ReleaseAnswer, running: string) {
  const test = joinedTest.get()
  if (!test || offer?.id === test || (running === test && !reset)) return
  void reportTest(test, 'left')
  endedTests.add(test)
  joinedTest.clear()
}

async function leaveRelease(running: string) {
  if (running === BUILT_IN || pending.get()?.bundle === BUILT_IN) return
  pending.set({ bundle: BUILT_IN, release: running, urgent: true })
  await applySoon()
}

async function takeOffer(offer: Offer, running: string) {
  if (offer.id === running || offer.id === pending.get()?.release || failedReleases.has(offer.id)) return
  const isTest = joinedTest.get() === offer.id
  const bundle = await downloadRelease(offer)
  if (!bundle) return
  // A test that was left while it loaded must not come after all.
  if (isTest && joinedTest.get() !== offer.id) return Updater.delete({ id: bundle })
  pending.set({
    bundle,
    release: offer.id,
    urgent: offer.urgent,
    ...(offer.storageVersion !== undefined && { storageVersion: offer.storageVersion }),
  })
  sendHit(offer.id, 'download')
  if (joinedTest.get() === offer.id) void reportTest(offer.id, 'downloaded')
  await applySoon()
}

/** Switches now, when that disturbs nobody; what is urgent is tried again until it goes. */
async function applySoon() {
  if (await tryToApply('downloaded')) return
  const waiting = pending.get()
  if (waiting && isUrgent(waiting)) tick ??= setInterval(() => void tryToApply('tick'), TICK_MS)
}

const isUrgent = ({ urgent }: PendingBundle) => urgent === true || isHurried

/** Switches when it disturbs nobody; answers whether the page is about to go. */
async function tryToApply(reason: Reason, awayMs = 0): Promise<boolean> {
  const isCalm = reason === 'resume' && awayMs >= CALM_AFTER_MS
  const isDue = () => {
    const waiting = pending.get()
    return !isSwitching && waiting !== undefined && (isCalm || isUrgent(waiting))
  }
  if (!isDue() || (await isPageBusy(isHurried))) return false
  await sendWrites()
  // Meanwhile somebody may have opened a story.
  const waiting = pending.get()
  if (!waiting || !isDue() || (await isPageBusy(isHurried))) return false
  if (!(await applyBundle(waiting, { waits: false }))) return false
  stopTick()
  return true
}

function stopTick() {
  clearInterval(tick)
  tick = undefined
}

/** Switches to a bundle; true means that the page is about to be loaded anew. */
export async function applyBundle(
  waiting: PendingBundle,
  { countsReset = true, waits = true } = {},
): Promise<boolean> {
  const isReturn = waiting.bundle === BUILT_IN
  if (isSwitching || (!isReturn && !isReadable(waiting))) return false
  isSwitching = true
  try {
    pending.clear()
    if (isReturn && countsReset) sendHit(waiting.release, 'reset')
    if (!isReturn) applying.set(waiting.release)
    if (waits) await sendWrites()
    if (!(await isEverythingKept())) {
      applying.clear()
      pending.set(waiting)
      isSwitching = false
      return false
    }
    await (isReturn ? Updater.reset() : Updater.set({ id: waiting.bundle }))
    return true
  } catch (error) {
    console.error('ota: не применился', error)
    isSwitching = false
    if (!isReturn) {
      failedReleases.add(waiting.release)
      applying.clear()
    }
    return false
  }
}

/** What the family wrote goes out first, if it can. */
async function sendWrites() {
  if (!isAnythingQueued()) return
  try {
    const { waitForDrain } = await import('../../../core/sync/writes')
    await waitForDrain(DRAIN_LIMIT_MS)
  } catch (error) {
    console.error('ota: очередь не слилась', error)
  }
}

/** The reload must not overtake what is still on its way into the phone's storage. */
async function isEverythingKept(): Promise<boolean> {
  const writes = awaitIdentity().then(flushDurableState)
  const isKept = writes.then(() => true)
  return (await quietly(() => localWait(isKept, false, 'обновление', { timedOut: false }))) ?? false
}

async function dropOtherBundles(runningId: string) {
  const { bundles } = await Updater.list()
  const wanted = new Set([runningId, BUILT_IN, pending.get()?.bundle])
  const download = downloading.get()?.release
  for (const { id, status, version } of bundles) {
    if (wanted.has(id) || status === 'downloading' || version === download) continue
    await quietly(() => Updater.delete({ id }))
  }
}
