/** What a family has heard, and how far it is with each series. */

import { stringsOf } from '../../../core/platform/outside'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { createNotifier, savedStore } from '../../../core/platform/store'

const LONGEST_HEARD = 300
const SERIAL_KEY = 'stories.serial'

const heardStories = savedStore('stories.heard', stringsOf, [])

/** Stories and parts that were heard, newest first. */
export const heardIds = (): string[] => heardStories.get()

export const markHeard = (id: string) =>
  heardStories.set([id, ...heardIds().filter((other) => other !== id)].slice(0, LONGEST_HEARD))

type InSeries = { id: string; series?: { parts: readonly { id: string }[] } }

/** The part to play next; a series that was heard through begins again. */
export const nextPartId = (story: InSeries, heard: readonly string[] = heardIds()): string =>
  story.series?.parts.find((part) => !heard.includes(part.id))?.id ?? story.id

export const heardPartCount = (story: InSeries, heard: readonly string[]): number =>
  story.series?.parts.filter((part) => heard.includes(part.id)).length ?? 0

/** The series that the family is in the midst of, the one heard last first. */
export function firstSeriesInProgress<Tale extends InSeries>(
  stories: readonly Tale[],
  heard: readonly string[],
): Tale | null {
  for (const id of heard) {
    const story = stories.find((item) => item.series?.parts.some((part) => part.id === id))
    if (story && heardPartCount(story, heard) < (story.series?.parts.length ?? 0)) return story
  }
  return null
}

const serialChanges = createNotifier()

/** The own story whose sequel is offered next. */
export const serialStoryId = (): string | null => safeGet(SERIAL_KEY)
export const serialStory = { get: serialStoryId, on: serialChanges.on }
export const setSerialStory = (id?: string | null) => {
  if (id) safeSet(SERIAL_KEY, id)
  else safeRemove(SERIAL_KEY)
  serialChanges.notify()
}
