import type { ComponentChildren } from 'preact'
import { useAuth } from '../core/session/profile'
import { translate } from '../core/text/catalogue'
import { answerFirst } from './answerFirst'
import { classes } from './classes'
import controls from './controls.module.css'
import { SettingsIcon } from './icons'
import styles from './TabHead.module.css'

type TabHeadProps = {
  title: string
  /** The shell shows the settings, and the rest of what belongs there, in its own bar. */
  inTopbar: boolean
  onSettings: () => void
  children?: ComponentChildren
}

/** The name of a tab, with what belongs to the family at its end. */
export const TabHead = ({ title, inTopbar, onSettings, children }: TabHeadProps) => (
  <header class={classes(styles.head, inTopbar && styles.below)}>
    <h1>{title}</h1>
    {!inTopbar && (
      <>
        {children}
        <SettingsButton onSettings={onSettings} />
      </>
    )}
  </header>
)

export function SettingsButton({ onSettings }: { onSettings: () => void }) {
  const hasMail = (useAuth().me?.mail ?? 0) > 0
  const title = translate('set.title')
  return (
    <button
      type="button"
      class={controls.round}
      aria-label={hasMail ? `${title}. ${translate('msg.unread')}` : title}
      onClick={answerFirst(onSettings)}
    >
      <SettingsIcon />
      {hasMail && <i class={styles.mail} />}
    </button>
  )
}
