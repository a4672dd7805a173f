import { quietly } from './jobs'
import { onSeen } from './presence'

/** A hold on the screen, so that it stays lit. Each holder has its own: one that lets go takes nothing from another. */
export function screenLock(): (on: boolean) => void {
  let isHeld = false
  let lock: Promise<WakeLockSentinel | undefined> | undefined

  function request() {
    const asked = quietly(() => navigator.wakeLock.request('screen'))
    // A refused lock is asked for again at the next occasion.
    void asked.then((held) => {
      if (!held && lock === asked) lock = undefined
    })
    return asked
  }

  function release() {
    const held = lock
    lock = undefined
    void quietly(async () => (await held)?.release())
  }

  if (typeof document !== 'undefined') {
    // The platform drops the lock whenever the page is hidden.
    onSeen(() => {
      if (isHeld) lock = request()
    })
  }
  return (on) => {
    isHeld = on
    if (on) lock ??= request()
    else release()
  }
}
