import { createHash } from 'node:crypto'
import type { AudioTrack, Casting, Story } from '../shared/stories/records.ts'
import { libraryStory, narrationFile, recordedNarrations } from './library.ts'
import { playMusicBox, timesOf } from './musicBox.ts'

/** A narration that a family ordered; it is ready after the app has looked at its story a few times. */
export type Order = { track: AudioTrack; looks: number; fails: boolean }

const LOOKS_QUEUED = 2

export async function newOrder(story: Story, casting: Casting, fails: boolean): Promise<Order> {
  const [recorded] = await recordedNarrations(story.id)
  const { marks, words, ms, introMs } = recorded ?? timesOf(story.segments)
  const id = `${story.id}.${hashOf(casting)}`
  return { track: { ...casting, id, status: 'ready', marks, words, ms, introMs }, looks: 0, fails }
}

export function trackAsItStands({ track, looks, fails }: Order): AudioTrack {
  if (looks >= LOOKS_QUEUED && !fails) return track
  const { id, mode, reader, parts } = track
  return { id, mode, reader, parts, status: looks >= LOOKS_QUEUED ? 'failed' : 'queued' }
}

function hashOf({ mode, reader, parts }: Casting) {
  const roles = Object.entries(parts).sort(([one], [other]) => (one < other ? -1 : 1))
  return createHash('sha1')
    .update(JSON.stringify([mode, reader, roles]))
    .digest('hex')
    .slice(0, 12)
}

/** The sound of a narration: as recorded, whoever was asked to read, else the tune of a music box. */
export async function soundOf(trackId: string, ownStory: (id: string) => Story | undefined) {
  const storyId = trackId.split('.')[0] ?? ''
  const [recorded] = await recordedNarrations(storyId)
  const file = recorded && ((await narrationFile(trackId)) ?? (await narrationFile(recorded.id)))
  if (file) return { bytes: file, type: 'audio/mp4' }
  const story = ownStory(storyId) ?? (await libraryStory(storyId))
  return story && { bytes: tuneOf(story), type: 'audio/wav' }
}

const TUNES_KEPT = 4
const tunes = new Map<string, Uint8Array<ArrayBuffer>>()

/** Players ask for a sound piece by piece, so the last tunes are kept. */
function tuneOf({ id, segments }: Story) {
  const tune = tunes.get(id) ?? playMusicBox(timesOf(segments))
  tunes.delete(id)
  tunes.set(id, tune)
  for (const oldest of [...tunes.keys()].slice(0, -TUNES_KEPT)) tunes.delete(oldest)
  return tune
}
