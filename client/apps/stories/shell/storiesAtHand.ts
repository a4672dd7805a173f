import { useEffect } from 'preact/hooks'
import type { OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { MOST_FACES, prefetchCovers } from '../art/loaded'

/** Brings the covers in ahead of the finger, and finished own stories onto the phone. */
export function useStoriesAtHand(library: StoryLibrary | undefined, own: OwnStory[]) {
  useEffect(() => {
    if (!library) return
    const { ofDay, play = [], stories } = library
    const first = stories.find((story) => story.id === ofDay)
    const faces = stories.flatMap((story) => story.world?.faces.slice(0, MOST_FACES) ?? [])
    void prefetchCovers([
      first?.art,
      ...stories.map(({ art }) => art),
      ...faces,
      ...play.map(({ art }) => art),
    ])
  }, [library])

  useEffect(() => {
    if (isNative()) void quietly(async () => (await import('../content/offline')).finishSavings())
  }, [])

  useEffect(() => {
    if (own.length === 0) return
    void prefetchCovers(
      own.map(({ art }) => art),
      true,
    )
    if (!isNative()) return
    let isStopped = false
    void keepOnPhone(own, () => isStopped)
    return () => {
      isStopped = true
    }
  }, [own])
}

async function keepOnPhone(own: OwnStory[], isStopped: () => boolean) {
  const { autoSaveOwnStory } = await import('../content/offline')
  for (const story of own) {
    if (isStopped()) return
    const track = story.audio?.find(({ status }) => status === 'ready')
    if (story.mine && !story.drawing && track) await autoSaveOwnStory(story, track).catch(() => {})
  }
}
