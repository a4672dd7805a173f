/** From the filled form to its story, through refusals, lost answers and closed sheets. */

import type { CastMember, OrderRequest, OwnStory, TaleHero } from '../../../../shared/stories/records'
import { inTime, pause } from '../../../core/platform/jobs'
import { ApiError, NetError } from '../../../core/request/errors'
import { successError } from '../../../core/request/refusals'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { createCastMember, takeTaleHero, updateCastMember } from '../content/cast'
import { kidDrafts } from '../content/kidDrafts'
import { readCast, uploadKidDrafts } from '../content/kidUpload'
import { orderStory } from '../content/writes'
import { DEFAULT_READER } from '../voices/voices'
import { MOST_HEROES, type OrderForm, rememberOrder, TELLER } from './draft'
import {
  answerTo,
  dropOrderNote,
  finishOrder,
  isNoted,
  isOver,
  noteOrder,
  type OrderNote,
  readOwnStories,
} from './note'
import type { KidFields, Tries } from './props'

export type Order = {
  form: OrderForm
  /** The chosen heroes as the form shows them, without the child whose name is typed. */
  heroes: readonly string[]
  age: number
  own: readonly OwnStory[]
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

/** Ends in the new story, or in none when another family uses the app by now. */
export async function placeOrder(order: Order, tries: Tries): Promise<OwnStory | undefined> {
  const { form } = order
  rememberOrder({ ...form, heroes: [...order.heroes] })
  await ensureDeviceAccount()

  const earlier = tries.unheard
  const made = earlier && answerTo(earlier, await readOwnStories())
  if (earlier && made) {
    finishOrder(earlier, made)
    return made
  }

  const kid = await kidHero(order, tries)
  const guests = await takeGuests(order)
  const request = requestOf(order, [...guests, ...(kid ? [kid] : [])])
  const note = noteOrder(order.own, form.serial !== null)
  tries.unheard = note
  try {
    const story = await storyOf(orderStory(request, form.lang), note, {
      isWatched: order.isWatched,
      // Then it is most likely the earlier order that keeps the service busy.
      isPatient: earlier !== undefined && !isOver(earlier),
    })
    if (story) finishOrder(note, story)
    return story
  } catch (error) {
    if (!mayBeMade(error)) tries.unheard = undefined
    if (!tries.unheard || isOver(note)) dropOrderNote()
    throw error
  }
}

/** The child whose name was typed, made or named once, however often the order is tried. */
async function kidHero({ kid, people }: Order, tries: Tries): Promise<CastMember | undefined> {
  if (!kid) return undefined
  const { name, role, unnamed } = kid
  if (kidDrafts().length > 0) {
    // The first run was told of this child as well, perhaps where there was no network.
    tries.unheardKid ??= { name, role, known: people.map(({ id }) => id) }
    await uploadKidDrafts()
  }
  const known = tries.kid ?? (await unheardKid(tries)) ?? unnamed
  if (known && known.name === name && known.role === role) {
    tries.kid = known
  } else if (known) {
    tries.kid = await updateCastMember(known.id, { name, role })
  } else {
    tries.unheardKid = { name, role, known: people.map(({ id }) => id) }
    tries.kid = await createCastMember({ kind: 'hero', name, role })
  }
  return tries.kid
}

async function unheardKid({ unheardKid }: Tries): Promise<CastMember | undefined> {
  if (!unheardKid) return undefined
  const { known, name, role } = unheardKid
  return (await readCast()).find(
    (member) =>
      member.kind === 'hero' && member.name === name && member.role === role && !known.includes(member.id),
  )
}

async function takeGuests({ guests: { taleId, heroes }, onPeople }: Order): Promise<CastMember[]> {
  const taken = await Promise.all(heroes.map(({ id }) => takeTaleHero(taleId, id)))
  if (taken.length > 0) onPeople()
  return taken
}

function requestOf({ form, heroes, age, isContinuing }: Order, first: readonly CastMember[]): OrderRequest {
  const { minutes, place, serial, style, theme, voice, wish, world } = form
  return {
    age,
    minutes,
    theme: theme || null,
    heroes: [...new Set([...first.map(({ id }) => id), ...heroes])].slice(0, MOST_HEROES),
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
/** A phone that wakes up needs a moment until it has its network again. */
const NETWORK_BACK_MS = 1_000

/**
 * The story an order becomes. Its answer may get lost, since the phone is locked or the connection breaks while the
 * story is written: then the story is looked for among the family's own.
 */
async function storyOf(
  order: Promise<OwnStory>,
  note: OrderNote,
  { isWatched, isPatient }: { isWatched: () => boolean; isPatient: boolean },
): Promise<OwnStory | undefined> {
  const answer = order.then(
    (story) => ({ story, error: undefined }),
    (error: unknown) => ({ story: undefined, error }),
  )
  let isLost = false
  for (;;) {
    const end = isLost ? await pause(LOOK_EVERY_MS) : await inTime(answer, LOOK_EVERY_MS, undefined)
    if (!isNoted(note) && !isOver(note)) return undefined
    if (end?.story) return end.story
    if (end) {
      if (!mayBeMade(end.error) && !(isPatient && isBusy(end.error))) throw end.error
      isLost = true
    }
    if (isOver(note)) throw new NetError(true)
    // The shell looks as well, and less often, when nobody waits here.
    if (!isWatched()) continue
    try {
      const story = answerTo(note, await lookAgain())
      if (story) return story
    } catch {
      if (isLost) throw new NetError(true)
    }
  }
}

async function lookAgain(): Promise<OwnStory[]> {
  try {
    return await readOwnStories()
  } catch {
    await pause(NETWORK_BACK_MS)
    return readOwnStories()
  }
}

const mayBeMade = (error: unknown) => (error instanceof NetError && error.sent) || successError(error)

const isBusy = (error: unknown) => error instanceof ApiError && error.code === 'stories.busy'
