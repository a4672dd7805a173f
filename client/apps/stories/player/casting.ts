import type { AudioTrack, Casting, CastMember, Story } from '../../../../shared/stories/records'
import { DEFAULT_READER, type NamedVoice } from '../voices/voices'
import { isBookStory } from './state'

export const DEFAULT_CASTING: Casting = { mode: 'narrator', reader: DEFAULT_READER, parts: {} }

/** Who reads a story that nobody has read yet: a book gets a voice for each role. */
export const defaultCastingFor = (story: Pick<Story, 'format'>): Casting =>
  isBookStory(story) ? { ...DEFAULT_CASTING, mode: 'roles' } : DEFAULT_CASTING

export const castingOf = ({ mode, reader, parts }: AudioTrack): Casting => ({
  mode: mode === 'roles' ? 'roles' : 'narrator',
  reader,
  parts: parts ?? {},
})

/** Whether somebody other than the usual storyteller reads. */
export const hasFamilyVoice = (casting: Casting) =>
  casting.reader !== DEFAULT_READER || Object.keys(casting.parts).length > 0

/** The heroes of the family whose voice was recorded. */
export const familyVoices = (people: CastMember[]): NamedVoice[] =>
  people.filter(({ kind, sample }) => kind === 'hero' && sample).map(({ id, name }) => ({ id, name }))

/** The heroes of a story who speak and have no family voice themselves. */
export function speakingRoles(story: Story, family: NamedVoice[]): NamedVoice[] {
  const own = new Set(family.map(({ id }) => id))
  const speaking = new Set(story.segments.flatMap(({ speaker, soundOnly }) => (soundOnly ? [] : speaker)))
  return (story.cast ?? [])
    .filter(({ id, kind }) => kind === 'hero' && !own.has(id) && speaking.has(id))
    .map(({ id, name }) => ({ id, name }))
}
