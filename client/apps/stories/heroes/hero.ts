/** What a card says about a member of the cast, and what of it the service is told. */

import type { CastFields, CastMember } from '../../../../shared/stories/records'
import type { NewMember } from '../content/cast'
import { likedTopics } from '../content/kids'
import { isKidRole, type StoryTopic } from '../content/vocabulary'
import { defaultVoiceOf } from '../voices/presets'

type Kind = CastMember['kind']

export type HeroFields = {
  name: string
  role: string
  look: string
  traits: string
  born: string
  likes: StoryTopic[]
  /** A ready-made voice; empty for the one that comes with the role. */
  voice: string
}

export const fieldsOf = (edit: CastMember | NewMember): HeroFields => {
  const known: Partial<CastMember> = edit
  return {
    name: known.name ?? '',
    role: known.role ?? (edit.kind === 'hero' ? 'girl' : ''),
    look: known.look ?? '',
    traits: known.traits ?? '',
    born: known.born ?? '',
    likes: likedTopics(known),
    voice: known.voice ?? '',
  }
}

/** Every field is written each time, so that none outlives a change of role. */
export function bodyOf(kind: Kind, fields: HeroFields, saved?: CastMember) {
  const { name, role, look, traits, born, likes, voice } = fields
  const isHero = kind === 'hero'
  const isKid = isHero && isKidRole(role)
  return {
    kind,
    name: name.trim(),
    role: isHero ? role : null,
    traits: traits.trim() || null,
    look: (isHero && look.trim()) || null,
    born: (isKid && born) || null,
    voice: (isHero && voice !== defaultVoiceOf(role) && voice) || null,
    // A member that knows of no likes is no child of this app's own.
    ...((!saved || saved.likes) && { likes: isKid ? likes : [] }),
  } satisfies Required<Omit<CastFields, 'likes'>> & CastFields
}

/** The words that a portrait is drawn from. */
export const describedBy = (kind: Kind, { look, traits }: { look?: string | null; traits?: string | null }) =>
  (kind === 'hero' ? look : traits) ?? ''

/** A portrait follows the words: it is drawn when there is none yet, or when they have changed. */
export function needsPortrait(kind: Kind, fields: HeroFields, saved?: CastMember): boolean {
  const words = describedBy(kind, fields)
  return words.trim() !== '' && (!saved?.portrait || describedBy(kind, saved) !== words)
}

/** Whose examples stand in the empty fields. */
export function roleGroup(role: string): 'kid' | 'adult' | 'pet' | 'toy' | 'someone' {
  if (role === 'pet' || role === 'toy') return role
  if (['girl', 'boy', 'sister', 'brother'].includes(role)) return 'kid'
  return ['mom', 'dad', 'grandma', 'grandpa'].includes(role) ? 'adult' : 'someone'
}
