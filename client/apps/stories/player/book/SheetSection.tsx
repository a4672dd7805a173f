import type { ComponentChildren } from 'preact'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import styles from './BookSheets.module.css'

type SheetSectionProps = { label: ComponentChildren; class?: string; children: ComponentChildren }

/** A part of a sheet, under its label. */
export function SheetSection({ label, class: look = '', children }: SheetSectionProps) {
  return (
    <section class={classes(styles.section, look)}>
      <h3 class={controls.label}>{label}</h3>
      {children}
    </section>
  )
}
