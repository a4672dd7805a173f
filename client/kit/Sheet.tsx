import type { ComponentChildren, RefObject } from 'preact'
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { translate } from '../core/text/catalogue'
import { depthNow, whenAtRest } from './back'
import { classes } from './classes'
import controls from './controls.module.css'
import { layOnTop } from './escape'
import { FitText } from './FitText'
import { useFocusWithin } from './focus'
import { CloseIcon } from './icons'
import { useInertBehind } from './inert'
import { KidPick } from './KidPick'
import { type KidSwitch, useKidSwitch } from './kids'
import { useLatest } from './latest'
import { usePageFocus } from './pageFocus'
import { RoundButton } from './RoundButton'
import styles from './Sheet.module.css'
import { leavePlace, takePlace } from './sheetPlace'
import { followSwipes } from './swipe'

export { isScrolledInside, isSwipeDismiss } from './swipe'

const SLIDE_DOWN_MS = 220
const SLIDE_ASIDE_MS = 160
const TITLE_MIN_PX = 9

export type SheetProps = {
  title: string
  /** Tells the pages apart that follow each other in the sheet. */
  page?: unknown
  /** Called when the closing animation is over. */
  onClose: () => void
  children?: ComponentChildren
  /** Only screen readers get the heading. */
  bare?: boolean
  wide?: boolean
  /** Lets the page behind be seen, out of focus. */
  blur?: boolean
  /** Holds what is not saved: a stray tap or swipe does not close it. */
  dirty?: boolean
  /** Controls before the close button. */
  action?: ComponentChildren
  /** What stands beside the heading. */
  lead?: ComponentChildren
  /** Shows one child's things: a swipe to the side changes to the next child. */
  kid?: boolean
  /** The body has a child picker of its own. */
  ownPills?: boolean
  /** As high as the window allows; with `phone` only where it rises from the edge. */
  tall?: boolean | 'phone'
  /** Lets the body stretch. */
  fill?: boolean
  /** Stays in view under the scrolling body. */
  footer?: ComponentChildren
}

/** A dialog that rises from the lower edge, or stands as a card in a wide window. */
export function Sheet(props: SheetProps) {
  const { title, children, footer, tall } = props
  const layer = useRef<HTMLDivElement>(null)
  const panel = useRef<HTMLDivElement>(null)
  const kids = useKidSwitch(props.kid)
  const latest = useLatest({ props, kids })

  useInertBehind(layer)
  useFocusWithin(panel)
  const [closing] = useState(() => closingOf(layer, panel, () => latest.current.props.onClose()))
  useLayoutEffect(closing.mount, [closing])
  useEffect(() => {
    if (!layer.current || !panel.current) return
    return followSwipes(layer.current, panel.current, {
      isHeld: () => Boolean(latest.current.props.dirty),
      close: () => closing.close('swipe'),
      kids: () => latest.current.kids,
    })
  }, [closing])
  useEffect(() => {
    if (!layer.current) return
    return closeOnScrim(layer.current, () => {
      if (!latest.current.props.dirty) closing.close()
    })
  }, [closing])

  return (
    <div
      ref={layer}
      class={classes(styles.layer, props.blur && styles.blur)}
      role="dialog"
      aria-modal="true"
      aria-label={title}
    >
      <div
        ref={panel}
        class={classes(
          styles.panel,
          props.wide && styles.wide,
          tall && styles.tall,
          tall === 'phone' && styles.tallOnPhone,
          Boolean(props.fill || footer) && styles.fill,
          Boolean(footer) && styles.footed,
        )}
        tabIndex={-1}
      >
        <Head {...props} panel={panel} kids={kids} close={() => closing.close()} />
        {footer ? <div class={styles.body}>{children}</div> : children}
        {footer && <div class={styles.footer}>{footer}</div>}
      </div>
    </div>
  )
}

type HeadProps = SheetProps & { panel: RefObject<HTMLElement | null>; kids?: KidSwitch; close: () => void }

function Head({ panel, kids, close, ...props }: HeadProps) {
  const head = useRef<HTMLElement>(null)
  const heading = usePageFocus<HTMLHeadingElement>(props.page, true)
  useLayoutEffect(() => {
    const sizes = new ResizeObserver(() => {
      panel.current?.style.setProperty('--head-h', `${head.current?.offsetHeight ?? 0}px`)
    })
    if (head.current) sizes.observe(head.current)
    return () => sizes.disconnect()
  }, [panel])
  return (
    <header ref={head} class={classes(styles.head, props.bare && styles.bare)}>
      <div class={styles.grab} aria-hidden="true">
        {kids ? kids.ids.map((id) => <i key={id} class={id === kids.current ? styles.here : ''} />) : <i />}
      </div>
      <div class={styles.row}>
        <h2 ref={heading} class={props.bare ? controls.unseen : styles.title} tabIndex={-1}>
          <FitText min={TITLE_MIN_PX}>{props.title}</FitText>
        </h2>
        {props.lead && <div class={styles.lead}>{props.lead}</div>}
        {kids && !props.ownPills && <KidPick />}
        {props.action}
        <RoundButton name={translate('a11y.close')} class={styles.close} onClick={close}>
          <CloseIcon />
        </RoundButton>
      </div>
    </header>
  )
}

/** The open sheets, the lowest first. */
const sheetStack: object[] = []

/** Closes a sheet once: the animation first, then the owner hears of it. */
function closingOf(
  layer: RefObject<HTMLElement | null>,
  panel: RefObject<HTMLElement | null>,
  onClosed: () => void,
) {
  const token = {}
  let timer: ReturnType<typeof setTimeout> | undefined
  let depth = 0
  let depthBefore: number | undefined

  function close(by?: 'swipe') {
    if (timer !== undefined) return
    // The sheet that this one was opened from takes its place again.
    if (depthBefore !== undefined && depthBefore < depth && by !== 'swipe') {
      timer = setTimeout(onClosed)
      return
    }
    const isStacked = sheetStack[0] !== token && by !== 'swipe'
    layer.current?.setAttribute('data-leaving', isStacked ? 'aside' : 'down')
    timer = setTimeout(onClosed, isStacked ? SLIDE_ASIDE_MS : SLIDE_DOWN_MS)
  }

  function typed(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.defaultPrevented) return
    if (sheetStack.at(-1) === token && !layer.current?.closest('[inert]')) close()
  }

  return {
    close,
    mount() {
      sheetStack.push(token)
      const leave = layOnTop(token)
      addEventListener('keydown', typed)
      if (panel.current) depthBefore = takePlace(panel.current)
      layer.current?.toggleAttribute('data-standing', depthBefore !== undefined)
      // Its owner gives it an entry of the history in this turn.
      queueMicrotask(() => whenAtRest(() => (depth = depthNow())))
      return () => {
        if (panel.current && !layer.current?.hasAttribute('data-leaving')) leavePlace(panel.current, depth)
        sheetStack.splice(sheetStack.indexOf(token), 1)
        leave()
        removeEventListener('keydown', typed)
        clearTimeout(timer)
      }
    },
  }
}

/** A press that began on the panel, such as selecting text, is no tap on the scrim. */
function closeOnScrim(layer: HTMLElement, close: () => void): () => void {
  let beganInside = false
  const pressed = ({ target }: PointerEvent) => {
    beganInside = target !== layer
  }
  const clicked = ({ target }: MouseEvent) => {
    if (target === layer && !beganInside) close()
    beganInside = false
  }
  layer.addEventListener('pointerdown', pressed)
  layer.addEventListener('click', clicked)
  return () => {
    layer.removeEventListener('pointerdown', pressed)
    layer.removeEventListener('click', clicked)
  }
}
