/*
 * Lays a cut-out copy of the picture around the hero over the picture itself, lets it bounce, and
 * sends hearts or notes up from it. `cutOf` turns the hero's box into a crop, a soft-edged mask
 * and a point to turn about. A new `reply` object drives two things side by side: `useBounce`
 * pushes a spring and `Marks` adds a mark. Both watch the identity of `reply`, so another drawing
 * with the same object starts nothing.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { clamp } from '../../../../core/platform/numbers'
import { HeartIcon } from '../../../../kit/icons'
import { NotesIcon } from '../../../../kit/moreIcons'
import { prefersReducedMotion } from '../../media/viewMode'
import type { HeroReply } from './game'
import { boxStyle, type FullBox, partStyle } from './geometry'
import styles from './HeroCutout.module.css'
import { createSpring } from './heroSpring'

const MOST_MARKS = 4
/** Where the feet stand, from the top of the hero. */
const FEET = 0.94

/** The same reply twice is two replies. */
export type NumberedReply = HeroReply & { n: number }

type HeroCutoutProps = {
  art?: string
  hero: FullBox
  reply?: NumberedReply
  /** 0 to 1. */
  sadness: number
}

/** The hero, cut out of the picture and laid over itself, so that it can move; at rest the picture shows. */
export function HeroCutout({ art, hero, reply, sadness }: HeroCutoutProps) {
  const { region, mask, origin, picture } = cutOf(hero)
  const cutout = useRef<HTMLDivElement>(null)
  useBounce(cutout, reply)
  // Without `art` there is nothing to cut out, but the marks still rise.
  return (
    <>
      {art && (
        <div
          ref={cutout}
          class={styles.cutout}
          data-sad={sadness > 0 || undefined}
          style={{ ...boxStyle(region), ...mask, transformOrigin: origin, '--sad': `${sadness}` }}
        >
          <img src={art} alt="" style={picture} />
        </div>
      )}
      <div class={styles.marks} style={boxStyle(hero)}>
        <Marks reply={reply} />
      </div>
    </>
  )
}

function useBounce(cutout: { readonly current: HTMLElement | null }, reply: NumberedReply | undefined) {
  const [spring] = useState(createSpring)
  const frame = useRef(0)
  useEffect(() => {
    if (!reply || prefersReducedMotion()) return
    spring.push(reply.mood, reply.power)
    // The running loop steps the same spring and so picks up the new push; a second loop would
    // step it twice per frame.
    if (frame.current) return
    let last = performance.now()
    const move = (now: number) => {
      const look = spring.step((now - last) / 1000)
      last = now
      cutout.current?.style.setProperty('transform', look ?? 'none')
      cutout.current?.toggleAttribute('data-moving', look !== undefined)
      // `undefined` from the spring ends the loop. The zero stored here is what lets the next
      // reply start a new one.
      frame.current = look === undefined ? 0 : requestAnimationFrame(move)
    }
    frame.current = requestAnimationFrame(move)
  }, [reply])
  useEffect(() => () => cancelAnimationFrame(frame.current), [])
}

/** Hearts and notes that rise from the hero and fade. */
function Marks({ reply }: { reply?: NumberedReply }) {
  const [marks, setMarks] = useState<NumberedReply[]>([])
  useEffect(() => {
    // Only the newest marks stay: with 5, 6, 7 and 8 on the screen, reply 9 pushes out 5.
    if (reply?.mark) setMarks((before) => [...before, reply].slice(-MOST_MARKS))
  }, [reply])
  // Neighbouring replies rise at different places: `n` of 3, 4 and 5 gives 28%, 50% and 72%. The
  // clamp keeps the size between 1.2 and 3rem.
  return marks.map((mark) => (
    <span
      key={mark.n}
      class={styles.mark}
      data-mark={mark.mark}
      style={{
        left: `${50 + ((mark.n % 3) - 1) * 22}%`,
        fontSize: `${2 * clamp(mark.power ?? 1, 0.6, 1.5)}rem`,
      }}
      onAnimationEnd={() => setMarks((before) => before.filter((one) => one !== mark))}
    >
      {mark.mark === 'heart' ? <HeartIcon /> : <NotesIcon />}
    </span>
  ))
}

/** The piece of the picture around the hero, how it fades out, and what it turns about. */
function cutOf([x, y, width, height]: FullBox) {
  // The margins stop at the edges of the picture. A hero with x 0.4 and width 0.2 is cut from 0.35
  // to 0.65.
  const left = Math.max(0, x - 0.25 * width)
  const right = Math.min(1, x + 1.25 * width)
  const top = Math.max(0, y - 0.18 * height)
  const bottom = Math.min(1, y + 1.04 * height)
  const [across, down] = [right - left, bottom - top]
  const fade = (side: string, from: number, to: number) =>
    `linear-gradient(to ${side}, transparent, #000 ${from * 100}%, #000 ${to * 100}%, transparent)`
  // The mask is solid over the hero and fades in the margins: in the example above from 0.05 /
  // 0.3, about 17%, to 83%. Where the hero touches the picture's edge there is no margin, and so
  // no fade.
  const image = [
    fade('right', (x - left) / across, (x + width - left) / across),
    fade('bottom', (y - top) / down, (y + height - top) / down),
  ].join(', ')
  const region: FullBox = [left, top, across, down]
  return {
    region,
    // Chrome before 120 knows only the prefixed names.
    mask: {
      WebkitMaskImage: image,
      WebkitMaskComposite: 'source-in',
      maskImage: image,
      maskComposite: 'intersect',
    },
    origin: `50% ${((y + FEET * height - top) / down) * 100}%`,
    picture: partStyle(region),
  }
}
