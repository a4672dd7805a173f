import { useEffect, useState } from 'preact/hooks'
import { translate } from '../core/text/catalogue'

const LONG_MS = 4_000

/** Tells somebody who has waited for some seconds that the app is still trying. */
export function LongWait(props: { class?: string }) {
  const [isLong, setLong] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setLong, LONG_MS, true)
    return () => clearTimeout(timer)
  }, [])
  return (
    <p class={props.class} role="status">
      {isLong && translate('st.longWait')}
    </p>
  )
}
