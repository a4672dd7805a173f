/** The family's own children among its heroes: who they are, and how old. */

import type { CastMember } from '../../../../shared/stories/records'
import { clamp } from '../../../core/platform/numbers'
import { translate, translatePlural } from '../../../core/text/catalogue'
import { babyAgeLabel } from '../../../core/text/labels'
import { isKidRole, STORY_TOPICS } from './vocabulary'

const YOUNGEST = 2
const OLDEST = 7
export const STORY_AGES = Array.from({ length: OLDEST - YOUNGEST + 1 }, (_, years) => YOUNGEST + years)

export const kidsOf = (cast: readonly CastMember[]): CastMember[] =>
  cast.filter((member) => member.kind === 'hero' && isKidRole(member.role) && !member.world && !member.tale)

export const firstKid = (cast: readonly CastMember[]): CastMember | null => kidsOf(cast)[0] ?? null

export function heroLabel(member: Pick<CastMember, 'name' | 'role'>): string {
  if (member.name) return member.name
  return isKidRole(member.role) ? translate(`st.role.${member.role}`) : ''
}

export const likedTopics = ({ likes = [] }: Pick<CastMember, 'likes'>) =>
  likes.flatMap((like) => STORY_TOPICS.find((topic) => topic === like) ?? [])

export function kidAgeText(born: string): string {
  const years = ageInYears(born)
  return years >= 1 ? translatePlural('vac.age.years', years) : babyAgeLabel(born)
}

/** The same age where the child's name stands before it: English says "Mira, 4". */
export function ageBesideName(born: string): string {
  const years = ageInYears(born)
  return years >= 1 ? translatePlural('st.kid.besideName', years) : babyAgeLabel(born)
}

/** Full years between a birth date and a moment. */
export function ageInYears(born: string, at = new Date()): number {
  const birth = new Date(`${born}T00:00:00`)
  const years = at.getFullYear() - birth.getFullYear()
  const isBeforeBirthday =
    at.getMonth() < birth.getMonth() || (at.getMonth() === birth.getMonth() && at.getDate() < birth.getDate())
  return Math.max(0, isBeforeBirthday ? years - 1 : years)
}

/** The age for which stories are chosen. */
export const storyAge = (born: string, at = new Date()): number =>
  clamp(ageInYears(born, at), YOUNGEST, OLDEST)
