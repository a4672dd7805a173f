import { useEffect } from 'preact/hooks'
import type { OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { isArtLoaded, MOST_FACES, missingCovers, warm, warmQueue } from '../art/loaded'

/** For browsers that don't tell when a page is idle. */
const BREATH_MS = 50

const idle = () =>
  new Promise<void>((resolve) => {
    if (typeof requestIdleCallback === 'function') requestIdleCallback(() => resolve())
    else setTimeout(resolve, BREATH_MS)
  })

const AT_ONCE = 3

/** A large library has thousands: each waits until the page has nothing else to do. */
const warmUnseen = warmQueue(AT_ONCE, false, async (url) => {
  await idle()
  if (!isArtLoaded(url)) await warm(url, 'low')
})

function warmCovers(arts: readonly (string | undefined)[], isDirect = false) {
  for (const url of missingCovers(arts, isDirect)) void warmUnseen(url)
}

/** Brings the covers in ahead of the finger, and finished own stories onto the phone. */
export function useStoriesAtHand(library: StoryLibrary | undefined, own: OwnStory[]) {
  useEffect(() => {
    if (!library) return
    const { ofDay, play = [], stories } = library
    const first = stories.find((story) => story.id === ofDay)
    const faces = stories.flatMap((story) => story.world?.faces.slice(0, MOST_FACES) ?? [])
    warmCovers([first?.art, ...stories.map(({ art }) => art), ...faces, ...play.map(({ art }) => art)])
  }, [library])

  useEffect(() => {
    if (isNative()) void quietly(async () => (await import('../content/offline')).finishSavings())
  }, [])

  useEffect(() => {
    if (own.length === 0) return
    warmCovers(
      own.map(({ art }) => art),
      true,
    )
    if (!isNative()) return
    let isStopped = false
    // When the phone has no room for one, it has none for the others.
    void quietly(() => keepOnPhone(own, () => isStopped))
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
    if (story.mine && !story.drawing && track) await autoSaveOwnStory(story, track)
  }
}
