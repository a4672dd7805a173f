/** A play story with its voice: the stage says one line at a time, and the child does the rest. */
import { useEffect, useRef } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import { useStore } from '../../../core/platform/store'
import { useNoOffers } from '../../../kit/offers'
import { hasFamilyVoice } from './casting'
import { PlayView } from './games/PlayView'
import { usePlayPictures } from './pictures'
import type { PlayerProps } from './props'
import type { Session } from './session'
import { marksOf } from './state'

type PlayPlayerProps = PlayerProps & { story: Story; session: Session }

export default function PlayPlayer({ story, session, more = [], onClose, onOpen, onEnd }: PlayPlayerProps) {
  const { voice, report } = session
  const { track, playback, span, note, casting } = useStore(session.state)
  const marks = marksOf(track)
  const canSpeak = playback !== undefined && !playback.wait && marks !== undefined
  // A child is faster than the narration: what it missed is said as soon as it can be.
  const missed = useRef<number>(undefined)
  useEffect(() => {
    if (!canSpeak || missed.current === undefined) return
    voice.from(missed.current, true)
    missed.current = undefined
  }, [canSpeak])
  useNoOffers(true)
  return (
    <PlayView
      s={story}
      {...usePlayPictures(story)}
      line={span.line}
      part={span.part}
      playing={playback?.playing ?? false}
      ready={canSpeak && note === undefined}
      lines={marks?.length}
      onLine={(line) => {
        missed.current = marks ? undefined : line
        voice.from(line, true)
      }}
      onStop={() => {
        missed.current = undefined
        voice.pause()
        voice.hush()
      }}
      more={more}
      // The child stays locked in while the next story comes.
      onOpen={(id) => onOpen?.(id, more.find((other) => other.id === id)?.title, { kid: true })}
      onClose={onClose}
      onProgress={report.progress}
      onEnd={() => {
        report.finish()
        onEnd?.(story.id, { kid: true, familyVoice: hasFamilyVoice(casting) })
      }}
    />
  )
}
