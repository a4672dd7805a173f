import { createPortal } from 'preact'
import { useEffect, useRef } from 'preact/hooks'
import { type FeedbackMessage, REACTION_EMOJIS } from '../../../../shared/chat/records'
import { clamp } from '../../../core/platform/numbers'
import { isRtlDocument, translate } from '../../../core/text/catalogue'
import { useInertBehind } from '../../../kit/inert'
import { useLatest } from '../../../kit/latest'
import styles from './ReactionMenu.module.css'

/** Between the menu and the window's edge, or the bubble above it. */
const EDGE_PX = 8
/** What the menu takes of the window, with its distance from the edge. */
const WIDTH_PX = 298
const HEIGHT_PX = 64
/** A bubble that begins lower than this has the menu above it. */
const ROOM_ABOVE_PX = 120
const ABOVE_PX = 60

export type ReactionMenuProps = {
  message: FeedbackMessage
  /** Where the message's bubble is on the screen. */
  bubble: DOMRect
  /** Nothing takes the reaction back. */
  onPick: (emoji: string | null) => void
  onClose: () => void
}

/** What a family can answer with one emoji, beside the message. */
export const ReactionMenu = (props: ReactionMenuProps) => createPortal(<Menu {...props} />, document.body)

function Menu({ message, bubble, onPick, onClose }: ReactionMenuProps) {
  const layer = useRef<HTMLDivElement>(null)
  const menu = useRef<HTMLDivElement>(null)
  const close = useLatest(onClose)
  useInertBehind(layer)
  useEffect(() => {
    const items = () => [...(menu.current?.querySelectorAll('button') ?? [])]
    const focused = items().find((item) => item.ariaChecked === 'true') ?? items()[0]
    focused?.focus({ preventScroll: true })
    // Taken before the sheet under the menu can hear it.
    const typed = (event: KeyboardEvent) => {
      if (event.key === 'Escape') {
        event.stopImmediatePropagation()
        close.current()
      }
      const onward = isRtlDocument() ? 'ArrowLeft' : 'ArrowRight'
      const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
      if (!step) return
      event.preventDefault()
      const all = items()
      const at = all.findIndex((item) => item.matches(':focus'))
      all.at((at + (event.key === onward ? 1 : -1)) % all.length)?.focus()
    }
    const clicked = ({ target }: Event) => {
      if (target === layer.current) close.current()
    }
    addEventListener('keydown', typed, true)
    layer.current?.addEventListener('click', clicked)
    return () => removeEventListener('keydown', typed, true)
  }, [])

  return (
    <div ref={layer} class={styles.layer}>
      <div
        ref={menu}
        class={styles.menu}
        role="menu"
        aria-label={translate('chat.react')}
        style={placeOf(bubble)}
      >
        {REACTION_EMOJIS.map((emoji) => {
          const isChosen = emoji === message.reaction
          return (
            <button
              key={emoji}
              type="button"
              role="menuitemradio"
              aria-checked={isChosen}
              onClick={() => onPick(isChosen ? null : emoji)}
            >
              {emoji}
            </button>
          )
        })}
      </div>
    </div>
  )
}

function placeOf({ top, bottom, left }: DOMRect) {
  const beside = top > ROOM_ABOVE_PX ? top - ABOVE_PX : bottom + EDGE_PX
  return {
    top: `${clamp(beside, EDGE_PX, innerHeight - HEIGHT_PX)}px`,
    left: `${clamp(left, EDGE_PX, innerWidth - WIDTH_PX)}px`,
  }
}
