/** From the filled form to its story, through refusals, lost answers and closed sheets. */

import type { CastMember, OrderRequest, OwnStory, TaleHero } from '../../../../shared/stories/records'
import { inTime, pause, quietly } from '../../../core/platform/jobs'
import { ApiError, NetError } from '../../../core/request/errors'
import { successError } from '../../../core/request/refusals'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { sessionChanges } from '../../../core/session/token'
import { createCastMember, takeTaleHero, updateCastMember } from '../content/cast'
import { storyErrorText } from '../content/errorText'
import { kidDrafts } from '../content/kidDrafts'
import { uploadKidDrafts } from '../content/kidUpload'
import { findLost } from '../content/memberMaker'
import { withRetry } from '../content/retry'
import { orderStory } from '../content/writes'
import { DEFAULT_READER } from '../voices/voices'
import { MOST_HEROES, rememberOrder, TELLER } from './draft'
import type { OrderForm } from './form'
import {
  bringBack,
  finishOrder,
  isOver,
  isUnheard,
  lookForOrdered,
  noteOrder,
  type OrderNote,
  orderNote,
  readOwnStories,
  refuseOrder,
  takeOrdered,
} from './note'
import type { KidFields, Tries } from './props'

export type Order = {
  form: OrderForm
  /** The chosen heroes as the form shows them, without the child whose name is typed. */
  heroes: readonly string[]
  age: number
  people: readonly CastMember[]
  /** Whose name is typed into the form; `unnamed` is the hero who gets it. */
  kid?: KidFields & { unnamed?: CastMember }
  /** Heroes of the continued tale who come along. */
  guests: { taleId: string; heroes: readonly TaleHero[] }
  /** The story is drawn as the part before it. */
  isContinuing: boolean
  /** The family's cast has changed. */
  onPeople: () => void
  /** Whether anybody still looks at the making. */
  isWatched: () => boolean
}

/** Ends in the new story; in none when nobody waits for it any more, or another family uses the app by now. */
export async function placeOrder(order: Order, tries: Tries): Promise<OwnStory | undefined> {
  const { form, guests } = order
  const session = sessionChanges.get()
  rememberOrder({ ...form, heroes: [...order.heroes] })
  try {
    return await orderOnce(order, tries, () => session === sessionChanges.get())
  } catch (error) {
    // What may have become a story is looked for, and its form doesn't come back.
    if (!order.isWatched() && !(error instanceof LostOrder) && session === sessionChanges.get()) {
      const serial = guests.taleId ? null : form.serial
      bringBack({ form: { ...form, serial }, tries, error: storyErrorText(error) })
    }
    throw error
  }
}

/** Nobody knows whether the story will come. */
class LostOrder extends NetError {
  constructor() {
    super(true)
  }
}

async function orderOnce(
  order: Order,
  tries: Tries,
  isSameSession: () => boolean,
): Promise<OwnStory | undefined> {
  await ensureDeviceAccount()
  const kid = await kidHero(order, tries)
  const guests = await takeGuests(order)
  const cast = [...(kid ? [kid.id] : []), ...order.heroes]
  const request = requestOf(order, [...guests.map(({ id }) => id), ...cast])

  // A child has its name by now, whichever form it was typed into.
  const asked = { ...order.form, heroes: cast, kidName: '' }
  const wasAsked = isUnheard(asked)
  const own = await readOwnStories()
  // Whoever has signed in meanwhile ordered nothing.
  if (!isSameSession()) return undefined
  const made = takeOrdered(own)
  if (made && wasAsked) return made

  const before = orderNote()
  // Then it is most likely the very same order that keeps the service busy.
  const isBeingWritten = wasAsked && before !== undefined && !isOver(before)
  const note = noteOrder(own, asked)
  const answer = orderStory(request, order.form.lang).then(
    (story) => (finishOrder(note, story, 'answered') ? story : undefined),
    (error) => {
      if (mayBeMade(error) || (isBeingWritten && isBusy(error))) return undefined
      refuseOrder(note, before)
      throw error
    },
  )
  return storyOf(answer, note, order.isWatched)
}

/** The child whose name was typed, made or named once, however often the order is tried. */
async function kidHero({ kid, people }: Order, tries: Tries): Promise<CastMember | undefined> {
  if (!kid) return undefined
  const { name, role, unnamed } = kid
  const maybeMade = { fields: { kind: 'hero', name, role }, known: people.map(({ id }) => id) } as const
  if (kidDrafts().length > 0) {
    // The first run was told of this child as well, perhaps where there was no network.
    tries.lostKid ??= maybeMade
    await uploadKidDrafts()
  }
  const known = tries.kid ?? (tries.lostKid && (await findLost(tries.lostKid))) ?? unnamed
  if (known && known.name === name && known.role === role) {
    tries.kid = known
  } else if (known) {
    tries.kid = await updateCastMember(known.id, { name, role })
  } else {
    tries.lostKid = maybeMade
    tries.kid = await createCastMember(maybeMade.fields)
  }
  return tries.kid
}

async function takeGuests({ guests: { taleId, heroes }, onPeople }: Order): Promise<CastMember[]> {
  const taken = await Promise.all(heroes.map(({ id }) => takeTaleHero(taleId, id)))
  if (taken.length > 0) onPeople()
  return taken
}

function requestOf({ form, age, isContinuing }: Order, heroes: readonly string[]): OrderRequest {
  const { minutes, place, serial, style, theme, voice, wish, world } = form
  return {
    age,
    minutes,
    theme: theme || null,
    heroes: [...new Set(heroes)].slice(0, MOST_HEROES),
    place,
    wish: wish.trim() || null,
    prev: serial,
    world: world?.id ?? null,
    mode: 'roles',
    reader: voice === TELLER ? DEFAULT_READER : voice,
    style: isContinuing ? null : style,
  }
}

const LOOK_EVERY_MS = 3_000

/**
 * The story an order becomes. Its answer may get lost, since the phone is locked or the connection breaks while the
 * story is written: then the story is looked for among the family's own.
 */
async function storyOf(
  answer: Promise<OwnStory | undefined>,
  note: OrderNote,
  isWatched: () => boolean,
): Promise<OwnStory | undefined> {
  let isLost = false
  const heard = answer.then((story) => {
    isLost = !story
    return story
  })
  const answered = quietly(() => heard).then(() => undefined)
  for (;;) {
    const story = await (isLost ? pause(LOOK_EVERY_MS) : inTime(heard, LOOK_EVERY_MS, undefined))
    if (story) return story
    const isAnswerDue = !isLost && !isOver(note)
    if (!isWatched()) {
      // Behind a closed sheet, the shell looks.
      if (!isAnswerDue) return undefined
      continue
    }
    const found = await (isAnswerDue ? Promise.race([quietly(lookForOrdered), answered]) : lookPatiently())
    if (found?.story) return found.story
    if (found && found.state !== 'sent') {
      if (found.state) throw new LostOrder()
      return undefined
    }
  }
}

/** A phone that wakes up needs a moment until it has its network again. */
async function lookPatiently() {
  try {
    return await withRetry(lookForOrdered)
  } catch {
    throw new LostOrder()
  }
}

const mayBeMade = (error: unknown) => (error instanceof NetError && error.sent) || successError(error)

const isBusy = (error: unknown) => error instanceof ApiError && error.code === 'stories.busy'
