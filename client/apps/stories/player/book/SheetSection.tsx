import type { ComponentChildren } from 'preact'
import controls from '../../../../kit/controls.module.css'
import styles from './BookSheets.module.css'

/** A part of a sheet, under its label. */
export function SheetSection({ label, children }: { label: ComponentChildren; children: ComponentChildren }) {
  return (
    <section class={styles.section}>
      <h3 class={controls.label}>{label}</h3>
      {children}
    </section>
  )
}
