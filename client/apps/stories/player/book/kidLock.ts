/** Hands the phone to a child: the only way out is a button that a parent holds down. */

import { useEffect, useRef, useState } from 'preact/hooks'
import { pinScreen } from '../../../../core/platform/screen'
import { funnelDaily } from '../../../../core/reports/funnel'
import { useNestedBack } from '../../../../kit/back'
import { type Hold, useHold } from '../../../../kit/hold'

export type KidLock = {
  isOn: boolean
  exit: Hold
  turnOn: () => void
}

export function useKidLock(initial: boolean, onKid: (isOn: boolean) => void): KidLock {
  const [isOn, setOn] = useState(initial)
  const exit = useLockedEntry(isOn, () => setOn(false))

  const wasOn = useRef(false)
  useEffect(() => {
    if (isOn !== wasOn.current) onKid(isOn)
    wasOn.current = isOn
    if (!isOn) return
    funnelDaily('st-book-kid')
    pinScreen(true)
    return () => pinScreen(false)
  }, [isOn])

  return { isOn, exit, turnOn: () => setOn(true) }
}

/** Every step back finds the story still locked, and a new entry in its place; only a whole hold leaves. */
export function useLockedEntry(isLocked: boolean, onLeave: () => void): Hold {
  const isExitAsked = useRef(false)
  const back = useNestedBack(isLocked, () => {
    if (!isExitAsked.current) return
    isExitAsked.current = false
    onLeave()
  })
  return useHold(() => {
    isExitAsked.current = true
    back()
  })
}
