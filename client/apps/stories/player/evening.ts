/** How the evening goes on after this story. */

import { useRef, useState } from 'preact/hooks'
import type { LibraryStory, SeriesPart, Story, StoryLibrary } from '../../../../shared/stories/records'
import { savedChoice, useStore } from '../../../core/platform/store'
import { type HistoryEntry, useReadingHistory } from '../content/history'
import { resolveAlias } from '../content/tales'
import { useAutoNext } from './preferences'

/** Stories finished this long before the player opened belong to the same evening. */
const EVENING_WINDOW_MS = 21_600_000

export type EveningInputs = {
  story: Story
  history: HistoryEntry[]
  /** When the player opened, in ms. */
  openedAt: number
  /** The parent's limit: "1", "2", "3", or nothing. */
  limit: string
  tales: LibraryStory[]
  aliases?: StoryLibrary['aliases']
  /** This story is over, so it is counted already. */
  isAtEnd: boolean
  /** The story that follows may open by itself. */
  goesOn: boolean
}

export type Evening = {
  finished: number
  limit: number
  /** How many stories were heard, once that is the limit. */
  enough: number | undefined
  nextPart: SeriesPart | undefined
  next: LibraryStory | undefined
  /** Another story will open by itself. */
  isNextPlanned: boolean
}

export function planEvening(inputs: EveningInputs, now = Date.now()): Evening {
  const { story, history, openedAt, tales, isAtEnd, goesOn } = inputs
  const done = history.filter((entry) => entry.done)
  // An end that lies ahead was noted by a clock that ran ahead itself.
  const isTonight = ({ at, doneAt = at }: HistoryEntry) =>
    doneAt <= now && openedAt - doneAt < EVENING_WINDOW_MS
  const tonight = new Set(done.filter(isTonight).map(({ id }) => id))
  // The history learns of this story's end a moment late, when the next one would be announced already.
  if (isAtEnd) tonight.add(story.id)
  const finished = tonight.size
  const limit = Number(inputs.limit) || 0
  const enough = limit > 0 && finished >= limit ? finished : undefined

  const aliases = { aliases: inputs.aliases }
  const heard = new Set(done.map((entry) => resolveAlias(aliases, entry.id)))
  const next = nextOf(tales, story.id, heard)
  const nextPart = story.series?.parts[story.series.part]

  const mayContinue = limit === 0 || finished + (isAtEnd ? 0 : 1) < limit
  return {
    finished,
    limit,
    enough,
    nextPart,
    next: enough === undefined ? next : undefined,
    isNextPlanned: goesOn && mayContinue && Boolean(nextPart ?? next),
  }
}

type Offered = { id: string; series?: { parts: { id: string }[] } }

/** The first story that this family hasn't heard, outside the series that is open now. */
export function nextOf<Story extends Offered>(
  stories: readonly Story[],
  current: string,
  heard: ReadonlySet<string>,
): Story | undefined {
  return stories.find(
    (story) =>
      story.id !== current &&
      !heard.has(story.id) &&
      !story.series?.parts.some((part) => part.id === current),
  )
}

/** The parent's limit: so many stories, or no limit. */
const eveningLimit = savedChoice<string>('stories.evening', ['1', '2', '3'], '')

type EveningSituation = Pick<EveningInputs, 'story' | 'tales' | 'aliases' | 'isAtEnd'> & {
  kid: boolean
  nightLight: boolean
  /** The player can open another story. */
  canOpen: boolean
}

/** The plan for the evening, as the parent's choices and the reading history change it. */
export function useEvening({ kid, nightLight, canOpen, ...rest }: EveningSituation) {
  const [openedAt] = useState(Date.now)
  const limit = useStore(eveningLimit)
  const history = useReadingHistory()
  const autoNext = useAutoNext()
  const goesOnAwake = kid ? autoNext.kid : autoNext.normal
  const goesOn = nightLight ? autoNext.nightlight : goesOnAwake
  // After such an end somebody sleeps here, whoever turns the light off.
  const hasEndedInTheDark = useRef(false)
  hasEndedInTheDark.current = rest.isAtEnd && (nightLight || hasEndedInTheDark.current)
  return {
    evening: planEvening({ ...rest, history, openedAt, limit, goesOn: goesOn && canOpen }),
    /** Whether the book itself may go on: under the night light that is the light's business. */
    bookGoesOn: goesOnAwake && !hasEndedInTheDark.current && !nightLight,
    lightGoesOn: autoNext.nightlight,
    choice: { value: limit, set: eveningLimit.set },
  }
}
