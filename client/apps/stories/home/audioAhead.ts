import type { OwnStory } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { fetchStory } from '../content/reads'
import { readyAudio } from '../content/tales'
import { prefetchAudio } from '../player/engine/files'

/** Fetches the narration of a story, on Wi-Fi only. */
export const fetchAudioAhead = (storyId: string, own?: OwnStory) =>
  quietly(async () => {
    const track = readyAudio(own ?? (await fetchStory(storyId)))
    if (track?.status === 'ready') prefetchAudio(track.id, true, track.v)
  })
