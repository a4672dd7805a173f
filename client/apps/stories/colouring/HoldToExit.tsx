import { useEffect, useRef, useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useHold } from '../../../kit/hold'
import { BackIcon } from '../../../kit/icons'
import styles from './HoldToExit.module.css'

const HOLD_MS = 1_200
const HINT_MS = 2_200

type HoldToExitProps = {
  /** Each new number shows how to leave. */
  hints: number
  onExit: () => void
}

/** The way out of a painting. A child's tap only shows how a parent leaves. */
export function HoldToExit({ hints, onExit }: HoldToExitProps) {
  const { isHolding, handlers } = useHold(onExit, HOLD_MS)
  const [isHinting, setHinting] = useState(false)
  const hinting = useRef<ReturnType<typeof setTimeout>>(undefined)

  const showHint = () => {
    setHinting(true)
    clearTimeout(hinting.current)
    hinting.current = setTimeout(() => setHinting(false), HINT_MS)
  }
  useEffect(() => {
    if (hints > 0) showHint()
  }, [hints])
  useEffect(() => () => clearTimeout(hinting.current), [])

  function letGo() {
    handlers.onPointerUp()
    if (isHolding) showHint()
  }

  return (
    <div class={styles.exit}>
      <button
        type="button"
        class={classes(controls.round, styles.button, isHolding && styles.held)}
        aria-label={translate('st.color.hold')}
        {...handlers}
        onPointerUp={letGo}
        onPointerLeave={letGo}
        onPointerCancel={letGo}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' && event.key !== ' ') return
          event.preventDefault()
          if (!event.repeat) onExit()
        }}
      >
        <svg class={styles.ring} viewBox="0 0 44 44" aria-hidden="true">
          <circle cx="22" cy="22" r="20" pathLength="1" />
        </svg>
        <BackIcon />
      </button>
      <p class={classes(styles.hint, isHinting && styles.shown)} role="status">
        {isHinting && translate('st.color.hold')}
      </p>
    </div>
  )
}
