import type { ComponentChildren } from 'preact'
import { createPortal } from 'preact'
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import { useNestedBack } from '../../../../kit/back'
import { useEscape } from '../../../../kit/escape'
import { useFocusWithin } from '../../../../kit/focus'
import { CloseIcon } from '../../../../kit/icons'
import { useInertBehind } from '../../../../kit/inert'
import { WholeIcon } from '../../../../kit/moreIcons'
import { RoundButton } from '../../../../kit/RoundButton'
import styles from './ChatTable.module.css'

/** So much of a table may be out of view before it is worth a screen of its own. */
const HIDDEN_PX = 2
/** A shorter cell stays in one line. */
const SHORT_CELL = 12

type TableProps = {
  /** The first one is the header. */
  rows: string[][]
  renderCell: (text: string) => ComponentChildren
}

/** A table in a message, which runs aside when it is too wide; then it can be seen on the whole screen. */
export function ChatTable(props: TableProps) {
  const [isOpen, setOpen] = useState(false)
  const back = useNestedBack(isOpen, () => setOpen(false))
  const [isCut, setCut] = useState(false)
  return (
    <div class={styles.card}>
      {isCut && (
        <button
          type="button"
          class={styles.whole}
          aria-label={translate('ai.tableFull')}
          onClick={() => setOpen(true)}
        >
          <WholeIcon />
        </button>
      )}
      <Scroller onCut={setCut}>
        <Table {...props} />
      </Scroller>
      {isOpen && createPortal(<ChatTableDialog {...props} onClose={back} />, document.body)}
    </div>
  )
}

export function ChatTableDialog({ onClose, ...table }: TableProps & { onClose: () => void }) {
  const layer = useRef<HTMLDivElement>(null)
  const panel = useRef<HTMLDivElement>(null)
  useInertBehind(layer)
  useFocusWithin(panel)
  useEscape(onClose)
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape and the close button do the same.
    // biome-ignore lint/a11y/noStaticElementInteractions: as above
    <div
      ref={layer}
      class={styles.layer}
      onClick={({ target, currentTarget }) => target === currentTarget && onClose()}
    >
      <div
        ref={panel}
        class={styles.panel}
        role="dialog"
        aria-modal="true"
        aria-label={translate('ai.tableFull')}
        tabIndex={-1}
      >
        <RoundButton name={translate('a11y.close')} class={styles.close} onClick={onClose}>
          <CloseIcon />
        </RoundButton>
        <Scroller>
          <Table {...table} isWhole />
        </Scroller>
      </div>
    </div>
  )
}

/** Lets the arrow keys move what doesn't fit; `onCut` hears whether that is worth a larger view. */
function Scroller({ children, onCut }: { children: ComponentChildren; onCut?: (isCut: boolean) => void }) {
  const scroller = useRef<HTMLDivElement>(null)
  const [isScrolling, setScrolling] = useState(false)
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element) return
    const sizes = new ResizeObserver(() => {
      const hidden = element.scrollWidth - element.clientWidth
      setScrolling(hidden > 0 || element.scrollHeight > element.clientHeight)
      onCut?.(hidden > HIDDEN_PX)
    })
    sizes.observe(element)
    // It grows by itself when its letters have come.
    if (element.firstElementChild) sizes.observe(element.firstElementChild)
    return () => sizes.disconnect()
  }, [])
  return (
    <div ref={scroller} class={styles.scroller} tabIndex={isScrolling ? 0 : undefined}>
      {children}
    </div>
  )
}

function Table({ rows, renderCell, isWhole }: TableProps & { isWhole?: boolean }) {
  const [header = [], ...others] = rows
  const look = (text: string) => (isWhole && text.length > SHORT_CELL ? styles.long : undefined)
  return (
    <table class={styles.table}>
      <thead>
        <tr>
          {header.map((cell, column) => (
            <th key={column} scope="col" class={look(cell)}>
              {renderCell(cell)}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {others.map((cells, row) => (
          <tr key={row}>
            {cells.slice(0, header.length).map((cell, column) => (
              <td key={column} class={look(cell)}>
                {renderCell(cell)}
              </td>
            ))}
            {cells.length < header.length && <td colSpan={header.length - cells.length} />}
          </tr>
        ))}
      </tbody>
    </table>
  )
}
