import type { StoryLibrary, StoryMark } from '../../../../shared/stories/records'
import { resolveAlias } from '../content/tales'
import type { MarkPatch } from '../player/book/props'

/** Every mark that a story was given, its earlier ids included. */
export const marksOfStory = (marks: StoryMark[], library: StoryLibrary | undefined, storyId: string) =>
  marks.filter((mark) => resolveAlias(library, mark.storyId) === resolveAlias(library, storyId))

/** What a family thinks of a story, under whichever id it said so. */
export function opinionOf(marks: StoryMark[], library: StoryLibrary | undefined, storyId: string) {
  const given = marksOfStory(marks, library, storyId)
  const own = given.find((mark) => mark.storyId === storyId) ?? given[0]
  return own && { ...own, fav: given.some(({ fav }) => fav) }
}

export function markOf(marks: StoryMark[], storyId: string): StoryMark {
  return marks.find((mark) => mark.storyId === storyId) ?? { storyId, fav: false }
}

/** A new favourite goes to the front of the shelf; any other change leaves the mark in its place. */
export function changedMarks(marks: StoryMark[], storyId: string, change: MarkPatch): StoryMark[] {
  const next = { ...markOf(marks, storyId) }
  if (change.score !== undefined) next.score = change.score
  if (change.fav !== undefined) next.fav = change.fav
  if (change.fav) return [next, ...marks.filter((mark) => mark.storyId !== storyId)]
  return replaced(marks, next)
}

/** Takes a refused change back, field by field: a later change that went through stays. */
export function undoneMarks(marks: StoryMark[], before: StoryMark, change: MarkPatch): StoryMark[] {
  const next = { ...markOf(marks, before.storyId) }
  if (change.score !== undefined && next.score === change.score) next.score = before.score
  if (change.fav !== undefined && next.fav === change.fav) next.fav = before.fav
  return replaced(marks, next)
}

function replaced(marks: StoryMark[], next: StoryMark): StoryMark[] {
  const isKnown = marks.some((mark) => mark.storyId === next.storyId)
  return isKnown ? marks.map((mark) => (mark.storyId === next.storyId ? next : mark)) : [...marks, next]
}
