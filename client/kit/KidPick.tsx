import { useEffect, useId, useRef, useState } from 'preact/hooks'
import { useKids } from '../core/session/profile'
import { type TextKey, translate } from '../core/text/catalogue'
import { classes } from './classes'
import { useFocusKept } from './focus'
import { CheckIcon, DownIcon } from './icons'
import styles from './KidPick.module.css'

type KidPickProps = {
  /** A child's id, or the empty text for `none`; absent, the profile's current child. */
  value?: string
  /** Absent, the choice becomes the profile's current child. */
  onPick?: (id: string) => void
  /** The button's accessible name, given `{name}`. */
  label?: TextKey
  menuAt?: 'start' | 'end'
  /** An option before the children, for none of them. */
  none?: string
  class?: string
}

/** The name of the child that a screen is about, and a menu to change it. */
export function KidPick(props: KidPickProps) {
  const { kids, baby, select } = useKids()
  const { value = baby?.id, none, label = 'kids.whose', menuAt = 'end' } = props
  const [isOpen, setOpen] = useState(false)
  const picker = useRef<HTMLDivElement>(null)
  const menuId = useId()
  useFocusKept(isOpen)
  useEffect(() => (isOpen ? closeFromOutside(picker.current, () => setOpen(false)) : undefined), [isOpen])

  const children = kids.map(({ id, name }) => ({ id, name: name || translate('dash.babyFallback') }))
  const options = none === undefined ? children : [{ id: '', name: none }, ...children]
  const chosen = options.find(({ id }) => id === value)
  if (kids.length < 2 || !chosen) return null

  function pick(id: string) {
    setOpen(false)
    if (id !== value) (props.onPick ?? select)(id)
  }

  return (
    <div ref={picker} class={classes(styles.picker, props.class)}>
      <button
        type="button"
        class={styles.button}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        aria-controls={isOpen ? menuId : undefined}
        aria-label={translate(label, { name: chosen.name })}
        onClick={() => setOpen(!isOpen)}
      >
        <span>{chosen.name}</span>
        <DownIcon />
      </button>
      {isOpen && (
        <div id={menuId} role="menu" class={classes(styles.menu, menuAt === 'start' && styles.atStart)}>
          {options.map(({ id, name }) => (
            <button
              key={id}
              type="button"
              role="menuitemradio"
              aria-checked={id === value}
              onClick={() => pick(id)}
            >
              <span>{name}</span>
              {id === value && <CheckIcon />}
            </button>
          ))}
        </div>
      )}
    </div>
  )
}

/** Both are caught before anything else, so that the sheet under the menu stays. */
function closeFromOutside(picker: HTMLElement | null, close: () => void): () => void {
  const pressed = ({ target }: PointerEvent) => {
    if (!(target instanceof Node && picker?.contains(target))) close()
  }
  const typed = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return
    event.stopPropagation()
    event.preventDefault()
    close()
  }
  document.addEventListener('pointerdown', pressed, true)
  document.addEventListener('keydown', typed, true)
  return () => {
    document.removeEventListener('pointerdown', pressed, true)
    document.removeEventListener('keydown', typed, true)
  }
}
