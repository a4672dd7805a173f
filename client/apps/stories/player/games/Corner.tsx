import { useStore } from '../../../../core/platform/store'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { HoldButton } from '../../../../kit/HoldButton'
import type { Hold } from '../../../../kit/hold'
import { LockIcon } from '../../../../kit/moreIcons'
import styles from './Corner.module.css'
import type { Flow } from './flow'

type CornerProps = { flow: Flow; hasDots: boolean; exit: Hold }

/** How far the story is, and the way out that only a parent finds. */
export const Corner = ({ flow, hasDots, exit }: CornerProps) => (
  <div class={styles.corner}>
    {hasDots && <Dots flow={flow} />}
    {exit.isHolding && <span class={styles.telling}>{translate('st.book.kidExit')}</span>}
    <HoldButton hold={exit} label={translate('st.book.kidExit')} class={classes(controls.glass, styles.exit)}>
      <LockIcon />
    </HoldButton>
  </div>
)

/** A fork in the road has no dot: of its branches only one is played. */
function Dots({ flow }: { flow: Flow }) {
  const { played } = useStore(flow.state)
  const count = Math.max(1, flow.scenes.filter(({ kind }) => kind !== 'route').length)
  const last = Math.min(count - 1, played.length)
  return (
    <span class={styles.dots} aria-hidden="true">
      {Array.from({ length: count }, (_, index) => (
        <i key={index} class={index <= last ? styles.lit : ''} />
      ))}
    </span>
  )
}
