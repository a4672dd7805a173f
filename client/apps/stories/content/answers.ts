/**
 * What the service says, and what this device kept of it, is looked at here, once, as it comes in. A single
 * story that can't be read is left out. The service leaves empty lists out; here they come back.
 */

import type {
  CastMember,
  LibraryStory,
  OwnStory,
  Segment,
  Story,
  StoryLanguage,
  StoryLibrary,
  StoryMark,
  StoryStyle,
  StoryWorld,
  StyleList,
} from '../../../../shared/stories/records'
import { isRecord, listOf } from '../../../core/platform/outside'

/** The record that an answer claims to be; nothing when it can't be read as one. */
export type Reader<Answer> = (answer: unknown) => Answer | undefined

/**
 * The check runs before the lists are filled in, so it has to accept a story whose segments are
 * missing.
 */
export const storyOf: Reader<Story> = (answer) => (isStory(answer) ? storyWithLists(answer) : undefined)

/**
 * Any record passes, even one without stories, which then gets an empty list. A missing play stays
 * missing instead of becoming empty.
 */
export const libraryOf: Reader<StoryLibrary> = (answer) => {
  if (!isLibrary(answer)) return undefined
  return {
    ...answer,
    stories: soundOnes(answer.stories).map(libraryStoryWithLists),
    ...(answer.play && { play: soundOnes(answer.play).map(libraryStoryWithLists) }),
  }
}

/**
 * Stricter than the library: without a string id there is no world at all. Missing versions or
 * cast become empty lists.
 */
export const worldOf: Reader<StoryWorld> = (answer) => {
  if (!isWorld(answer)) return undefined
  const { versions, cast, play } = answer
  return {
    ...answer,
    versions: soundOnes(versions).map(seriesWithParts),
    cast: soundOnes(cast),
    ...(play && { play: soundOnes(play) }),
  }
}

/**
 * Undefined means that the answer is no list, and copies.ts then drops a kept copy or fails the
 * request; an empty list is a valid answer.
 */
export const ownStoriesOf: Reader<OwnStory[]> = (answer) =>
  Array.isArray(answer) ? answer.filter(isOwnStory).map(storyWithLists) : undefined
export const castOf: Reader<CastMember[]> = (answer) =>
  Array.isArray(answer) ? answer.filter(isMember) : undefined
export const marksOf: Reader<StoryMark[]> = (answer) =>
  Array.isArray(answer) ? answer.filter(isMark) : undefined

export const stylesOf: Reader<StyleList> = (answer) =>
  isStyleList(answer) ? { ...answer, styles: listOf(answer.styles).filter(isStyle) } : undefined
/**
 * Builds a new record with langs alone, so other fields of the answer don't get through, unlike in
 * the readers that spread it.
 */
export const langsOf: Reader<{ langs: StoryLanguage[] }> = (answer) =>
  isRecord(answer) ? { langs: listOf(answer.langs).filter(isStoryLanguage) } : undefined

/**
 * Only the id is tested, though the compiler then takes the value for the full type; the same goes
 * for the checks below and their one field.
 */
const hasId = (value: unknown): value is { id: string } => isRecord(value) && typeof value.id === 'string'
/** Those of a list that can be told apart; none when there is no list. */
const soundOnes = <Item>(list: Item[] | undefined): Item[] => (Array.isArray(list) ? list.filter(hasId) : [])
const isMember = (value: unknown): value is CastMember => hasId(value)
const isMark = (value: unknown): value is StoryMark => isRecord(value) && typeof value.storyId === 'string'
const isLibrary = (value: unknown): value is StoryLibrary => isRecord(value)
const isWorld = (value: unknown): value is StoryWorld => hasId(value)
const isStyleList = (value: unknown): value is StyleList => isRecord(value)
const isStyle = (value: unknown): value is StoryStyle => isRecord(value) && typeof value.key === 'string'
const isStoryLanguage = (value: unknown): value is StoryLanguage =>
  isRecord(value) && typeof value.lang === 'string'
const isSegment = (value: unknown): value is Segment => isRecord(value) && typeof value.text === 'string'
const isText = (value: unknown) => Array.isArray(value) && value.every(isSegment)
/**
 * One bad segment rejects the whole story: [{ text: 'a' }, { text: 3 }] fails, while an empty or
 * missing list passes, since every holds for no items.
 */
const isStory = (value: unknown): value is Story =>
  isRecord(value) && typeof value.id === 'string' && isText(value.segments ?? [])
const isOwnStory = (value: unknown): value is OwnStory => isStory(value)

const storyWithLists = <Kind extends Story>(story: Kind): Kind => ({
  ...taleWithLists(story),
  segments: story.segments ?? [],
})

/**
 * The reason is copied only when there is one, so a story without it gains no empty field.
 */
function libraryStoryWithLists(story: LibraryStory): LibraryStory {
  const { why } = story
  return { ...taleWithLists(story), ...(why && { why: { ...why, topics: why.topics ?? [] } }) }
}

/**
 * The world is spread last, so that its filled-in copy replaces the one that came along with the
 * tale.
 */
function taleWithLists<Tale extends Pick<LibraryStory | Story, 'series' | 'world'>>(tale: Tale): Tale {
  const { world } = tale
  return {
    ...seriesWithParts(tale),
    ...(world && { world: { ...world, faces: world.faces ?? [], versions: world.versions ?? [] } }),
  }
}

/**
 * Copies instead of changing the tale it was given; one without a series comes back as the same
 * object.
 */
const seriesWithParts = <Tale extends { series?: { parts: unknown[] } }>(tale: Tale): Tale =>
  tale.series ? { ...tale, series: { ...tale.series, parts: tale.series.parts ?? [] } } : tale
