import type { ComponentChildren } from 'preact'
import { classes } from '../../../kit/classes'
import styles from './header.module.css'
import { SettingsButton } from './KidChip'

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
