/*
 * Picks a spot whose line is still unopened and has it call on a timer while no voice is playing.
 * Each call plays a sound and, except for the oldest band, shows a cut-out of the picture over the
 * spot. Opening a line refills the number of calls and may bring another caller.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import type { Spot } from '../../../../../shared/stories/records'
import { useLatest } from '../../../../kit/latest'
import { isOldestBand } from '../../content/playTables'
import { edgeMask, isFilmSpot, playSpotSound, spotHitBox } from '../../content/spots'
import type { WhoProps } from './game'
import { boxStyle, fullBox, partStyle } from './geometry'
import styles from './Who.module.css'

const FIRST_CALL_MS = 1_200
const CALL_EVERY_MS = 4_500
const MOST_CALLS = 6

/** Somebody in the picture calls until the child finds out who. The youngest also see it move. */
export function Who({ art, spots, opened, soundUrl, band, playing }: WhoProps) {
  const isHeardOnly = isOldestBand(band)
  // For the oldest just the main spot calls; for the others, the first unopened spot with a line.
  const caller = spots.find(
    ({ line, main }) => line !== undefined && !opened.includes(line) && (main || !isHeardOnly),
  )
  const [calls, setCalls] = useState(0)
  // Kept in a ref, so that a pause while the voice plays doesn't refill it.
  const left = useRef(MOST_CALLS)
  const sound = useRef<HTMLAudioElement>(undefined)
  const urlOf = useLatest(soundUrl)

  useEffect(() => {
    left.current = MOST_CALLS
  }, [opened])
  useEffect(() => {
    if (!caller || playing) return
    let isOver = false
    const call = () => {
      if (left.current === 0) return
      left.current -= 1
      // The count is also the key of the cut-out, so each call mounts it anew.
      setCalls((before) => before + 1)
      const id = soundOf(caller)
      if (!id) return
      sound.current?.pause()
      const url = urlOf.current(id)
      const keep = (audio: HTMLAudioElement) => {
        sound.current = audio
      }
      // A media host may fail so late that somebody else speaks.
      playSpotSound(url, () => (isOver ? url : urlOf.current(id)), keep)
    }
    const first = setTimeout(call, FIRST_CALL_MS)
    // Counted from the same start as the first call, so calls come after 1.2, 4.5, 9 seconds and
    // so on, up to six.
    const rest = setInterval(call, CALL_EVERY_MS)
    return () => {
      isOver = true
      clearTimeout(first)
      clearInterval(rest)
      // Otherwise a call already sounding would go on over the story's voice.
      sound.current?.pause()
    }
  }, [caller, playing])

  if (!caller || !art || calls === 0 || isHeardOnly) return null
  const box = fullBox(spotHitBox(caller))
  return (
    <span key={calls} class={styles.caller} style={{ ...boxStyle(box), ...edgeMask(box) }}>
      <img src={art} alt="" style={partStyle(box)} />
    </span>
  )
}

const soundOf = (spot: Spot) => (isFilmSpot(spot) ? spot.sfx : spot.id)
