import type { ComponentChildren, ComponentType } from 'preact'
import type { IconProps } from '../../../kit/Drawing'
import { NextIcon, OutIcon } from '../../../kit/icons'
import styles from './rows.module.css'

export const Group = ({ children }: { children: ComponentChildren }) => (
  <div class={styles.group}>{children}</div>
)

type RowProps = {
  Icon: ComponentType<IconProps>
  label: string
  /** What is chosen behind the row. */
  summary?: string
  /** Names the dot that tells of something new. */
  news?: string
}

/** A line that opens something. */
export function Row({ onClick, ...row }: RowProps & { onClick: () => void }) {
  return (
    <button type="button" class={styles.row} onClick={onClick}>
      <RowBody {...row} />
      <NextIcon class={styles.to} />
    </button>
  )
}

/** A line that leads out of the app. */
export function LinkRow({ href, ...row }: RowProps & { href: string }) {
  return (
    <a class={styles.row} href={href} target="_blank" rel="noreferrer">
      <RowBody {...row} />
      <OutIcon class={styles.to} />
    </a>
  )
}

const RowBody = ({ Icon, label, summary, news }: RowProps) => (
  <>
    <Icon />
    <span>{label}</span>
    {news && <i role="img" aria-label={news} />}
    <small>{summary}</small>
  </>
)

/** A titled block of a settings sheet. */
export function Card(props: { title?: string; hint?: string; children: ComponentChildren }) {
  return (
    <section class={styles.card}>
      {props.title && <h3>{props.title}</h3>}
      {props.hint && <p>{props.hint}</p>}
      {props.children}
    </section>
  )
}
