/** The play button: it decides where the narration starts. */
import { useRef } from 'preact/hooks'
import { useFlag } from '../../../../core/platform/flags'
import { useStore } from '../../../../core/platform/store'
import { funnelDaily } from '../../../../core/reports/funnel'
import { drawNow } from '../../../../kit/drawNow'
import { type InkStyle, inkStyle } from './inkStyle'
import type { Place } from './place'
import type { BookProps } from './props'

type Listening = {
  listen: () => void
  /** Turns the night light on, with the voice. */
  light?: () => void
  /** The voice has read through the book since the last single segment, or the last end. */
  hasReadAlong: boolean
  /** The words can be highlighted at all. */
  canInk: boolean
  /** The style of the highlighting, while there is one to show. */
  ink?: InkStyle
}

export type Playable = Pick<BookProps, 'status' | 'ready'>

type Listened = Playable &
  Pick<
    BookProps,
    | 'line'
    | 'marks'
    | 'playing'
    | 'partial'
    | 'ended'
    | 'isCovered'
    | 'onToggle'
    | 'onFrom'
    | 'onRun'
    | 'onLight'
  >

/** The narration is there and can be played. */
export const isPlayable = ({ status, ready }: Playable) => status === 'ready' && Boolean(ready)

export function useListening(inputs: Listened, place: Place): Listening {
  const style = useStore(inkStyle)
  const { line = -1, marks = false, playing = false, ended, onLight } = inputs
  const { isAlong, isCover, page, voicePage } = place
  const isSaying = playing && Boolean(inputs.partial)
  const readAlong = useRef(false)
  if (isAlong) readAlong.current = true
  else if (isSaying || ended) readAlong.current = false
  const canInk = useFlag('storyInk') && marks

  const listen = () => {
    if (isSaying && inputs.onRun) {
      funnelDaily('st-book-listen')
      inputs.onRun()
      return
    }
    if (!isAlong) {
      funnelDaily('st-book-listen')
      if (canInk) funnelDaily(`st-ink-${style}`)
    }
    const isVoiceHere = (voicePage ?? 0) === page
    if (playing || !marks || isVoiceHere) {
      inputs.onToggle()
      return
    }
    const [segment, part] = isCover ? [-1, 0] : place.start()
    inputs.onFrom(segment, false, part)
  }

  const light = () => {
    funnelDaily('st-book-nightlight')
    // The voice starts with a plan for what follows the story, and the light has one of its own.
    drawNow(() => onLight?.())
    if (!isAlong && isPlayable(inputs)) listen()
    // Only now, in the dark: the bright page must not be seen on the way.
    if (isCover) place.openPages()
  }

  // While the title is being said, nothing on the page is lit, and so nothing is pale.
  const isInText = line >= 0
  const hasInk = canInk && isInText && style !== 'off' && !inputs.isCovered && (readAlong.current || isSaying)
  return {
    listen,
    light: onLight && light,
    hasReadAlong: readAlong.current,
    canInk,
    ink: hasInk ? style : undefined,
  }
}
