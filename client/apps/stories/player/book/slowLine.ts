import { useEffect, useState } from 'preact/hooks'
import type { BookProps } from './props'

export type SlowNoticeProps = Pick<BookProps, 'slowBanner' | 'onSlowSwitch' | 'onSlowDismiss'>

const LINE_SHOWN_MS = 8_000

/** Whether the book has something to say about the network; it says so for a few seconds only. */
export function useSlowLine({ slowBanner }: SlowNoticeProps): boolean {
  const [isOver, setOver] = useState(false)
  useEffect(() => {
    setOver(false)
    if (!slowBanner) return
    const timer = setTimeout(setOver, LINE_SHOWN_MS, true)
    return () => clearTimeout(timer)
  }, [slowBanner])
  return Boolean(slowBanner) && !isOver
}
