import { isNative } from '../../../../core/platform/app'
import { quietly } from '../../../../core/platform/jobs'
import { storyPlayer } from '../../../../core/platform/native/storyPlayer'
import { onSeen } from '../../../../core/platform/presence'

/** From one locked story to the next the screen stays as it is: some phones ask each time they pin it. */
const LET_GO_AFTER_MS = 500

/** Holds the app on the screen, so that a child can't leave it. */
export const pinScreen = lasting((on) => storyPlayer().pin({ on }))

/** Lays the screen on its side. */
export const setLandscape = lasting((on) => storyPlayer().turn({ landscape: on }))

/** A change of the phone that takes hold at once, and is given up only if nobody wishes for it again. */
function lasting(tell: (on: boolean) => Promise<unknown>) {
  let isOn = false
  let lettingGo: ReturnType<typeof setTimeout> | undefined
  const change = (on: boolean) => {
    if (on === isOn || !isNative()) return
    isOn = on
    void quietly(() => tell(on))
  }
  return (on: boolean) => {
    clearTimeout(lettingGo)
    if (on) change(true)
    else lettingGo = setTimeout(change, LET_GO_AFTER_MS, false)
  }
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
