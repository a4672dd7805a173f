import { savedChoice } from '../platform/store'

/**
 * The service has ended a session, and its family's things may still be on this device: noted until they have been
 * cleared away, however late that is, and in however many runs. An account that was `lost` may be found again by the
 * device; with one that was `ended`, all goes.
 */
export const refusal = savedChoice('nuvika.refused', ['none', 'lost', 'ended'], 'none')
