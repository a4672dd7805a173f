/** The service leaves empty lists out. Here they come back, so that no screen has to think of it. */

import type { LibraryStory, Story, StoryLibrary } from '../../../../shared/stories/records'

export const libraryWithLists = (library: StoryLibrary): StoryLibrary => ({
  ...library,
  stories: (library.stories ?? []).map(taleWithLists),
  ...(library.play && { play: library.play.map(taleWithLists) }),
})

export const storyWithLists = (story: Story): Story => ({
  ...taleWithLists(story),
  segments: story.segments ?? [],
})

function taleWithLists<Tale extends Pick<LibraryStory | Story, 'series' | 'world'>>(tale: Tale): Tale {
  const { series, world } = tale
  const isWhole = (!series || series.parts) && (!world || (world.faces && world.versions))
  if (isWhole) return tale
  return {
    ...tale,
    ...(series && { series: { ...series, parts: series.parts ?? [] } }),
    ...(world && { world: { ...world, faces: world.faces ?? [], versions: world.versions ?? [] } }),
  }
}
