import { useEffect, useRef, useState } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { useStore } from '../../../core/platform/store'
import { lazyScreen } from '../../../kit/lazyScreen'
import { useNoOffers } from '../../../kit/offers'
import { cachedOwnStory, cachedStory } from '../content/copies'
import { savedEntry } from '../content/saved'
import { findStorySummary } from '../content/tales'

import { BookPlayer } from './BookPlayer'
import type { KnownCover } from './book/ComingBook'
import { useKidLock } from './book/kidLock'
import { placeMarkOf } from './book/placeMarks'
import { Opening } from './Opening'
import type { PlayerProps } from './props'
import { openSession } from './session'
import { isBookStory } from './state'

const PlayPlayer = lazyScreen(() => import('./PlayPlayer'))

/** A story on the whole screen. */
export default function Player(props: PlayerProps) {
  const { id, source, initialAutoPlay, initialKid, initialLight } = props
  // Every opening starts anew, with a report of its own.
  const opening = JSON.stringify([id, source, initialAutoPlay, initialKid, initialLight])
  return <OpenStory key={opening} {...props} />
}

function OpenStory(props: PlayerProps) {
  const { id, source = 'other', ofDayId } = props
  const isNextPlanned = useRef(false)
  const [session] = useState(() =>
    openSession({ id, source, isOfDay: id === ofDayId, isNextPlanned: () => isNextPlanned.current }),
  )
  const { story, isMissing, note } = useStore(session.state)
  const [isKid, setKid] = useState(props.initialKid ?? false)

  useEffect(() => {
    void session.load()
    return session.close
  }, [session])

  const isPlay = story ? !isBookStory(story) : props.more?.some((one) => one.id === id)
  const hasStage = useStage(isPlay)
  if (story && isPlay && hasStage) return <PlayPlayer {...props} story={story} session={session} />
  if (!story || isPlay) {
    return (
      <ComingStory
        player={props}
        story={story}
        isKid={isKid}
        onKid={setKid}
        note={note}
        isMissing={isMissing}
        isNight={props.initialLight}
        onRetry={session.load}
      />
    )
  }
  return (
    <BookPlayer {...props} initialKid={isKid} story={story} session={session} isNextPlanned={isNextPlanned} />
  )
}

/** Fetches the stage of a play story while the story itself comes. One that can't be had says so in its own place. */
function useStage(isWanted = false): boolean {
  const [hasAnswered, setAnswered] = useState(false)
  useEffect(() => {
    if (isWanted) void quietly(PlayPlayer.warm).then(() => setAnswered(true))
  }, [isWanted])
  return hasAnswered
}

type ComingStoryProps = {
  player: PlayerProps
  /** It is there; only its stage is still on its way. */
  story?: Story
  isKid: boolean
  onKid: (isOn: boolean) => void
  note?: string
  isMissing: boolean
  isNight?: boolean
  onRetry: () => void
}

/** A child who waits for the next story is kept with it; a parent can leave, or unlock it first. */
function ComingStory({ player, story, isKid, onKid, ...state }: ComingStoryProps) {
  const { id, initialAutoPlay, onClose } = player
  const [cover] = useState(() => knownCover(player))
  const [isStarted] = useState(() => initialAutoPlay || placeMarkOf(id) !== undefined)
  const kid = useKidLock(isKid, onKid)
  useNoOffers(kid.isOn || Boolean(state.isNight))
  return <Opening {...state} cover={cover ?? story} isStarted={isStarted} kid={kid} onClose={onClose} />
}

const knownCover = ({ id, tales = [], more, aliases }: PlayerProps): KnownCover | undefined =>
  cachedStory(id) ??
  savedEntry(id)?.story ??
  cachedOwnStory(id) ??
  findStorySummary({ stories: tales, play: more, aliases }, id) ??
  undefined
