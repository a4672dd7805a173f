/** The text of a story, cut to the page in view. */

import type { RefObject } from 'preact'
import { useMemo } from 'preact/hooks'
import { dirOf } from '../../../../../shared/i18n/languages'
import type { Segment, Story } from '../../../../../shared/stories/records'
import { classes } from '../../../../kit/classes'
import { BookSegment, type BookSegmentProps, type SegmentTools } from './BookSegment'
import styles from './BookText.module.css'
import type { InkState } from './ink'
import type { InkStyle } from './inkStyle'
import type { Place } from './place'
import type { Narration } from './props'

type BookTextProps = {
  story: Story
  place: Place
  isTextOnly: boolean
  isBig: boolean
  /** Absent while nothing is highlighted. */
  ink?: InkStyle
  voice: Narration
  tools: SegmentTools
  /** The paragraph over which it is told that a name can be tapped. */
  hinted?: number
  flow: RefObject<HTMLDivElement | null>
}

const NO_SOUNDS: never[] = []

export function BookText(inputs: BookTextProps) {
  const { story, place, isTextOnly, ink, voice, tools } = inputs
  const { pages, page, drawn, near } = place
  const { line = -1, playing = false, partial = false } = voice
  const isRtl = dirOf(story.lang) === 'rtl'
  const shown = pages[page]
  const words = useMemo(() => bySegment('w', story.words), [story.words])
  const sounds = useMemo(() => bySegment('s', story.sounds), [story.sounds])
  const sceneStarts = useMemo(() => new Set(story.scenes?.map((scene) => scene.at)), [story.scenes])

  const inkOf = (segment: Segment, index: number): InkState | undefined => {
    if (!ink || segment.soundOnly) return undefined
    if (index === line) return 'live'
    if (partial && playing) return undefined
    return index < line ? 'done' : 'ahead'
  }

  return (
    <div
      class={classes(styles.page, inputs.isBig && styles.big)}
      lang={story.lang}
      dir={isRtl ? 'rtl' : 'ltr'}
      data-rtl={isRtl ? '' : undefined}
      data-ink={ink}
      data-rest={playing ? undefined : ''}
      style={{ height: `${drawn.height}px` }}
    >
      <div ref={inputs.flow} style={{ transform: `translateY(${-drawn.top}px)` }}>
        {story.segments.slice(drawn.from, drawn.to).map((segment, place) => {
          const index = drawn.from + place
          const isNear = index >= near.from && index < near.to
          const isLive = index === line
          const state = isNear || isLive ? inkOf(segment, index) : undefined
          return (
            <LazySegment
              key={index}
              index={index}
              segment={segment}
              sounds={sounds.get(index) ?? NO_SOUNDS}
              words={words.get(index) ?? NO_SOUNDS}
              hasHint={index === inputs.hinted}
              isShown={Boolean(shown && index >= shown.from && index < shown.to)}
              isNear={isNear}
              hasOrnament={isTextOnly && index > 0 && sceneStarts.has(index)}
              isVoiced={playing && isLive}
              ink={state}
              part={state === 'live' ? voice.part : undefined}
              partNow={state === 'live' ? voice.partNow : undefined}
              ms={state === 'live' ? voice.lineMs : undefined}
              run={state === 'live' && playing}
              times={state === 'live' ? voice.lineTimes : undefined}
              tools={tools}
            />
          )
        })}
      </div>
    </div>
  )
}

/** Only the segments that the voice or a turn concerns are drawn again. */
const LazySegment = (inputs: BookSegmentProps) =>
  useMemo(() => <BookSegment {...inputs} />, Object.values(inputs))

type Keyed<Entry> = Entry & { key: string }

function bySegment<Entry extends { at: number }>(prefix: string, entries: readonly Entry[] = []) {
  const found = new Map<number, Keyed<Entry>[]>()
  entries.forEach((entry, index) => {
    const keyed = { ...entry, key: prefix + index }
    const others = found.get(entry.at)
    if (others) others.push(keyed)
    else found.set(entry.at, [keyed])
  })
  return found
}
