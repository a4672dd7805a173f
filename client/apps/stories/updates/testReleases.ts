/*
 * Works out how an offered test release stands on this device, and joins, applies or leaves it.
 * The joined id, the waiting bundle and the records of failed and ended releases live in the
 * memory module; the state is derived anew from them and from the running bundle at each call, and
 * isn't stored here.
 */
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { Updater } from '../../../core/platform/native/updater'
import { BUILT_IN, endedTests, failedReleases, joinedTest, otaChanges, pending } from './memory'
import { applyBundle, check, runningBundle } from './ota'
import { reportTest } from './service'

const LEAVE_TIMEOUT_MS = 2_000

/** How a release that a tester was offered is doing on this device. */
export type TestReleaseState = 'web' | 'on' | 'failed' | 'ended' | 'ready' | 'loading' | 'offer'

export const onOtaChange = otaChanges.on

export async function testReleaseState(id: string): Promise<TestReleaseState> {
  if (!isNative()) return 'web'
  const running = await quietly(runningBundle)
  // The order matters: a running release reads 'on' even if it is also listed as failed or ended.
  if (running?.name === id) return 'on'
  if (failedReleases.has(id)) return 'failed'
  if (endedTests.has(id)) return 'ended'
  if (pending.get()?.release === id) return 'ready'
  return joinedTest.get() === id ? 'loading' : 'offer'
}

export async function joinTestRelease(id: string): Promise<void> {
  // Must go first: an id still listed as ended would read 'ended' even with its bundle ready.
  endedTests.drop(id)
  joinedTest.set(id)
  await reportTest(id, 'accepted')
  await check()
}

export async function applyTestRelease(): Promise<boolean> {
  const waiting = pending.get()
  // A bundle waiting for some other release is not applied here.
  return waiting !== undefined && waiting.release === joinedTest.get() && applyBundle(waiting)
}

/** Back to the bundle that came with the app; true when the page is about to be loaded anew. */
export async function leaveTestRelease(): Promise<boolean> {
  const running = await quietly(runningBundle)
  // Read before the clearing below, which would lose the id.
  const left = joinedTest.get() ?? running?.name ?? BUILT_IN
  joinedTest.clear()
  if (left !== BUILT_IN) await reportTest(left, 'left', LEAVE_TIMEOUT_MS)
  const waiting = pending.get()
  // The built-in bundle can be what is waiting, and is no download to delete.
  if (waiting?.release === left && waiting.bundle !== BUILT_IN) {
    pending.clear()
    await quietly(() => Updater.delete({ id: waiting.bundle }))
  }
  if (!running || running.name === BUILT_IN) return false
  return applyBundle({ bundle: BUILT_IN, release: running.name, urgent: true }, { countsReset: false })
}
