/** Hands the phone to a child: the only way out is a button that a parent holds down. */

import { useEffect, useRef, useState } from 'preact/hooks'
import { funnelDaily } from '../../../../core/reports/funnel'
import { useNestedBack } from '../../../../kit/back'
import { pinScreen } from '../engine/screen'

export const EXIT_HOLD_MS = 1_500

export type KidLock = {
  isOn: boolean
  isHolding: boolean
  turnOn: () => void
  hold: () => void
  letGo: () => void
}

export function useKidLock(initial: boolean, onKid: (isOn: boolean) => void): KidLock {
  const [isOn, setOn] = useState(initial)
  const [isHolding, setHolding] = useState(false)
  const isExitAsked = useRef(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  // Any other step back finds the book still locked, and gets a new entry.
  const back = useNestedBack(isOn, () => {
    if (!isExitAsked.current) return
    isExitAsked.current = false
    setOn(false)
  })

  const wasOn = useRef(false)
  useEffect(() => {
    if (isOn !== wasOn.current) onKid(isOn)
    wasOn.current = isOn
    if (!isOn) return
    funnelDaily('st-book-kid')
    pinScreen(true)
    return () => pinScreen(false)
  }, [isOn])

  useEffect(() => () => clearTimeout(timer.current), [])

  const letGo = () => {
    clearTimeout(timer.current)
    setHolding(false)
  }
  const hold = () => {
    clearTimeout(timer.current)
    setHolding(true)
    timer.current = setTimeout(() => {
      setHolding(false)
      isExitAsked.current = true
      back()
    }, EXIT_HOLD_MS)
  }

  return { isOn, isHolding, turnOn: () => setOn(true), hold, letGo }
}
