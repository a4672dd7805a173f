import { safeGet } from '../platform/storage'
import { savedChoice } from '../platform/store'

/**
 * The service has ended a session, and its family's things may still be on this device: noted until they have been
 * cleared away, however late that is, and in however many runs. An account that was `lost` may be found again by the
 * device; with one that was `ended`, all goes.
 */
export const refusal = savedChoice('nuvika.refused', ['none', 'lost', 'ended'], 'none')

/** Under this key a sign-out notes, until all is cleared away, when the session began that it ends. */
export const SIGN_OUT = 'nuvika.leaving'

/** Whether things of the last family may still be here. */
export const isAnyoneLeaving = () => safeGet(SIGN_OUT) !== null || refusal.get() !== 'none'
