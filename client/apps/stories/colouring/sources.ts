/** The pictures of a story that can become colouring pages. */

import type { CastMember, ColoringSubject, Story } from '../../../../shared/stories/records'
import { inTime } from '../../../core/platform/jobs'
import { portraitUrl } from '../content/links'
import { fetchWorld } from '../content/worlds'
import { artUrl } from '../media/addresses'

/** A child who waits for its pictures can do without the world's heroes. */
const WORLD_MS = 4_000

export type ColoringSource = {
  src: ColoringSubject
  title: string
  thumb: string | null
  /** A portrait. */
  hero?: boolean
  /** A picture of a family's own story. */
  mine?: boolean
}

type StoryPictures = Pick<Story, 'art' | 'scenes' | 'title' | 'mine'>

/** The cover and the scenes, each picture once. */
export function storyArtSources(story: StoryPictures): ColoringSource[] {
  const arts = [story.art, ...(story.scenes ?? []).map((scene) => scene.art)]
  return [...new Set(arts)].flatMap((art) =>
    art
      ? [{ src: { art }, title: story.title, thumb: artUrl(art, 'still', story.mine), mine: story.mine }]
      : [],
  )
}

/** The heroes first, then the story's pictures; a world that can't be had only costs its heroes. */
export async function coloringSourcesForStory(
  story: StoryPictures & Pick<Story, 'cast' | 'faces' | 'world'>,
  cast: readonly CastMember[],
  age: number,
): Promise<ColoringSource[]> {
  const inStory = new Set(story.cast?.map(({ id }) => id))
  const heroes = cast
    .filter((member) => member.portrait && inStory.has(member.id))
    .map((member) => ({
      src: { cast: member.id },
      title: member.name,
      thumb: portraitUrl(member),
      hero: true,
    }))
  const portraits = [...heroes, ...(story.faces ?? []).map(portraitSource)]
  if (portraits.length === 0 && story.world) portraits.push(...(await worldPortraits(story.world.id, age)))
  return [...portraits, ...storyArtSources(story)]
}

const portraitSource = ({ portrait, name }: { portrait: string; name: string }) => ({
  src: { art: portrait },
  title: name,
  thumb: artUrl(portrait),
  hero: true,
  mine: false,
})

async function worldPortraits(worldId: string, age: number) {
  try {
    const world = await inTime(fetchWorld(worldId, age), WORLD_MS, undefined)
    return (world?.cast ?? []).flatMap(({ portrait, name }) =>
      portrait ? [portraitSource({ portrait, name })] : [],
    )
  } catch {
    return []
  }
}
