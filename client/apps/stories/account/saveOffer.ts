import { safeHas, safeSet } from '../../../core/platform/storage'
import { getToken } from '../../../core/session/token'

const ASKED = 'stories.acctAsked'

/** Whether to offer, once, to save what the family made. `saved` is how it can sign in already. */
export const shouldAsk = (saved: string | null | undefined): boolean =>
  getToken() !== null && !saved && !safeHas(ASKED)

export function markAsked() {
  safeSet(ASKED, '1')
}
