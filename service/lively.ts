import type { Scene, Story, StorySound, WordSound } from '../shared/stories/records.ts'
import { recordsIn } from './records.ts'

/** What in a story moves, sounds or answers a finger. Its languages share all but the words. */
type Lively = {
  /** The cover moves. */
  anim?: boolean
  sounds?: StorySound[]
  words?: Record<string, WordSound[]>
  /** By the picture of the scene. */
  scenes?: Record<string, Partial<Scene>>
}

const livelyRecord = recordsIn<Record<string, Lively>>('.')

export async function withLife(story: Story): Promise<Story> {
  const lively = (await livelyRecord('lively'))?.[story.id.replace(/-\w+$/, '')]
  if (!lively) return story
  const { anim, sounds, words, scenes } = lively
  return {
    ...story,
    anim,
    sounds,
    words: words?.[story.lang],
    scenes: story.scenes?.map((scene) => ({ ...scene, ...scenes?.[scene.art ?? ''] })),
  }
}
