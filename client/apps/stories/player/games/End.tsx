/*
 * Draws the last page of a story: its heading, up to two other stories to open, and a button to
 * play again. When there is no other story, a large picture of this one takes their place and also
 * starts it again. All data comes from `play`, and each way on is a callback, so the page itself
 * changes nothing but the focus and the state of the held button.
 */
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { HoldButton } from '../../../../kit/HoldButton'
import { useHold } from '../../../../kit/hold'
import { AdultIcon, AgainIcon, PlayIcon } from '../../../../kit/icons'
import { usePageFocus } from '../../../../kit/pageFocus'
import { Cover } from '../../art/Cover'
import styles from './End.module.css'
import { Backdrop, StoryPicture } from './Intro'
import type { PlayProps } from './props'

const MOST_OTHERS = 2

type EndProps = {
  play: PlayProps
  /**
   * Without it the button for adults is not drawn at all.
   */
  hasPlayed: boolean
  onAgain: () => void
  /** A parent wants to know what the child practised. */
  onAdults: () => void
}

/** All done: what else there is to play, or the same once more. */
export function End({ play, hasPlayed, onAgain, onAdults }: EndProps) {
  // The heading is given `tabIndex={-1}` so that script can focus it, while the Tab key passes it
  // by.
  const heading = usePageFocus<HTMLHeadingElement>()
  // `onAdults` is reached through a hold and not a plain tap; while it lasts, `isHolding` swaps
  // the button's text.
  const adults = useHold(onAdults)
  const { s, more, preferHd, onOpen } = play
  // This story is taken out before the cut. With [this, a, b, c] the result is a and b; cutting
  // first would leave only a. The order of `more` decides which ones are shown.
  const others = more.filter(({ id }) => id !== s.id).slice(0, MOST_OTHERS)
  return (
    <>
      <main class={styles.end}>
        <Backdrop story={s} pictures={play} />
        <h1 ref={heading} tabIndex={-1}>
          {translate('st.play.end')}
        </h1>
        {others.length > 0 ? (
          <>
            <p class={controls.label}>{translate('st.play.more')}</p>
            <ul class={styles.others}>
              {others.map((other) => (
                <li key={other.id}>
                  <button type="button" onClick={() => onOpen(other.id)}>
                    <span class={styles.picture}>
                      <Cover
                        class={styles.cover}
                        id={other.cover ?? other.id}
                        art={other.art}
                        anim={other.anim}
                        size={48}
                      />
                      <span class={styles.mark}>
                        <PlayIcon />
                      </span>
                    </span>
                    <span class={classes(controls.storyTitle, styles.title)} dir="auto">
                      {other.title}
                    </span>
                  </button>
                </li>
              ))}
            </ul>
          </>
        ) : (
          <button type="button" class={styles.own} aria-label={translate('st.play.again')} onClick={onAgain}>
            <StoryPicture story={s} preferHd={preferHd} />
            <span class={styles.mark}>
              <AgainIcon />
            </span>
          </button>
        )}
        <button type="button" class={classes(controls.main, styles.again)} onClick={onAgain}>
          <AgainIcon />
          {translate('st.play.again')}
        </button>
      </main>
      {hasPlayed && (
        <HoldButton hold={adults} class={styles.adults}>
          <AdultIcon />
          {translate(adults.isHolding ? 'st.adults.hold' : 'st.adults.open')}
        </HoldButton>
      )}
    </>
  )
}
