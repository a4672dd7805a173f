import { useLayoutEffect, useRef } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { BackIcon } from '../../../kit/icons'
import { usePageFocus } from '../../../kit/pageFocus'
import { RoundButton } from '../../../kit/RoundButton'
import styles from './BackHeader.module.css'

/** The head of a page that stands in a sheet in place of another: it begins at its top. */
export function BackHeader({ title, onBack }: { title: string; onBack: () => void }) {
  const header = useRef<HTMLElement>(null)
  const heading = usePageFocus<HTMLHeadingElement>()
  useLayoutEffect(() => {
    const scroller = header.current?.parentElement
    if (!scroller) return
    const before = scroller.scrollTop
    scroller.scrollTop = 0
    return () =>
      // The page that comes back isn't there yet.
      queueMicrotask(() => {
        scroller.scrollTop = before
      })
  }, [])
  return (
    <header ref={header} class={styles.header}>
      <RoundButton name={translate('st.tale.back')} onClick={onBack}>
        <BackIcon />
      </RoundButton>
      <h3 ref={heading} class={controls.title} dir="auto" tabIndex={-1}>
        {title}
      </h3>
    </header>
  )
}
