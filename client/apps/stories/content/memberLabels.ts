import type { CastMember } from '../../../../shared/stories/records'
import { hasTextKey, translate } from '../../../core/text/catalogue'
import { heroLabel, kidAgeText } from './kids'

type Member = Pick<CastMember, 'kind' | 'name' | 'role' | 'born'>

export function roleLabel({ role }: Pick<Member, 'role'>): string {
  const key = `st.role.${role}`
  return role !== 'other' && hasTextKey(key) ? translate(key) : translate('st.role.someone')
}

/** What stands under a member's name: the role, unless it is the name, and the age. */
export function memberLine(member: Member): string {
  const role = member.role && roleLabel(member) !== heroLabel(member) ? roleLabel(member) : ''
  const line = [role, member.born ? kidAgeText(member.born) : ''].filter(Boolean).join('\u00a0· ')
  return line || (member.kind === 'place' ? translate('st.card.place') : '')
}
