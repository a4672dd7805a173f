import { useEffect, useRef, useState } from 'preact/hooks'
import { useStore } from '../../../core/platform/store'
import { BookPlayer } from './BookPlayer'
import { isBookStory } from './casting'
import type { PlayerInputs } from './inputs'
import { NotPlayableYet, Opening } from './Opening'
import { openSession } from './session'

/** A story on the whole screen. */
export function Player(inputs: PlayerInputs) {
  const { id, source, initialAutoPlay, initialKid, initialLight } = inputs
  // Every opening starts anew, with a report of its own.
  const opening = JSON.stringify([id, source, initialAutoPlay, initialKid, initialLight])
  return <OpenStory key={opening} {...inputs} />
}

function OpenStory(inputs: PlayerInputs) {
  const { id, source = 'other', initialKid = false, ofDayId, onClose } = inputs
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
        isNight={inputs.initialLight}
        onRetry={session.load}
        onClose={mayLeave ? onClose : undefined}
      />
    )
  }
  if (!isBookStory(story)) return <NotPlayableYet story={story} onClose={onClose} />
  return <BookPlayer {...inputs} story={story} session={session} isNextPlanned={isNextPlanned} />
}

export default Player
