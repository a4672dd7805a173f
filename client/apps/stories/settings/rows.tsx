import type { ComponentChildren, ComponentType } from 'preact'
import { chooseByKey, tabStopOf } from '../../../kit/choiceKeys'
import { classes } from '../../../kit/classes'
import type { IconProps } from '../../../kit/Drawing'
import { useFocusOnReturn } from '../../../kit/focus'
import { NextIcon } from '../../../kit/icons'
import { OutIcon } from '../../../kit/moreIcons'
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
    <button type="button" class={styles.row} {...useFocusOnReturn(row.label, onClick)}>
      <RowBody {...row} />
      <NextIcon class={styles.to} />
    </button>
  )
}

/** A line that leads out of the app. */
export function LinkRow({ href, onClick, ...row }: RowProps & { href: string; onClick?: () => void }) {
  return (
    <a class={styles.row} href={href} target="_blank" rel="noreferrer" onClick={onClick}>
      <RowBody {...row} />
      <OutIcon class={styles.to} />
    </a>
  )
}

const RowBody = ({ Icon, label, summary, news }: RowProps) => (
  <>
    <Icon />
    <span class={styles.words}>
      <span>
        {label}
        {news && <i role="img" aria-label={news} />}
      </span>
      <small>{summary}</small>
    </span>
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

type CardChoiceProps<Item> = {
  label: string
  value: string
  items: readonly Item[]
  class?: string
  onChange: (item: Item) => void
  draw: (item: Item, isChosen: boolean) => ComponentChildren
}

/** A choice whose options are too large for words alone. */
export const CardChoice = <Item extends string>(props: CardChoiceProps<Item>) => (
  <div
    class={classes(styles.choice, props.class)}
    role="radiogroup"
    aria-label={props.label}
    onKeyDown={chooseByKey}
  >
    {props.items.map((item) => {
      const isChosen = item === props.value
      return (
        // biome-ignore lint/a11y/useSemanticElements: a button shows its whole ground as one choice
        <button
          key={item}
          type="button"
          role="radio"
          aria-checked={isChosen}
          tabIndex={item === tabStopOf<string>(props.items, props.value) ? 0 : -1}
          onClick={() => props.onChange(item)}
        >
          {props.draw(item, isChosen)}
        </button>
      )
    })}
  </div>
)
