/*
 * Shows a story while it is being made, in two phases that share one layout. Before there is any
 * text, `WaitSteps` has only the clock to go by and changes its note as time passes. Once the
 * story is there, `MakingProgress` turns the real states of voice, cover and scenes into the same
 * layout, with one slot for each expected scene. Each slot keeps its sketch until the picture has
 * loaded and a drying time has run out.
 */
import { useEffect, useState } from 'preact/hooks'
import type { OwnStory } from '../../../../shared/stories/records'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon, CloseIcon, ColorIcon } from '../../../kit/icons'
import { CoverIcon, PictureIcon, ReadIcon, SayIcon } from '../../../kit/moreIcons'
import { usePageFocus } from '../../../kit/pageFocus'
import { Picture } from '../art/Picture'
import { usePicture } from '../art/usePicture'
import { artUrl } from '../media/addresses'
import styles from './MakingView.module.css'
import { type StepState, WAIT_STEPS, waitStep } from './making'
import { SketchSlot, type SketchSlotProps, StillSlot } from './SketchSlot'
import type { Making } from './useMaking'

type Icon = typeof CheckIcon

/** What a story is made of, in the order in which it comes. */
const MAKING_STEPS = [
  { icon: ColorIcon, label: 'st.make.textShort' },
  { icon: SayIcon, label: 'st.make.voiceShort' },
  { icon: CoverIcon, label: 'st.make.coverShort' },
  { icon: PictureIcon, label: 'st.make.scenesShort' },
] as const satisfies { icon: Icon; label: TextKey }[]

const TICK_MS = 500

/** While the text is written, the clock tells the steps. */
export function WaitSteps({ minutes }: { minutes: number }) {
  // Stands until the first tick, half a second after mounting.
  const [note, setNote] = useState<TextKey>(WAIT_STEPS[0])
  // The start is taken inside the effect, so another value of `minutes` begins the count anew.
  // `performance.now()` only runs forward, so a change of the device's clock can't throw the steps
  // off.
  useEffect(() => {
    const start = performance.now()
    const timer = setInterval(() => {
      const { step, isLate } = waitStep((performance.now() - start) / 1000, minutes)
      // Both ways out of the list end in the late note: `isLate` drops the step on purpose, and a
      // step beyond the end of `WAIT_STEPS` gives undefined by itself.
      setNote((isLate ? undefined : WAIT_STEPS[step]) ?? 'st.wait.late')
    }, TICK_MS)
    return () => clearInterval(timer)
  }, [minutes])
  // Only the note moves with the clock; the four states stay put, because nothing but the text is
  // being worked on here. Without `slots` the layout leaves out the row of scenes.
  return <MakingLayout note={translate(note)} steps={['now', 'wait', 'wait', 'wait']} />
}

/** The text is there; the voice and the pictures follow. */
export const MakingProgress = ({ making }: { making: Making }) => {
  const { cover, scenes, story, total, voice } = making
  // The slots are counted by `total`, not by the scenes that have arrived, so the row has its full
  // length from the start. With a total of 6 and art for scenes 0 and 2, slots 1, 3, 4 and 5 are
  // undefined and keep their sketches.
  return (
    <MakingLayout
      title={story.title}
      note={noteOf(making)}
      steps={['done', voice, cover, scenes]}
      art={story.art}
      slots={Array.from({ length: total }, (_, index) => story.scenes?.[index]?.art)}
    />
  )
}

/**
 * One note for several things that may go on at once, so the order of the cases is the order of
 * importance: settled first, then the cover, then the scenes, and the voice only when neither
 * picture step is at work.
 */
function noteOf({ cover, drawn, isSettled, scenes, total, voice }: Making): string {
  // A single failed step is enough for the failure note, but it is given only once everything has
  // settled; until then the steps still running are named.
  if (isSettled)
    return translate([cover, scenes, voice].includes('fail') ? 'st.make.failed' : 'st.make.ready')
  if (cover === 'now') return translate('st.make.cover')
  if (scenes !== 'now') return translate('st.make.voice')
  // With 3 of 8 scenes drawn, `n` is 3 and `all` is 8.
  return `${translate('st.make.scenes')} · ${translate('st.make.of', { n: drawn, all: total })}`
}

/** The story can be read at any time; it is lit once everything is there. */
export const OpenMade = ({ making, onOpen }: { making: Making; onOpen: (story: OwnStory) => void }) => (
  <button
    type="button"
    class={making.isSettled ? controls.main : controls.second}
    onClick={() => onOpen(making.story)}
  >
    <ReadIcon />
    {translate(making.isSettled ? 'st.make.open' : 'st.make.read')}
  </button>
)

