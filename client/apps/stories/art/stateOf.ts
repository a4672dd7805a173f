import { useCallback, useState } from 'preact/hooks'
import { useLatest } from '../../../kit/latest'

/** State that belongs to a key: another key starts afresh, and late news of an old one is dropped. */
export function useStateOf<Value>(key: string, fresh: Value) {
  const [kept, keep] = useState({ key, value: fresh })
  const current = useLatest(key)
  const change = useCallback(
    (step: (last: Value) => Value) => {
      if (current.current !== key) return
      keep((last) => ({ key, value: step(last.key === key ? last.value : fresh) }))
    },
    [key],
  )
  return [kept.key === key ? kept.value : fresh, change] as const
}
