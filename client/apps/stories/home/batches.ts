import { useEffect, useState } from 'preact/hooks'

const FIRST = 12
const BATCH = 36
const PAUSE_MS = 60

/** The start of a long list at once, and the rest soon after, so that nobody waits for what is out of sight. */
export function useBatches<Item>(items: readonly Item[], key = ''): readonly Item[] {
  const [shown, setShown] = useState({ key, count: FIRST })
  const count = shown.key === key ? shown.count : FIRST
  useEffect(() => {
    if (count >= items.length) return undefined
    const timer = setTimeout(() => setShown({ key, count: count + BATCH }), PAUSE_MS)
    return () => clearTimeout(timer)
  }, [key, count, items.length])
  return items.slice(0, count)
}
