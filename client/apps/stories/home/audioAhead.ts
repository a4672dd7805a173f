import type { OwnStory } from '../../../../shared/stories/records'
import { fetchStory } from '../content/reads'
import { readyAudio } from '../content/tales'
import { prefetchAudio } from '../media/narrationFiles'

/** Fetches the narration of a story, on Wi-Fi only. */
export async function fetchAudioAhead(storyId: string, own?: OwnStory) {
  const track = readyAudio(own ?? (await fetchStory(storyId)))
  if (track?.status === 'ready') prefetchAudio(track.id, true, track.v)
}
