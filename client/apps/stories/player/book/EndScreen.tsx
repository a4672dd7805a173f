/** The end of a story: how it was, and what comes next. */

import type { ComponentChildren } from 'preact'
import { useState } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { AgainIcon, CloseIcon, ColorIcon } from '../../../../kit/icons'
import { ShareIcon } from '../../../../kit/moreIcons'
import { usePageFocus } from '../../../../kit/pageFocus'
import { WorldEndCard } from '../../browse/WorldEndCard'
import { isTextView, useViewMode } from '../../media/viewMode'
import { COUNTDOWN_SECONDS, useCountdown } from '../countdown'
import styles from './EndScreen.module.css'
import type { KidLock } from './kidLock'
import { NoiseLine } from './NoiseLine'
import type { Place } from './place'
import type { BookProps, Continuation, UpNext } from './props'
import { RateStory } from './RateStory'
import { StoryCover } from './StoryCover'
import { UpNextCard } from './UpNextCard'

type EndInputs = Continuation &
  Pick<
    BookProps,
    | 's'
    | 'preferHd'
    | 'dim'
    | 'ended'
    | 'isLateEnd'
    | 'noise'
    | 'onHush'
    | 'mark'
    | 'onMark'
    | 'onColor'
    | 'onShare'
    | 'onClose'
    | 'publicCta'
  >

type EndScreenProps = { inputs: EndInputs; place: Place; kid: KidLock }

/**
 * Works out first what may follow the story, then whether it may open by itself, and from these
 * two which phase is open. The rating and the next step are both rendered and only one is active.
 * Everything that calls off the automatic opening goes through place.stay, which the stop button,
 * a missed countdown and the bottom row share.
 */
export function EndScreen({ inputs, place, kid }: EndScreenProps) {
  const {
    s,
    preferHd,
    mark,
    onMark,
    enough = null,
    ended,
    isLateEnd,
    autoNext,
    onNext,
    onHush,
    onWorld,
    onWait,
    noise,
  } = inputs
  const isKid = kid.isOn
  const { isHolding } = kid.exit
  const isTextOnly = isTextView(useViewMode())
  // Read once, when the screen appears. A score given later arrives through onDone, and a missing
  // or zero score counts as not rated.
  const [isRated, setRated] = useState(Boolean(mark?.score))
  const heading = usePageFocus<HTMLHeadingElement>(isRated)

  const nextPart = nextPartOf(inputs)
  // The world's card gives way to a next part, and is kept from a locked book and from the
  // reader's own stories.
  const hasWorld = Boolean(s.world && onWorld && onWait && !nextPart && !isKid && !s.mine)
  // The order is next part, world, next story. With a world there is no card, and therefore no
  // countdown either. A null story becomes undefined, so one check covers both.
  const card = nextPart ?? (hasWorld ? undefined : (inputs.after ?? undefined))
  // Stays true after the countdown is stopped. The rating depends on it, so pressing stop doesn't
  // bring the rating up in place of the card.
  const isCountdownDue = Boolean(autoNext && ended && card)
  // A due countdown still doesn't run when the evening is over, when the end came late, or when
  // someone chose to stay.
  const mayGoOn = isCountdownDue && enough === null && !isLateEnd && !place.isStaying
  // Undefined means that no countdown is running. Starting it hushes the sound once, a held lock
  // suspends it, and a missed one ends in staying, just as the stop button does.
  const secondsLeft = useCountdown(mayGoOn, {
    onStart: () => onHush?.(),
    // A card may tell an automatic opening from a tap; one that doesn't is opened the same way for
    // both.
    onOver: () => (card?.onAutoOpen ?? card?.onOpen)?.(),
    onMissed: place.stay,
    isHeld: isHolding,
  })

  const hasRating = Boolean(onMark && !isKid)
  const hasNext = Boolean(onNext && !isKid)
  // Example: an unrated story with autoNext, ended and a card goes straight to the card, while the
  // same story without autoNext asks for a rating first.
  const isRating = hasRating && !isRated && !isCountdownDue
  const isEnough = enough !== null
  const subtitle = (
    <p class={styles.subtitle} lang={isEnough ? undefined : s.lang} dir="auto">
      {isEnough ? translate('st.more.doneSub', { n: enough }) : s.title}
    </p>
  )
  // Compared with undefined, not tested for truth, because 0 seconds left is still a countdown and
  // a bare 0 would be printed on the page.
  const stop = secondsLeft !== undefined && (
    <button type="button" class={isKid ? controls.calm : controls.quiet} onClick={place.stay}>
      {translate('st.auto.stop')}
    </button>
  )

  return (
    <main class={styles.end}>
      <div class={styles.behind} aria-hidden="true">
        {!isTextOnly && <StoryCover s={s} preferHd={preferHd} still />}
      </div>
      <div class={styles.cover}>
        {!isTextOnly && (
          <span class={classes(controls.cut, styles.picture)}>
            <StoryCover s={s} preferHd={preferHd} still={inputs.dim} />
          </span>
        )}
        <h1 ref={heading} tabIndex={-1}>
          {translate(isEnough ? 'st.more.done' : 'st.book.end')}
        </h1>
        {(!hasRating || isEnough) && subtitle}
      </div>
      {/* Said once, not with each second. */}
      <p class={controls.unseen} role="status">
        {secondsLeft !== undefined && translate('st.auto.in', { s: COUNTDOWN_SECONDS })}
      </p>
      <div class={styles.rest}>
        {inputs.publicCta}
        {(hasRating || card || hasWorld || hasNext) && (
          <div class={styles.stage}>
            {hasRating && onMark && (
              <EndPhase open={isRating}>
                {!isEnough && subtitle}
                <RateStory score={mark?.score} onMark={onMark} onDone={() => setRated(true)} />
              </EndPhase>
            )}
            <EndPhase open={!isRating}>
              {hasWorld && s.world && onWorld && onWait && (
                <WorldEndCard w={s.world} glass onOpen={onWorld} onWait={onWait} />
              )}
              {card && <UpNextCard a={card} countdownSec={secondsLeft} isHeld={isHolding} />}
              {(hasNext || (stop && !isKid)) && (
                <div class={styles.or}>
                  {!isKid && stop}
                  {hasNext && (
                    <button type="button" class={controls.quiet} onClick={() => onNext?.()}>
                      {translate('st.player.next')}
                    </button>
                  )}
                </div>
              )}
            </EndPhase>
          </div>
        )}
        {noise && onHush && !isKid && <NoiseLine until={noise} form="button" onHush={onHush} />}
        <BottomRow inputs={inputs} place={place} isKid={isKid} isTextOnly={isTextOnly}>
          {isKid && stop}
        </BottomRow>
      </div>
    </main>
  )
}

