import { OnwardIcon } from '../../../../kit/moreIcons'
import styles from './AppLinkPill.module.css'

type AppLinkPillProps = { href: string; label: string; onFollow?: () => void }

const stay = (event: Event) => event.preventDefault()

/** A link to a screen of the app. No browser knows its address, so that it is never followed itself. */
export const AppLinkPill = ({ href, label, onFollow }: AppLinkPillProps) => (
  <a
    class={styles.pill}
    href={href}
    draggable={false}
    onAuxClick={stay}
    onClick={(event) => {
      event.preventDefault()
      onFollow?.()
    }}
  >
    <bdi>{label}</bdi>
    <OnwardIcon />
  </a>
)
