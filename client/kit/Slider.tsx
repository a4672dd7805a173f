/*
 * Turns a pointer position, a press on a button or an input of the native range into a stepped
 * value. All three ways end in `choose`, which rounds, limits and reports it. The value belongs to
 * the owner, so the knob moves only once a new `value` comes in. Places reach the stylesheet as
 * shares from 0 to 1, while the measured width decides how densely dots and names may stand.
 */
import type { TargetedPointerEvent } from 'preact'
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { hapticTick } from '../core/platform/device'
import { clamp } from '../core/platform/numbers'
import { isRtlDocument, translate } from '../core/text/catalogue'
import { classes } from './classes'
import { MinusIcon, PlusIcon } from './moreIcons'
import { RoundButton } from './RoundButton'
import styles from './Slider.module.css'
import { dotSpacing, labelSpacing, tickValues, tidy } from './ticks'

const KNOB_PX = 44
const SLIM_KNOB_PX = 28

type SliderProps = {
  value: number
  min: number
  max: number
  step: number
  onChange: (value: number) => void
  /** The accessible name. */
  label: string
  /** A stretch to recommend, from low to high. */
  band?: readonly [low: number, high: number]
  /** Stands between the names of the two ends. */
  hint?: string
  /** Dots every `step`, names every `label`. */
  ticks?: { step: number; label: number }
  /**
   * Writes the names under the track and the value that screen readers speak; without it the plain
   * number is shown.
   */
  fmt?: (value: number) => string
  /** A thin track without buttons and names. */
  slim?: boolean
}

type TrackEvent = TargetedPointerEvent<HTMLDivElement>

/** A value on a way from left to right: dragged, stepped by its buttons, or moved by the arrow keys. */
export function Slider(props: SliderProps) {
  const { value, min, max, step, onChange, label, band, ticks, slim, fmt = String } = props
  const track = useRef<HTMLDivElement>(null)
  const { width, textScale } = useMeasures(track)
  const [isPressed, setPressed] = useState(false)
  const knob = slim ? SLIM_KNOB_PX : KNOB_PX
  // `max` must lie above `min`, since `share` divides by this.
  const range = max - min
  // From 10 to 30, the value 15 gives 0.25. Values outside stop at 0 or 1, so nothing is drawn
  // past the ends.
  const share = (at: number) => clamp((at - min) / range, 0, 1)

  function choose(wanted: number) {
    // Steps count from 0, not from `min`: with a step of 5 and a `min` of 3, 12 becomes 10, while
    // 1 becomes 0 and is lifted to 3. Limiting must come last, because rounding can lead out of
    // the range.
    const chosen = clamp(tidy(Math.round(wanted / step) * step), min, max)
    // A drag within one step stays still in the hand, though the owner is told the same value
    // again.
    if (chosen !== value) hapticTick()
    onChange(chosen)
  }

  function follow({ currentTarget, clientX }: TrackEvent) {
    const { left, width: room } = currentTarget.getBoundingClientRect()
    // The middle of the knob travels from half a knob after the left edge to half a knob before
    // the right one. On a track of 344 px with a knob of 44, a finger at 172 gives (172 - 22) /
    // 300 = 0.5.
    const fromLeft = (clientX - left - knob / 2) / (room - knob)
    // In a right-to-left document the low end is on the right, so the share is turned round. A
    // finger beyond the track keeps the value at that end.
    choose(min + clamp(isRtlDocument() ? 1 - fromLeft : fromLeft, 0, 1) * range)
  }

  // Before the first measurement the wanted spacing is taken as it is.
  const dots = ticks
    ? tickValues(min, max, width ? dotSpacing(range, ticks.step, width - knob) : ticks.step)
    : []
  // The two ends stand for all names here; what lies between is not measured.
  const longest = Math.max(fmt(min).length, fmt(max).length)
  // Larger text counts as a narrower track: 300 px at a scale of 1.5 is treated as 200. A `label`
  // of 0 gives no names at all.
  const names = ticks?.label
    ? tickValues(min, max, width ? labelSpacing(range, ticks.label, width / textScale, longest) : ticks.label)
    : []

  return (
    <div class={classes(styles.slider, slim && styles.slim)} style={{ '--at': share(value) }}>
      {!slim && (
        <RoundButton name={translate('a11y.less')} onClick={() => choose(value - step)}>
          <MinusIcon />
        </RoundButton>
      )}
      <div class={styles.way}>
        <div
          ref={track}
          class={classes(styles.track, isPressed && styles.pressed)}
          data-noswipe
          onPointerDown={(event) => {
            // Keeps the moves coming when the finger slides off the thin track. The browser ends
            // the capture itself on release or cancel.
            event.currentTarget.setPointerCapture(event.pointerId)
            setPressed(true)
            // The press alone already moves the value to the finger.
            follow(event)
          }}
          onPointerMove={(event) => {
            // Without this test a mouse that merely passes over the track would change the value.
            if (event.currentTarget.hasPointerCapture(event.pointerId)) follow(event)
          }}
          onPointerUp={() => setPressed(false)}
          onPointerCancel={() => setPressed(false)}
        >
          {dots
            .filter((dot) => dot > min && dot < max)
            .map((dot) => (
              <i key={dot} class={dot < value ? styles.past : ''} style={{ '--here': share(dot) }} />
            ))}
          <span class={styles.knob} />
          <input
            type="range"
            aria-label={label}
            aria-valuetext={fmt(value)}
            {...{ min, max, step, value }}
            onInput={({ currentTarget }) => choose(Number(currentTarget.value))}
          />
        </div>
        {band && <span class={styles.band} style={{ '--low': share(band[0]), '--high': share(band[1]) }} />}
        {!slim && names.length > 0 && (
          <div class={styles.names} aria-hidden="true">
            {names.map((name) => (
              <span key={name} style={{ '--here': share(name) }}>
                {fmt(name)}
              </span>
            ))}
          </div>
        )}
        {!slim && !ticks && (
          <div class={styles.ends} aria-hidden="true">
            <span>{fmt(min)}</span>
            <span>{props.hint}</span>
            <span>{fmt(max)}</span>
          </div>
        )}
      </div>
      {!slim && (
        <RoundButton name={translate('a11y.more')} onClick={() => choose(value + step)}>
          <PlusIcon />
        </RoundButton>
      )}
    </div>
  )
}

/** The width is 0 until it is known. */
function useMeasures(track: { current: HTMLElement | null }) {
  const [measures, setMeasures] = useState({ width: 0, textScale: 1 })
  useLayoutEffect(() => {
    const element = track.current
    if (!element) return
    const sizes = new ResizeObserver(() => {
      // A missing, unreadable or zero scale becomes 1, so that the width is never divided by 0.
      const textScale = Number(getComputedStyle(element).getPropertyValue('--ts')) || 1
      setMeasures({ width: element.offsetWidth, textScale })
    })
    // Observing reports the size once at the start, which brings the first real width without a
    // resize.
    sizes.observe(element)
    return () => sizes.disconnect()
  }, [track])
  return measures
}
