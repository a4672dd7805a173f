import { safeHas, safeSet } from '../../../core/platform/storage'
import { type Me, openerOf } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'

const ASKED = 'stories.acctAsked'

/** Whether to offer, once, to save what the family made: nobody could sign in to this account. */
export const shouldAsk = (me: Me | null): boolean =>
  getToken() !== null && ['device', 'phones'].includes(openerOf(me)) && !safeHas(ASKED)

export function markAsked() {
  safeSet(ASKED, '1')
}
