import type { ComponentChildren } from 'preact'
import { translate } from '../../../core/text/catalogue'
import styles from './TopBar.module.css'
import type { Tab, TabId } from './tabs'

type TopBarProps = {
  tabs: Tab[]
  current: TabId
  onSelect: (tab: TabId) => void
  children: ComponentChildren
}

/** The header of wide screens: the app's name, the tabs, and what belongs to the family at its end. */
export function TopBar(props: TopBarProps) {
  const { tabs, current, onSelect, children } = props
  return (
    <header class={styles.bar}>
      <button type="button" class={styles.name} onClick={() => onSelect('stories')}>
        {translate('sat.stories')}
      </button>
      <nav class={styles.tabs} aria-label={translate('sat.stories')}>
        {tabs.map(({ id, label, Icon }) => (
          <button
            key={id}
            type="button"
            aria-current={id === current ? 'page' : undefined}
            onClick={() => onSelect(id)}
          >
            <Icon />
            {label}
          </button>
        ))}
      </nav>
      <div class={styles.family}>{children}</div>
    </header>
  )
}
