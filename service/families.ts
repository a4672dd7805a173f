import type { FeedbackMessage } from '../shared/chat/records.ts'
import type { CastMember, Drawing, OwnStory, ShareVideoJob, StoryMark } from '../shared/stories/records.ts'
import { Refusal } from './answers.ts'
import type { Order } from './narrations.ts'

/** A story of the family's own, whole, and how often the app has looked at it: it is drawn step by step. */
export type MadeStory = { story: OwnStory; looks: number; fails: boolean }

/** What the service keeps for one account. */
export type Family = {
  id: string
  /** The diary it writes in. */
  spaceId: string
  /** Newest first. */
  stories: MadeStory[]
  /** By story. */
  narrations: Map<string, Order[]>
  cast: CastMember[]
  /** Copies of heroes from worlds and tales: `<world or tale>/<hero>` to the id in the cast. */
  taken: Map<string, string>
  marks: Map<string, StoryMark>
  drawings: Map<string, Drawing>
  /** Worlds whose next story the family waits for. */
  waitsFor: Set<string>
  /** Tokens of shared stories, by story. */
  links: Map<string, string>
  /** Oldest first. */
  videos: { job: ShareVideoJob; looks: number; fails: boolean }[]
  /** The story that is being written just now will belong to this account. */
  writing?: { home: Family }
  /** Sounds to fall asleep to that the family recorded, by their id. */
  sounds: Map<string, OwnSound>
  /** Oldest first. */
  messages: (FeedbackMessage & { isRead?: boolean })[]
  babies: Baby[]
  /** Settings that the app stores with the profile, and the address to sign in with. */
  profile: Record<string, unknown>
  /** What is decided for the whole diary; one record for all who write in it. */
  settings: Record<string, unknown>
  loginEmail: string | null
  /** Who signs in without a code: the provider, and its own name for that person. */
  identities: Identity[]
  /** More people than one write its diary. */
  shared: boolean
  /** Whoever began the diary owns it; others may join it. */
  role: 'owner' | 'member'
}

export type OwnSound = {
  name: string
  bytes: Uint8Array<ArrayBuffer>
  status: 'pending' | 'accepted' | 'rejected' | null
  reason: string | null
}

export type Identity = { provider: 'apple' | 'google'; subject: string }
export type Baby = { id: string; name: string; birthDate?: string; sex?: string }

export type Families = ReturnType<typeof createFamilies>

const BEARER = /^Bearer (.+)$/
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/**
 * Families by the account named in their token. A token from before a restart still opens its account,
 * only that nothing is in it any more.
 */
export function createFamilies(now: () => number) {
  const families = new Map<string, Family>()
  const closed = new Set<string>()
  const endedTokens = new Set<string>()
  const sharedTokens = new Set<string>()

  function open(id: string) {
    const known = families.get(id)
    if (known) return known
    const family = emptyFamily(id)
    families.set(id, family)
    return family
  }

  function byToken(token: string | undefined) {
    const id = accountOf(token)
    return id && !closed.has(id) && !endedTokens.has(token ?? '') ? open(id) : undefined
  }

  const tokenOf = (request: Request) => request.headers.get('Authorization')?.match(BEARER)?.[1]
  /** The family whose token a request carries, if any. */
  const of = (request: Request) => byToken(tokenOf(request))

  function newToken(id: string = crypto.randomUUID()) {
    if (closed.has(id)) throw new Refusal(410, 'This account has been deleted')
    open(id)
    return `${Buffer.from(`${id}:${now()}`).toString('base64url')}.${crypto.randomUUID()}`
  }

  return {
    of,
    byToken,
    signedIn(request: Request) {
      const family = of(request)
      if (!family) throw new Refusal(401, 'Please sign in')
      return family
    },
    newToken,
    /** A token that another device has had in its hands. */
    sharedToken(id: string) {
      const token = newToken(id)
      sharedTokens.add(token)
      return token
    },
    /** What a phone gets in exchange for such a token, so that it can log out by itself. */
    ownToken(request: Request) {
      const id = of(request)?.id
      return id && sharedTokens.has(tokenOf(request) ?? '') ? newToken(id) : undefined
    },
    endSession(request: Request) {
      endedTokens.add(tokenOf(request) ?? '')
    },
    all: () => [...families.values()],
    /** Deletes an account for good. */
    close(id: string) {
      families.delete(id)
      closed.add(id)
    },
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
  spaceId: id,
  stories: [],
  narrations: new Map(),
  cast: [],
  taken: new Map(),
  marks: new Map(),
  drawings: new Map(),
  waitsFor: new Set(),
  links: new Map(),
  videos: [],
  sounds: new Map(),
  messages: [],
  babies: [],
  profile: {},
  settings: {},
  loginEmail: null,
  identities: [],
  shared: false,
  role: 'owner',
})

/** Moves everything that one account made into another. */
export function moveFamily(from: Family, to: Family) {
  to.stories.push(...from.stories.splice(0))
  to.cast.push(...from.cast.splice(0))
  moveEntries(from.narrations, to.narrations)
  moveEntries(from.taken, to.taken)
  moveEntries(from.marks, to.marks)
  moveEntries(from.drawings, to.drawings)
  moveEntries(from.links, to.links)
  moveEntries(from.sounds, to.sounds)
  if (from.writing) {
    from.writing.home = to
    to.writing ??= from.writing
    from.writing = undefined
  }
  for (const world of from.waitsFor) to.waitsFor.add(world)
  from.waitsFor.clear()
  // An answer to what was written before would reach nobody in the old account.
  to.messages = [...to.messages, ...from.messages.splice(0)].sort((a, b) => a.at.localeCompare(b.at))
}

function moveEntries<Value>(from: Map<string, Value>, to: Map<string, Value>) {
  for (const [key, value] of from) if (!to.has(key)) to.set(key, value)
  from.clear()
}
