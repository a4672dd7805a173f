/** The foot of a text page: what the narration is doing, the pages, and the buttons that turn and speak. */

import { useLayoutEffect } from 'preact/hooks'
import { dirOf } from '../../../../../shared/i18n/languages'
import { clamp } from '../../../../core/platform/numbers'
import { intlLocale, translate } from '../../../../core/text/catalogue'
import { answerFirst } from '../../../../kit/answerFirst'
import { NextIcon, PauseIcon, PlayIcon } from '../../../../kit/icons'
import { lazyPart } from '../../../../kit/lazyPart'
import { HowIcon, PrevIcon } from '../../../../kit/moreIcons'
import { usePageFocus } from '../../../../kit/pageFocus'
import { Spinner } from '../../../../kit/Spinner'
import { SPEEDS } from '../engine/settings'
import styles from './Footer.module.css'
import { isPlayable, type Playable } from './listening'
import { PageScrubber, type PageScrubberProps } from './PageScrubber'
import type { Direction, Place } from './place'
import type { BookProps } from './props'
import { type Status, StatusLines } from './StatusLines'
import { type SlowNoticeProps, useSlowLine } from './slowLine'

/**
 * Loaded when it is first needed, since many pages never have a slow voice to explain.
 */
const SlowLine = lazyPart(() => import('./SlowNotice').then((module) => module.SlowLine))

/** How far the voice is through the page. */
type Read = Pick<BookProps, 'line' | 'part'>

type Played = Playable & Read & Pick<BookProps, 'isCovered'>

type FooterInputs = Played & Status & SlowNoticeProps & Pick<BookProps, 'speed' | 'onSpeed' | 'noMenu'>

type FooterProps = {
  inputs: FooterInputs
  place: Place
  isKid: boolean
  isTextOnly: boolean
  /**
   * The footer sets the two left out here itself, from the lock and from whether the voice is
   * running.
   */
  scrubber: Omit<PageScrubberProps, 'disabled' | 'showDot'>
  onListen: () => void
  onMenu?: () => void
}

/**
 * Made at the first fractional speed and kept for all later ones.
 */
let decimals: Intl.NumberFormat | undefined

export function formatSpeed(speed: number): string {
  // The first use of the locale service takes longer than the page; whole numbers look the same everywhere.
  if (Number.isInteger(speed)) return `${speed}×`
  // Example: 1 has already returned as 1×, while 1.5 comes here and is written with the decimal
  // sign of the locale.
  decimals ??= new Intl.NumberFormat(intlLocale)
  return `${decimals.format(speed)}×`
}

/**
 * Lays out five places in a row: speed, back, play, forward and menu. A button that isn't offered
 * leaves a gap, so play stays in the middle. The slow notice lies over the scrubber, which is
 * inert for that time.
 */
export function Footer({ inputs, place, isKid, isTextOnly, scrubber, onListen, onMenu }: FooterProps) {
  const { speed = 1, onSpeed, noMenu } = inputs
  const { isAlong } = place
  // A child loses the turn buttons only while the voice leads. When it doesn't, the child may turn
  // pages, though the scrubber and the play button stay disabled.
  const isLocked = isKid && isAlong
  // The way through the pages runs as their text does, whatever the interface speaks.
  const textDir = dirOf(inputs.s.lang)
  // The hook stands first in the condition on purpose: behind one of the other checks it would be
  // skipped on some renders.
  const isSlowSaid = useSlowLine(inputs) && !isKid && !noMenu
  return (
    <footer class={styles.footer}>
      <StatusLines inputs={inputs} isKid={isKid} isUnderText hasNoPictures={isTextOnly} />
      <div class={styles.way}>
        <div dir={textDir} inert={isSlowSaid}>
          <PageScrubber {...scrubber} disabled={isKid} showDot={!isAlong} />
        </div>
        {isSlowSaid && <SlowLine {...inputs} />}
      </div>
      <div class={styles.controls} dir={textDir}>
        {!isKid && onSpeed ? (
          <button
            type="button"
            class={styles.control}
            aria-label={translate('a11y.named', {
              name: translate('st.book.speed'),
              value: formatSpeed(speed),
            })}
            onClick={() => onSpeed(nextSpeed(speed))}
          >
            {formatSpeed(speed)}
          </button>
        ) : (
          <Gap />
        )}
        {isLocked ? <Gap /> : <TurnButton place={place} by={-1} />}
        <PlayButton inputs={inputs} place={place} isKid={isKid} onListen={onListen} />
        {isLocked ? <Gap /> : <TurnButton place={place} by={1} />}
        {!isKid && onMenu ? (
          <button
            type="button"
            class={styles.control}
            aria-label={translate('st.book.how')}
            onClick={answerFirst(onMenu)}
          >
            <HowIcon />
          </button>
        ) : (
          <Gap />
        )}
      </div>
    </footer>
  )
}

