import type { ComponentChildren } from 'preact'
import controls from '../../../../kit/controls.module.css'
import styles from './BookSheets.module.css'

type SheetSectionInputs = { label: ComponentChildren; class?: string; children: ComponentChildren }

/** A part of a sheet, under its label. */
export function SheetSection({ label, class: look = '', children }: SheetSectionInputs) {
  return (
    <section class={`${styles.section} ${look}`}>
      <h3 class={controls.label}>{label}</h3>
      {children}
    </section>
  )
}
