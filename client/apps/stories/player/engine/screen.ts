import { isNative } from '../../../../core/platform/app'
import { quietly } from '../../../../core/platform/jobs'
import { storyPlayer } from '../../../../core/platform/native/storyPlayer'
import { onSeen } from '../../../../core/platform/presence'

/** From one locked story to the next the screen stays pinned: some phones ask each time they pin it. */
const UNPIN_AFTER_MS = 500

let isPinned = false
let unpinning: ReturnType<typeof setTimeout> | undefined

/** Holds the app on the screen, so that a child can't leave it. */
export function pinScreen(on: boolean) {
  clearTimeout(unpinning)
  if (on) pin(true)
  else unpinning = setTimeout(pin, UNPIN_AFTER_MS, false)
}

function pin(on: boolean) {
  if (on === isPinned || !isNative()) return
  isPinned = on
  void quietly(() => storyPlayer().pin({ on }))
}

export function setLandscape(on: boolean) {
  if (isNative()) void quietly(() => storyPlayer().turn({ landscape: on }))
}

let isLit = false
let lock: Promise<WakeLockSentinel | undefined> | undefined

/** Keeps the screen awake and lit for the night light; the level goes from 0 to 1. */
export function setStoryLight(on: boolean, level: number) {
  isLit = on
  if (on) lock ??= requestLock()
  else releaseLock()
  if (isNative()) void quietly(() => storyPlayer().light({ on, level }))
}

function requestLock() {
  const request = quietly(() => navigator.wakeLock.request('screen'))
  // A refused lock is asked for again at the next occasion.
  void request.then((held) => {
    if (!held && lock === request) lock = undefined
  })
  return request
}

function releaseLock() {
  const held = lock
  lock = undefined
  void quietly(async () => (await held)?.release())
}

if (typeof document !== 'undefined') {
  // The platform drops the lock whenever the page is hidden.
  onSeen(() => {
    if (isLit) lock = requestLock()
  })
}