/** Holds the place of a button that a child doesn't get. */
const Gap = () => <span class={styles.control} />

/** The next speed on the list, round and round; one that isn't on it counts as the first. */
function nextSpeed(speed: number): number {
  // Widened to plain numbers, so that a stored speed that isn't on the list can be looked up too.
  const speeds: readonly number[] = SPEEDS
  // An unknown speed gives -1 and is lifted to 0, so the next press leads to the second speed on
  // the list.
  const index = Math.max(0, speeds.indexOf(speed))
  // The remainder brings the last speed back to the first. The fallback of 1 would only count for
  // an empty list.
  return speeds[(index + 1) % speeds.length] ?? 1
}

function TurnButton({ place, by }: { place: Place; by: Direction }) {
  return (
    <button
      type="button"
      class={styles.control}
      aria-label={translate(by > 0 ? 'st.book.next' : 'st.book.prev')}
      onClick={() => place.turn(by)}
    >
      {by > 0 ? <NextIcon /> : <PrevIcon />}
    </button>
  )
}

type PlayButtonProps = { inputs: Played; place: Place; isKid: boolean; onListen: () => void }

/**
 * Plays and pauses through the one onListen, and shows the state it would leave. The ring appears
 * only while the voice runs along and the book isn't covered.
 */
function PlayButton({ inputs, place, isKid, onListen }: PlayButtonProps) {
  const { isAlong } = place
  const button = usePageFocus<HTMLButtonElement>()
  // Runs when the page changes, before the browser paints. If the focus was left on something now
  // inert, it moves to this button. While the voice isn't running the ref is empty, so a page
  // turned by hand leaves the focus alone.
  useLayoutEffect(() => {
    // The voice turns the page under what has the focus there.
    if (document.activeElement?.closest('[inert]')) button.current?.focus()
  }, [place.page])
  return (
    <button
      ref={isAlong ? button : undefined}
      type="button"
      class={styles.play}
      aria-label={translate(isAlong ? 'st.player.pause' : 'st.player.play')}
      disabled={isKid || !isPlayable(inputs)}
      onClick={() => onListen()}
    >
      <ListenIcon inputs={inputs} isAlong={isAlong} />
      {isAlong && !inputs.isCovered && <PlayRing inputs={inputs} place={place} />}
    </button>
  )
}

export function ListenIcon({ inputs, isAlong }: { inputs: Playable; isAlong: boolean }) {
  const { status, ready } = inputs
  // Waiting comes before play and pause: a story still in the queue, or a finished one whose sound
  // isn't ready, shows the spinner whatever isAlong says.
  if (status === 'queued' || (status === 'ready' && !ready)) return <Spinner />
  return isAlong ? <PauseIcon /> : <PlayIcon />
}

const RING_RADIUS = 29.5
/**
 * The circumference, about 185.4 units of the view box. The dash is exactly this long, so its
 * offset alone decides how much of the circle shows.
 */
const RING_LENGTH = 2 * Math.PI * RING_RADIUS

/** How much of the page has been read. */
function PlayRing({ inputs, place }: { inputs: Read; place: Place }) {
  // Before the first line the index is -1, which gives a share below zero that the clamp lifts.
  const { line = -1, part = 0 } = inputs
  const { from, to } = place.pages[place.page] ?? { from: 0, to: 0 }
  const read = to === from ? part : (line - from + part) / (to - from)
  // At least a twentieth is drawn, so the ring can be seen from the start, and it never passes a
  // full circle when the voice is ahead of the page.
  const share = clamp(read, 0.05, 1)
  return (
    <svg class={styles.ring} viewBox="0 0 62 62" aria-hidden="true">
      <circle
        cx="31"
        cy="31"
        r={RING_RADIUS}
        stroke-dasharray={`${RING_LENGTH} ${RING_LENGTH}`}
        stroke-dashoffset={RING_LENGTH * (1 - share)}
      />
    </svg>
  )
}
