import type { CastMember, Drawing, OwnStory, StoryMark } from '../shared/stories/records.ts'
import { Refusal } from './answers.ts'

/** What the service keeps for one account. */
export type Family = {
  id: string
  /** Newest first. */
  stories: OwnStory[]
  cast: CastMember[]
  marks: Map<string, StoryMark>
  drawings: Map<string, Drawing>
  /** Worlds whose next story the family waits for. */
  waitsFor: Set<string>
  /** Settings that the app stores with the profile. */
  profile: Record<string, unknown>
}

export type Families = ReturnType<typeof createFamilies>

const BEARER = /^Bearer (.+)$/
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/**
 * Families by the account named in their token. A token from before a restart still opens its account,
 * only that nothing is in it any more.
 */
export function createFamilies(now: () => number) {
  const families = new Map<string, Family>()

  const open = (id: string) => {
    const known = families.get(id)
    if (known) return known
    const family = emptyFamily(id)
    families.set(id, family)
    return family
  }

  return {
    newToken: (id: string = crypto.randomUUID()) => {
      open(id)
      return `${Buffer.from(`${id}:${now()}`).toString('base64url')}.${crypto.randomUUID()}`
    },
    /** The family whose token a request carries, if any. */
    of: (request: Request) => {
      const id = accountOf(request.headers.get('Authorization')?.match(BEARER)?.[1])
      return id ? open(id) : undefined
    },
    /** The same where an account is needed. */
    signedIn(request: Request) {
      const family = this.of(request)
      if (!family) throw new Refusal(401, 'Please sign in')
      return family
    },
    byToken: (token: string) => {
      const id = accountOf(token)
      return id ? open(id) : undefined
    },
    all: () => [...families.values()],
    forget: (id: string) => families.delete(id),
  }
}

function accountOf(token: string | undefined) {
  const id =
    Buffer.from(token?.split('.')[0] ?? '', 'base64url')
      .toString()
      .split(':')[0] ?? ''
  return UUID.test(id) ? id : undefined
}

const emptyFamily = (id: string): Family => ({
  id,
  stories: [],
  cast: [],
  marks: new Map(),
  drawings: new Map(),
  waitsFor: new Set(),
  profile: {},
})
