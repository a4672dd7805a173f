import type { ComponentChildren } from 'preact'
import { translate } from '../../../core/text/catalogue'
import styles from './TopBar.module.css'
import type { Tab, TabId } from './tabs'

type TopBarProps = {
  /** Of the open tab. */
  title: string
  tabs: Tab[]
  current: TabId
  onSelect: (tab: TabId) => void
  children: ComponentChildren
}

/** The header of wide screens: the open tab's name, the tabs, and what belongs to the family at its end. */
export function TopBar(props: TopBarProps) {
  const { title, tabs, current, onSelect, children } = props
  return (
    <header class={styles.bar}>
      {/* The tab itself says it to those who listen to the screen. */}
      <p class={styles.name} aria-hidden="true">
        {title}
      </p>
      <nav class={styles.tabs} aria-label={translate('sat.stories')}>
        {tabs.map(({ id, label, Icon }) => (
          <button
            key={id}
            type="button"
            aria-current={id === current ? 'page' : undefined}
            onClick={() => onSelect(id)}
          >
            <Icon />
            <span>{label}</span>
          </button>
        ))}
      </nav>
      <div class={styles.family}>{children}</div>
    </header>
  )
}