type MakingLayoutProps = {
  title?: string
  note: string
  /** In the order of `MAKING_STEPS`. */
  steps: [text: StepState, voice: StepState, cover: StepState, scenes: StepState]
  art?: string
  /** One for each expected scene, with its picture once that is drawn. */
  slots?: (string | undefined)[]
}

const MOST_IN_A_ROW = 4
/** The styles hold the same measure. */
const DRYING_MS = 900
const COVER_ICON_PX = 56
const SCENE_ICON_PX = 24

function MakingLayout({ title, note, steps, art, slots }: MakingLayoutProps) {
  // The voice is skipped because it has no picture; it appears in the list of steps only.
  const [text, , cover, scenes] = steps
  const heading = usePageFocus<HTMLHeadingElement>()
  const count = slots?.length ?? 0
  // Up to four scenes share one row; more are split over two, with the odd one in the upper row: 4
  // gives 4 columns, 5 gives 3, and 8 gives 4.
  const columns = count > MOST_IN_A_ROW ? Math.ceil(count / 2) : count
  return (
    // Only what has changed is said, not the whole screen each time.
    <div class={styles.making} role="status" aria-atomic="false">
      <div class={styles.pictures}>
        <div class={styles.cover}>
          {text === 'now' ? (
            <StillSlot state="now" icon={ColorIcon} size={COVER_ICON_PX} />
          ) : (
            <PictureSlot art={art} state={cover} icon={CoverIcon} size={COVER_ICON_PX} index={-1} />
          )}
        </div>
        {slots && (
          <div class={styles.slots} style={{ '--columns': columns }}>
            {slots.map((scene, index) => (
              <div key={index} class={styles.slot}>
                <PictureSlot
                  art={scene}
                  state={scenes}
                  icon={PictureIcon}
                  size={SCENE_ICON_PX}
                  index={index}
                />
              </div>
            ))}
          </div>
        )}
      </div>
      <div class={styles.words}>
        <h3 ref={heading} class={styles.title} dir="auto" tabIndex={-1}>
          {title ?? translate('st.make.text')}
        </h3>
        <p>{note}</p>
      </div>
      <ul class={styles.steps}>
        {MAKING_STEPS.map(({ icon, label }, index) => (
          <li key={label} data-state={steps[index]}>
            <StepBadge state={steps[index] ?? 'wait'} icon={icon} />
            {translate(label)}
          </li>
        ))}
      </ul>
    </div>
  )
}

/** The sketch stays until its picture has come, and has dried. */
function PictureSlot({ art, ...sketch }: SketchSlotProps & { art: string | undefined }) {
  // Goes from false to true once and never back, so a sketch that has been taken away doesn't
  // return in this slot.
  const [isDry, setDry] = useState(false)
  const picture = usePicture({
    resetKey: art ?? '',
    version: art ?? '',
    urlFor: () => (art ? artUrl(art, 'still', true) : null),
    isActive: true,
    label: 'картинка',
    isBrokenAfterRetries: false,
  })
  // The wait starts when the picture is shown, not when its address is known. Should `shown` turn
  // false before the time is up, the cleanup stops the timer and the sketch stays. The last
  // argument of `setTimeout` is what `setDry` is called with.
  useEffect(() => {
    if (!picture.shown) return
    const timer = setTimeout(setDry, DRYING_MS, true)
    return () => clearTimeout(timer)
  }, [picture.shown])
  // Art that is known but not yet on the screen counts as being drawn, even if the step itself is
  // already done; otherwise the sketch would stop while the picture loads. A broken picture falls
  // back to the state of the step.
  const isComing = art !== undefined && !picture.broken
  return (
    <>
      {!isDry && <SketchSlot {...sketch} state={isComing ? 'now' : sketch.state} />}
      <Picture picture={picture} class={classes(styles.picture, picture.shown && styles.painted)} />
    </>
  )
}

/**
 * Hidden from screen readers, since the label beside it carries the words. The ring surrounds the
 * step's own icon only while it is at work; `pathLength` makes the circle 100 long, so the dash
 * covers 30 percent of it whatever its radius.
 */
const StepBadge = ({ state, icon: Icon }: { state: StepState; icon: Icon }) => (
  <span class={styles.badge} aria-hidden="true">
    {state === 'done' && <CheckIcon />}
    {state === 'fail' && <CloseIcon />}
    {(state === 'now' || state === 'wait') && <Icon />}
    {state === 'now' && (
      <svg class={styles.ring} viewBox="0 0 46 46" aria-hidden="true">
        <circle cx="23" cy="23" r="21.6" pathLength={100} stroke-dasharray="30 100" />
      </svg>
    )}
  </span>
)
