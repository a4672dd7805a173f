/**
 * The last order: what was asked for, when, by whom, and what became of it. The form, the shell and Home go by this one
 * record. A story takes minutes to write, and a phone that is locked meanwhile, or an app that is closed, never hears
 * the answer: then the story is looked for among the family's own.
 */

import type { OwnStory } from '../../../../shared/stories/records'
import { isRecord, stringsOf } from '../../../core/platform/outside'
import { isRecent } from '../../../core/platform/spans'
import { savedStore, useStore } from '../../../core/platform/store'
import { api } from '../../../core/request/api'
import { serverNow } from '../../../core/request/serverClock'
import { getToken, ownerOfToken, sessionChanges } from '../../../core/session/token'
import { ownStoriesOf } from '../content/answers'
import { readAnswer } from '../content/copies'
import { setSerialStory } from '../content/heard'
import { isForm, isKeptForm, isSameForm, type KeptForm, type OrderForm } from './form'

const STATES = ['sent', 'answered', 'found', 'refused', 'lost'] as const

export type OrderNote = {
  /** When it was sent, in ms by the service's clock. */
  at: number
  /** Whose order it is, as far as the session tells. */
  account?: string
  /** The family's stories before it. */
  known: string[]
  /** It continues a story: the next part will follow this one. */
  isSequel: boolean
  /** What was asked for; older versions didn't note it. */
  form?: OrderForm
  /** `lost`: the time is up, and the service has no such story. */
  state: (typeof STATES)[number]
  /** The story that it became. */
  story?: string
  /** A form that came to nothing behind a closed sheet: the next plain order begins with it. */
  back?: KeptForm
}

/** After this long the service has given up writing. */
const LONGEST_WRITING_MS = 190_000
/** The clocks of phone and service may differ by this much. */
const CLOCKS_DIFFER_MS = 300_000

const kept = savedStore<OrderNote | undefined>('stories.ordered', soundNote, undefined)

function soundNote(stored: unknown): OrderNote | undefined {
  if (!isRecord(stored) || typeof stored.at !== 'number') return undefined
  const { at, account, known, isSequel, form, state, story, back } = stored
  return {
    at,
    known: stringsOf(known),
    isSequel: isSequel === true,
    state: STATES.find((each) => each === state) ?? 'sent',
    ...(typeof account === 'string' && { account }),
    ...(isForm(form) && { form }),
    ...(typeof story === 'string' && { story }),
    ...(isKeptForm(back) && { back }),
  }
}

/** The account that is signed in, when its token tells. */
function accountNow(): string | undefined {
  const owner = ownerOfToken(getToken())
  return owner?.startsWith('account:') ? owner : undefined
}

/** The account that ordered, or that its family has gone over to. */
let orderer = accountNow()
sessionChanges.on(() => {
  const before = orderer
  orderer = accountNow()
  const note = kept.get()
  // A family that doesn't come along has left no order behind.
  if (note && orderer && note.account === before) kept.set({ ...note, account: orderer })
})

/** The last order of the family that uses the app now. */
function currentNote(): OrderNote | undefined {
  const note = kept.get()
  if (!note?.account) return note
  const account = accountNow()
  return account === note.account || (getToken() && !account) ? note : undefined
}

/** The order on its way, if there is one. */
export function orderNote(): OrderNote | undefined {
  const note = currentNote()
  return note?.state === 'sent' ? note : undefined
}

const underWay = { get: orderNote, on: kept.on }

/** Whether to look for a new story. */
export const useIsOrdered = (): boolean => useStore(underWay) !== undefined

export const isOver = ({ at }: OrderNote) => !isRecent(at, LONGEST_WRITING_MS, serverNow())

/** Notes an order as it is sent, with the stories that the family has at this moment. */
export function noteOrder(own: readonly Pick<OwnStory, 'id'>[], form: OrderForm): OrderNote {
  const last = currentNote()
  orderer = accountNow()
  const note: OrderNote = {
    at: serverNow(),
    account: orderer,
    // A list that is behind doesn't make the last answer new again.
    known: [...own.map(({ id }) => id), ...(last?.story ? [last.story] : [])],
    isSequel: form.serial !== null,
    form,
    state: 'sent',
    back: last?.back,
  }
  kept.set(note)
  return note
}

/** Whether the last order asked for the very same story, and nobody has heard of that yet. */
export function isUnheard(form: OrderForm): boolean {
  const note = currentNote()
  return note?.form !== undefined && isOpen(note) && isSameForm(note.form, form)
}

const isOpen = ({ state }: OrderNote) => state === 'sent' || state === 'lost'

/** The family's stories as the service has them at this moment, never a kept copy. */
export const readOwnStories = async (timeoutMs?: number): Promise<OwnStory[]> =>
  readAnswer(await api('/stories', {}, { fresh: true, timeoutMs }), ownStoriesOf)

/** The order is lost once its time is up, and a list that was asked for since has no story for it. */
export async function lookForOrdered(timeoutMs?: number) {
  const asked = orderNote()
  const wasOver = asked !== undefined && isOver(asked)
  const own = await readOwnStories(timeoutMs)
  takeOrdered(own)
  const note = orderNote()
  // The answer may have set the clock right.
  if (wasOver && note?.at === asked.at && isOver(note)) kept.set({ ...note, state: 'lost' })
  const last = currentNote()
  return { own, state: last?.state, story: own.find(({ id }) => id === last?.story) }
}

/** The story that the last order became, if it is among these and nobody knew it yet; with it, the order is done. */
export function takeOrdered(own: readonly OwnStory[]): OwnStory | undefined {
  const note = currentNote()
  const story = note && isOpen(note) ? answerTo(note, own) : undefined
  if (note && story) finishOrder(note, story, 'found')
  return story
}

/** The first story that was made since the order, and that nobody knew before. */
function answerTo({ at, known, form }: OrderNote, own: readonly OwnStory[]): OwnStory | undefined {
  const answers = own.filter(({ id, createdAt, prevId }) => {
    const after = Date.parse(createdAt) - at
    const isInTime = after >= -CLOCKS_DIFFER_MS && after < LONGEST_WRITING_MS + CLOCKS_DIFFER_MS
    // Only a part of one of the family's own stories surely names what it continues.
    const isPart = prevId || (form?.serial && known.includes(form.serial))
    const isAnothers = form && isPart && prevId !== form.serial
    return isInTime && !known.includes(id) && !isAnothers
  })
  return answers.sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))[0]
}

/**
 * The story is here, by whichever way it came. Answers whether it is for the family that uses the app now, and for its
 * last order.
 */
export function finishOrder({ at, isSequel }: OrderNote, { id }: OwnStory, state: 'answered' | 'found') {
  const last = currentNote()
  if (last?.at !== at) return false
  if (isSequel) setSerialStory(id)
  kept.set({ ...last, state, story: id })
  return true
}

/** The order has certainly become no story. What was on its way before it still is. */
export function refuseOrder(note: OrderNote, before: OrderNote | undefined) {
  if (currentNote()?.at === note.at) kept.set(before ?? { ...note, state: 'refused' })
}

/** Keeps a form that came to nothing unseen, until the next plain order begins. */
export const bringBack = (back: KeptForm) =>
  kept.set({
    ...(currentNote() ?? { at: 0, account: accountNow(), known: [], isSequel: false, state: 'refused' }),
    back,
  })

export function takeBack(): KeptForm | undefined {
  const note = currentNote()
  if (note?.back) kept.set({ ...note, back: undefined })
  return note?.back
}

/** At a sign-out: the next family has ordered nothing. */
export const forgetOrder = () => kept.remove()
