/** Where each story was left: the segment that opened the page, and the page within that segment. */

import { listOf } from '../../../../core/platform/outside'
import { savedStore } from '../../../../core/platform/store'

type PlaceMark = [story: string, segment: number, offset: number]

const KEPT = 40

const placeMarks = savedStore<PlaceMark[]>(
  'stories.marks',
  (stored) => listOf(stored).filter(isPlaceMark),
  [],
)

export const readPlaceMarks = (): PlaceMark[] => placeMarks.get()

export const placeMarkOf = (story: string): PlaceMark | undefined =>
  readPlaceMarks().find(([id]) => id === story)

/** Keeps the place, newest first; the very start of a story is no place to keep. */
export function savePlaceMark(story: string, segment: number, offset: number) {
  const before = readPlaceMarks()
  const others = before.filter(([id]) => id !== story)
  const isStart = segment === 0 && offset === 0
  if (isStart && others.length === before.length) return
  const marks: PlaceMark[] = isStart ? others : [[story, segment, offset], ...others]
  placeMarks.set(marks.slice(0, KEPT))
}

function isPlaceMark(entry: unknown): entry is PlaceMark {
  return (
    Array.isArray(entry) && typeof entry[0] === 'string' && isPlaceNumber(entry[1]) && isPlaceNumber(entry[2])
  )
}

const isPlaceNumber = (value: unknown) => Number.isInteger(value) && Number(value) >= 0
