/** The keys of a choice: Tab reaches it once, and the arrows, Home and End lead through its options. */

import type { TargetedKeyboardEvent } from 'preact'
import { isRtlDocument } from '../core/text/catalogue'

/** The option that Tab reaches: the chosen one, if any is. */
export const tabStopOf = <Option>(options: readonly Option[], chosen: Option) =>
  options.includes(chosen) ? chosen : options[0]

/** For the group around the options, which are its buttons: chooses the one that the key leads to. */
export const chooseByKey = (event: TargetedKeyboardEvent<HTMLElement>) => moveByKey(event)?.click()

/** Only goes there, where a choice has consequences. */
export function moveByKey(event: TargetedKeyboardEvent<HTMLElement>): HTMLElement | undefined {
  const { key, currentTarget: group } = event
  const options = [...group.querySelectorAll('button')]
  const current = options.findIndex((option) => option.matches(':focus'))
  const option =
    options[placeFor(key, Math.max(0, current), options.length, group.role === 'radiogroup') ?? -1]
  if (!option) return undefined
  event.preventDefault()
  option.focus()
  return option
}

function placeFor(key: string, current: number, count: number, isRadio: boolean): number | undefined {
  const [next, previous] = isRtlDocument() ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft']
  if (key === next || (isRadio && key === 'ArrowDown')) return (current + 1) % count
  if (key === previous || (isRadio && key === 'ArrowUp')) return (current - 1 + count) % count
  if (key === 'Home') return 0
  if (key === 'End') return count - 1
}
