/*
 * Renders a modal card where it stands in the tree, holding the focus in the card and the rest of
 * the page inert. It listens neither for Escape nor for clicks beside it, so the children must
 * bring a control that makes the owner remove it.
 */
import type { ComponentChildren, ComponentType } from 'preact'
import { useRef } from 'preact/hooks'
import type { IconProps } from './Drawing'
import { useFocusWithin } from './focus'
import { useInertBehind } from './inert'
import styles from './PromptCard.module.css'

type PromptCardProps = {
  title: string
  Icon: ComponentType<IconProps>
  children: ComponentChildren
}

/** A card over the page that only its own buttons close. */
export function PromptCard(props: PromptCardProps) {
  const { title, Icon, children } = props
  const layer = useRef<HTMLDivElement>(null)
  const card = useRef<HTMLDivElement>(null)
  useInertBehind(layer)
  useFocusWithin(card)
  return (
    <div class={styles.layer} ref={layer}>
      <div class={styles.card} ref={card} role="dialog" aria-modal="true" aria-label={title} tabIndex={-1}>
        <h2 class={styles.head}>
          <Icon lit />
          {title}
        </h2>
        {children}
      </div>
    </div>
  )
}
