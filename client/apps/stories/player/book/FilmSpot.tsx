/*
 * Draws a touchable place on a picture and moves it through its film. A touch sets whether the
 * spot is open; from that, either a two-way film runs or a strip of frames steps towards its end,
 * and the owner hears when the picture leaves its resting state or returns to it. Whether onTouch
 * is given decides the behaviour: with it a touch only opens the spot, without it touches open and
 * close in turn.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import type { FilmSpot as Film, Spot } from '../../../../../shared/stories/records'
import { translate } from '../../../../core/text/catalogue'
import { usePress } from '../../../../kit/press'
import {
  edgeMask,
  isBackdrop,
  playSpotSound,
  SPOT_FRAME_MS,
  spotBoxStyle,
  spotClipStyle,
} from '../../content/spots'
import { reducedMotionAtLoad } from '../../media/viewMode'
import { Sparkles, TapHint } from './SpotHints'
import styles from './spots.module.css'
import { TwoWayFilm } from './TwoWayFilm'

type FilmSpotProps = {
  spot: Film
  film?: string
  back?: string
  sfx?: string
  sfxFallback?: () => string
  dim?: boolean
  /** The view is calm: no films run, strips jump to their last picture. */
  still?: boolean
  /**
   * Called when the spot leaves its first picture and when it is back there, not for each frame.
   */
  report: (film: string, isMoved: boolean) => void
  onTouch?: (spot: Spot, willPlay: boolean) => void
  onFilmEnd?: (spot: Spot) => void
  glow?: boolean
  onActivate?: (film: string) => void
  hideLayer?: boolean
}

/** A place that plays its film when touched, and in a book plays it back when touched again. */
export function FilmSpot(inputs: FilmSpotProps) {
  const { spot, film, back, sfx, sfxFallback, dim, still = false, onTouch, glow } = inputs
  const [isOpen, setOpen] = useState(false)
  const [isTouched, setTouched] = useState(false)
  const playing = useRef<HTMLAudioElement>(undefined)
  // Reads the ref at the moment of leaving, so it stops the sound that started last and not the
  // one known at the first render.
  useEffect(() => () => playing.current?.pause(), [])

  const isTwoWay = Boolean(spot.back)
  // A two-way spot passes false here, so its strip rests at frame 0 and only the two-way film
  // reports movement.
  const frame = useStripFrame(isOpen && !isTwoWay, spot.frames ?? 1, still, (isMoved) =>
    inputs.report(spot.film, isMoved),
  )

  const touch = () => {
    setTouched(true)
    // isOpen still holds the state before this touch, so a spot that toggles sounds when it opens
    // and is quiet when it closes.
    if (sfx && sfxFallback && (onTouch || !isOpen)) {
      playing.current?.pause()
      playSpotSound(sfx, sfxFallback, (audio) => {
        playing.current = audio
      })
    }
    setOpen(onTouch ? true : !isOpen)
    if (!onTouch) return
    if (isBackdrop(spot)) inputs.onActivate?.(spot.film)
    // The owner is told that a film will play only for a backdrop with both directions loaded in a
    // view that isn't calm. Others get false, so nobody should wait for their onFilmEnd.
    onTouch(spot, isBackdrop(spot) && Boolean(film && back) && !still)
  }

  // A hook, so it runs on every render, although its handlers are used only when there is an
  // onTouch.
  const pressed = usePress(touch)

  const mask = edgeMask(spot.box)
  // Nothing is drawn at rest: a two-way spot needs both films, and a strip needs to have left
  // frame 0.
  const drawing = isTwoWay
    ? film &&
      back &&
      !still && (
        <TwoWayFilm
          fwd={film}
          back={back}
          open={isOpen}
          mask={mask}
          onMoved={(isMoved) => inputs.report(spot.film, isMoved)}
          onEnd={() => inputs.onFilmEnd?.(spot)}
        />
      )
    : film && frame > 0 && <Strip url={film} frame={frame} frames={spot.frames ?? 1} mask={mask} />

  const { hit } = spot
  // With a separate hit area the button covers only that, and the film lies in a layer of its own
  // over the full box. Without one the film is inside the button and is cut to its shape.
  const place = hit
    ? { ...spotBoxStyle(hit.box), ...(hit.oval ? { borderRadius: '50%' } : {}) }
    : { ...spotBoxStyle(spot.box), ...spotClipStyle(spot.shape) }
  return (
    <>
      {hit && (
        <div class={styles.layer} style={{ ...spotBoxStyle(spot.box), opacity: inputs.hideLayer ? 0 : 1 }}>
          {drawing}
        </div>
      )}
      <button
        type="button"
        class={styles.spot}
        data-prop
        style={place}
        aria-label={translate('st.book.spot')}
        aria-pressed={isOpen}
        {...(onTouch ? pressed : { onClick: touch })}
      >
        {!hit && drawing}
        {!isTouched && film && !dim && !still && <Sparkles />}
        {glow && !isOpen && <TapHint />}
      </button>
    </>
  )
}

type StripProps = { url: string; frame: number; frames: number; mask: Record<string, string> }

function Strip({ url, frame, frames, mask }: StripProps) {
  // The strip is as wide as all its frames together, and a percentage runs from the first to the
  // last. Frame 2 of 5 is 2 / 4, so 50% on a background of 500%. A single frame would divide by
  // zero and gets 0.
  const place = frames > 1 ? (frame / (frames - 1)) * 100 : 0
  return (
    <span
      class={styles.strip}
      style={{
        ...mask,
        backgroundImage: `url("${url}")`,
        backgroundSize: `${frames * 100}% 100%`,
        backgroundPosition: `${place}% 0`,
      }}
    />
  )
}

/** Steps towards the last picture of the strip while it is open, and back to the first. */
function useStripFrame(
  isOpen: boolean,
  frames: number,
  isStill: boolean,
  onMoved: (isMoved: boolean) => void,
) {
  const [frame, setFrame] = useState(0)
  // With one frame the target is 0 even when open, so nothing moves and nothing is reported.
  const target = isOpen ? frames - 1 : 0

  useEffect(() => {
    if (frame === target) return
    if (isStill || reducedMotionAtLoad) {
      setFrame(target)
      return
    }
    // One step for each timer, and the new frame sets the next one. Closing at frame 3 of 8 walks
    // back 2, 1, 0 from there, without a jump.
    const timer = setTimeout(() => setFrame(frame + Math.sign(target - frame)), SPOT_FRAME_MS)
    return () => clearTimeout(timer)
  }, [frame, target, isStill])

  const isMoved = frame !== 0
  // Starts as false, so a spot that appears at rest makes no report; only a real change does.
  const wasMoved = useRef(false)
  useEffect(() => {
    if (isMoved !== wasMoved.current) onMoved(isMoved)
    wasMoved.current = isMoved
  }, [isMoved])
  return frame
}
