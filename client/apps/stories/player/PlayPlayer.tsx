/** A play story with its voice: the stage says one line at a time, and the child does the rest. */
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
  useNoOffers(true)
  return (
    <PlayView
      s={story}
      {...usePlayPictures(story)}
      line={span.line}
      part={span.part}
      playing={playback?.playing ?? false}
      ready={playback !== undefined && !playback.wait && marks !== undefined && note === undefined}
      lines={marks?.length}
      onLine={(line) => voice.from(line, true)}
      onStop={() => {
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
