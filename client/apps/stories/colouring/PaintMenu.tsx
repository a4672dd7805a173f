import type { ComponentType } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import type { IconProps } from '../../../kit/Drawing'
import { useFocusKept } from '../../../kit/focus'
import { MoreIcon } from '../../../kit/moreIcons'
import { Spinner } from '../../../kit/Spinner'
import styles from './PaintMenu.module.css'

export type MenuItem = {
  label: string
  Icon: ComponentType<IconProps>
  isBusy?: boolean
  /** Something is gone for good. */
  isDanger?: boolean
  onChoose: () => void
}

/** What else can be done with the page. */
export function PaintMenu({ items }: { items: MenuItem[] }) {
  const menu = useRef<HTMLDivElement>(null)
  const [isOpen, setOpen] = useState(false)
  const close = useNestedBack(isOpen, () => setOpen(false))
  useFocusKept(isOpen)
  useEffect(() => {
    if (!isOpen) return
    const pressed = ({ target }: Event) => {
      if (target instanceof Node && !menu.current?.contains(target)) close()
    }
    const typed = (event: KeyboardEvent) => {
      if (event.key === 'Escape') close()
    }
    addEventListener('pointerdown', pressed, true)
    addEventListener('keydown', typed)
    return () => {
      removeEventListener('pointerdown', pressed, true)
      removeEventListener('keydown', typed)
    }
  }, [isOpen])
  if (items.length === 0) return null

  return (
    <div ref={menu} class={styles.menu}>
      <button
        type="button"
        class={controls.round}
        aria-label={translate('st.color.menu')}
        aria-expanded={isOpen}
        onClick={() => (isOpen ? close() : setOpen(true))}
      >
        <MoreIcon />
      </button>
      {isOpen && (
        <ul class={styles.items}>
          {items.map(({ label, Icon, isBusy, isDanger, onChoose }) => (
            <li key={label}>
              <button
                type="button"
                class={classes(isDanger && styles.danger)}
                disabled={isBusy}
                onClick={() => {
                  close()
                  onChoose()
                }}
              >
                {isBusy ? <Spinner /> : <Icon />}
                {label}
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
