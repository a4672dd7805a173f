/** Keeps the light on, and lets it go out in its time. */

import { useEffect, useRef } from 'preact/hooks'
import { setStoryLight } from '../../../../core/platform/screen'
import { useTicker } from '../../../../kit/ticker'
import { useBareScreen } from '../../light/bareScreen'
import { gainOf, stepOf } from '../../light/lasting'
import { lightEnd, momentsAfter, NO_MOMENTS, type Playing } from './lightEnd'
import type { LightTail } from './settings'

/** When the light ends, and how much of it is left now. */
export function useFade(playing: Playing, tail: LightTail, tailChosenAt: number | null) {
  const moments = useRef(NO_MOMENTS)
  const now = Date.now()
  moments.current = momentsAfter(moments.current, playing, now)
  const end = lightEnd(moments.current, playing, tail, tailChosenAt)
  useTicker(stepOf(end, now))
  return { end, gain: gainOf(end, now) }
}

/** Lights the screen itself, and clears it of the system's own signs. */
export function useScreen(isOut: boolean, brightness: number) {
  useEffect(() => {
    if (isOut) setStoryLight(false, 0.01)
    else setStoryLight(true, 0.08 + (0.77 * brightness) / 100)
  }, [isOut, brightness])

  useEffect(() => () => setStoryLight(false, 0), [])
  useBareScreen()
}
