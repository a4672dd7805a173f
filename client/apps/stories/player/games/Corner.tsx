import { useStore } from '../../../../core/platform/store'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { HoldButton } from '../../../../kit/HoldButton'
import type { Hold } from '../../../../kit/hold'
import { LockIcon } from '../../../../kit/moreIcons'
import { ShareButtons } from '../book/Header'
import type { ShareControls } from '../book/props'
import styles from './Corner.module.css'
import type { Flow } from './flow'

type CornerProps = {
  flow: Flow
  hasDots: boolean
  exit?: Hold
  lang: string
  /** On a shared page nobody is locked in. */
  share?: ShareControls
  onLangs: () => void
}

/** How far the story is, and the way out that only a parent finds. */
export const Corner = ({ flow, hasDots, exit, share, lang, onLangs }: CornerProps) => (
  <div class={classes(styles.corner, share && styles.shared)}>
    {hasDots && <Dots flow={flow} />}
    {share ? <ShareButtons {...share} lang={lang} onLangs={onLangs} /> : exit && <Exit exit={exit} />}
  </div>
)

const Exit = ({ exit }: { exit: Hold }) => (
  <>
    {exit.isHolding && <span class={styles.telling}>{translate('st.book.kidExit')}</span>}
    <HoldButton hold={exit} label={translate('st.book.kidExit')} class={classes(controls.glass, styles.exit)}>
      <LockIcon />
    </HoldButton>
  </>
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