/** The part of the series after this one. */
function nextPartOf({ s, onPart, onAutoPart }: EndInputs): UpNext | undefined {
  // The part number counts from 1, so used as an index it already points at the following part. In
  // a series of two, part 1 gives parts[1], and part 2 gives undefined, which means no card.
  const next = s.series?.parts[s.series.part]
  if (!s.series || !next || !onPart) return undefined
  return {
    label: translate('st.series.onward'),
    title: `${translate('st.series.part', { n: s.series.part + 1 })} · ${next.title}`,
    cover: s.cover ?? s.id,
    art: s.art,
    meta: translate('st.min', { n: next.minutes }),
    onOpen: () => onPart(next.id),
    // Without a handler of its own, the automatic opening goes the way of a tap.
    onAutoOpen: () => (onAutoPart ?? onPart)(next.id),
  }
}

type BottomRowProps = Omit<EndScreenProps, 'kid'> & {
  isKid: boolean
  isTextOnly: boolean
  children: ComponentChildren
}

/**
 * The first button depends on the evening: closing takes the place of reading again only when
 * enough is set, the book is unlocked and there is a way to close. Otherwise reading again stays,
 * so the row is never empty.
 */
function BottomRow({ inputs, place, isKid, isTextOnly, children }: BottomRowProps) {
  // The default turns a missing value into null, so that the check below sees one kind of absence.
  const { enough = null, onClose, onColor, onShare } = inputs
  // Staying comes first, so the countdown can't open the next story underneath the colouring or
  // the share sheet.
  const leaveFor = (open: () => void) => () => {
    place.stay()
    open()
  }
  return (
    <footer class={styles.foot}>
      {enough !== null && !isKid && onClose ? (
        <button type="button" class={controls.calm} onClick={() => onClose()}>
          <CloseIcon />
          {translate('a11y.close')}
        </button>
      ) : (
        <button type="button" class={controls.calm} onClick={place.readAgain}>
          <AgainIcon />
          {translate('st.play.again')}
        </button>
      )}
      {children}
      {onColor && !isKid && !isTextOnly && (
        <button type="button" class={controls.calm} onClick={leaveFor(onColor)}>
          <ColorIcon />
          {translate('st.color.open')}
        </button>
      )}
      {onShare && !isKid && (
        <button type="button" class={classes(controls.calm, styles.share)} onClick={leaveFor(onShare)}>
          <ShareIcon />
          {translate('st.share.btn')}
        </button>
      )}
    </footer>
  )
}

/** One of the two phases; they stand in the same place, and one gives way to the other. */
function EndPhase({ open, children }: { open: boolean; children: ComponentChildren }) {
  // The closed phase stays in the document and keeps its state, such as a half-finished rating.
  // Since it is still there, inert takes it out of reach of touch and focus, and aria-hidden out
  // of what is read aloud.
  return (
    <div
      class={classes(styles.phase, open && styles.open)}
      inert={!open}
      aria-hidden={open ? undefined : true}
    >
      {children}
    </div>
  )
}
