import { recordOf } from '../platform/outside'

const NETWORK_ERRORS = ['ApiError', 'NetError', 'AbortError']
const NETWORK_WORDS =
  /^Script error\.?$|Failed to fetch|Load failed|NetworkError|network connection was lost|ResizeObserver loop|dynamically imported module|Importing a module script failed|error loading dynamically/i

/** Whether an error only tells that the network failed, or tells nothing at all. */
export function isNetworkLike(error: unknown): boolean {
  if (error instanceof Error && NETWORK_ERRORS.includes(error.name)) return true
  return NETWORK_WORDS.test(error instanceof Error ? error.message : String(error))
}

const FRAMES_SHOWN = 5
const FRAME = /(?:https?|capacitor):\/\/[^\s()]+:\d+:\d+/g

/** An error in words, and the places it came through. */
export function describeError(error: unknown): { message: string; place: string } {
  if (!(error instanceof Error)) return { message: String(error), place: '' }
  const frames = error.stack?.match(FRAME) ?? []
  return { message: `${error.name}: ${error.message}`, place: frames.slice(0, FRAMES_SHOWN).join(' < ') }
}

/** An address may be a private link: whoever reads of a fault must not be able to open it. */
export const withoutQueries = (text: string) =>
  text.replace(/(\/[^\s()?#]*)[?#][^\s()]*?(?=(:\d+:\d+)?([\s()]|$))/g, '$1')

/** The fields an error may carry, whatever threw it. */
export const partsOf = recordOf
