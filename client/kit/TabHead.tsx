import type { ComponentChildren } from 'preact'
import { useAuth } from '../core/session/profile'
import { translate } from '../core/text/catalogue'
import { answerFirst } from './answerFirst'
import controls from './controls.module.css'
import { SettingsIcon } from './icons'
import { usePageFocus } from './pageFocus'
import styles from './TabHead.module.css'

type TabHeadProps = {
  title: string
  /** The shell shows all this in its own bar; only who listens to the screen needs the name here. */
  inTopbar: boolean
  onSettings: () => void
  children?: ComponentChildren
}

/** The name of a tab, with what belongs to the family at its end. */
export function TabHead({ title, inTopbar, onSettings, children }: TabHeadProps) {
  const heading = usePageFocus<HTMLHeadingElement>()
  if (inTopbar) {
    return (
      <h1 ref={heading} class={controls.unseen} tabIndex={-1}>
        {title}
      </h1>
    )
  }
  return (
    <header class={styles.head}>
      <h1 ref={heading} style={{ '--letters': children ? title.length : 1 }} tabIndex={-1}>
        {title}
      </h1>
      {children}
      <SettingsButton onSettings={onSettings} />
    </header>
  )
}

export function SettingsButton({ onSettings }: { onSettings: () => void }) {
  const hasMail = (useAuth().me?.mail ?? 0) > 0
  const title = translate('set.title')
  return (
    <button
      type="button"
      class={controls.round}
      aria-label={
        hasMail ? translate('a11y.followed', { first: title, next: translate('msg.unread') }) : title
      }
      onClick={answerFirst(onSettings)}
    >
      <SettingsIcon />
      {hasMail && <i class={styles.mail} />}
    </button>
  )
}
