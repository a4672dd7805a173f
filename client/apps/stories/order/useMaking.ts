/*
 * Asks the service for a story every three seconds and derives from each fresh copy how far its
 * voice and pictures are. The order's answer serves until the first copy arrives. Once `madeState`
 * calls the story settled, the asking stops, and a story with a ready track is handed to the
 * offline store.
 */
import { useEffect, useState } from 'preact/hooks'
import type { OwnStory, Story } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { orderEvent } from '../../../core/reports/usage'
import { fetchStory } from '../content/reads'
import { prefetchAudio } from '../media/narrationFiles'
import { madeState } from './making'

const LOOK_EVERY_MS = 3_000

export type Making = NonNullable<ReturnType<typeof useMaking>>

/** Follows a story that has its text until its voice and its pictures are there. */
export function useMaking(answer: OwnStory | undefined) {
  const [latest, setLatest] = useState<OwnStory>()
  const story = latest ?? answer
  const state = story && madeState(story, story.audio?.[0]?.status)
  const isSettled = state?.isSettled ?? false
  const track = story?.audio?.find(({ status }) => status === 'ready')

  const id = answer?.id
  useEffect(() => {
    if (!id || isSettled) return
    let isGone = false
    const timer = setInterval(async () => {
      const fresh = await quietly(() => fetchStory(id))
      // A request may end after the cleanup, and a failed one brings nothing; in both cases the
      // last known story stays.
      if (fresh && isOwn(fresh) && !isGone) setLatest(fresh)
    }, LOOK_EVERY_MS)
    return () => {
      isGone = true
      clearInterval(timer)
    }
  }, [id, isSettled])

  useEffect(() => {
    if (track) prefetchAudio(track.id, false, track.v)
  }, [track?.id, track?.v])

  // Settled is not enough: the event is reported only if voice, cover and scenes are each done.
  const isWhole = isSettled && [state?.voice, state?.cover, state?.scenes].every((step) => step === 'done')
  useEffect(() => {
    if (isWhole) orderEvent('ready')
  }, [isWhole])
  useEffect(() => {
    if (!isSettled || !story || !track) return
    void quietly(async () => (await import('../content/offline')).autoSaveOwnStory(story, track))
  }, [isSettled, track?.id, track?.v])

  return story && state ? { story, ...state } : undefined
}

const isOwn = (story: Story): story is OwnStory => story.mine === true
