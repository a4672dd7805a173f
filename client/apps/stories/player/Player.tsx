import { useEffect, useRef, useState } from 'preact/hooks'
import { useStore } from '../../../core/platform/store'
import { BookPlayer } from './BookPlayer'
import { isBookStory } from './casting'
import { NotPlayableYet, Opening } from './Opening'
import type { PlayerProps } from './props'
import { openSession } from './session'

/** A story on the whole screen. */
export default function Player(props: PlayerProps) {
  const { id, source, initialAutoPlay, initialKid, initialLight } = props
  // Every opening starts anew, with a report of its own.
  const opening = JSON.stringify([id, source, initialAutoPlay, initialKid, initialLight])
  return <OpenStory key={opening} {...props} />
}

function OpenStory(props: PlayerProps) {
  const { id, source = 'other', initialKid = false, ofDayId, onClose } = props
  const isNextPlanned = useRef(false)
  const [session] = useState(() =>
    openSession({ id, source, isOfDay: id === ofDayId, isNextPlanned: () => isNextPlanned.current }),
  )
  const { story, isMissing, note } = useStore(session.state)

  useEffect(() => {
    void session.load()
    return session.close
  }, [session])

  if (!story) {
    // A child who waits for the next story must not get away meanwhile.
    const mayLeave = !initialKid || note !== undefined
    return (
      <Opening
        note={note}
        isMissing={isMissing}
        isNight={props.initialLight}
        onRetry={session.load}
        onClose={mayLeave ? onClose : undefined}
      />
    )
  }
  if (!isBookStory(story)) return <NotPlayableYet story={story} onClose={onClose} />
  return <BookPlayer {...props} story={story} session={session} isNextPlanned={isNextPlanned} />
}
