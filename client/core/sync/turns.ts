/** Who goes first: into the queue, and from there to the service. */

import { newUuid } from '../platform/app'
import { inTurn, quietly } from '../platform/jobs'

const inPlacingTurn = inTurn()
let placing: Promise<unknown> = Promise.resolve()

/**
 * What a device can't keep must neither be sent nor change what waits: a write goes into the queue when the one before
 * it is kept, or has left it again.
 */
export const placeInTurn = (place: () => Promise<void>): Promise<void> =>
  new Promise((resolve, reject) => {
    void inPlacingTurn(() => {
      place().then(resolve, reject)
      return placed()
    })
  })

/** Tells what decides whether the write that has just gone into the queue stays there. */
export function placedBy<Result>(work: Promise<Result>): Promise<Result> {
  placing = work
  return work
}

/** Ends when nothing in the queue may have to leave it because it can't be kept. */
export async function placed(): Promise<void> {
  let last: unknown
  while (last !== placing) {
    const current = placing
    await quietly(() => current)
    last = current
  }
}

/** One open page after the other does this. */
export async function inTurnOfPages<Result>(name: string, job: () => Promise<Result>): Promise<Result> {
  let isBegun = false
  const begin = () => {
    isBegun = true
    return job()
  }
  try {
    return await navigator.locks.request(name, begin)
  } catch (error) {
    if (isBegun) throw error
    // Not every browser has locks, and none gives one to a page that is being closed.
    return job()
  }
}

/** Versions of one write follow each other, whichever open page sends them: else an old one could arrive last. */
export const sendInOrder = <Result>(id: string, send: () => Promise<Result>): Promise<Result> =>
  inTurnOfPages(`nuvika:send ${id}`, send)

/** What one open page shows again of the queue, and what another one deletes of it, must not overtake each other. */
export const showInOrder = <Result>(show: () => Promise<Result>): Promise<Result> =>
  inTurnOfPages('nuvika:show', show)

/** The name of this page among those that are open. */
export const PAGE = newUuid()
const lockOf = (page: string) => `nuvika:page ${page}`

let isHeld = false
/** Lets the other pages know as long as this one is open. */
export function holdPage(): void {
  if (isHeld) return
  isHeld = true
  void quietly(() => navigator.locks.request(lockOf(PAGE), () => new Promise(() => {})))
}

/** Where there are no locks, nobody can tell, and the page counts as closed. */
export const isOpen = async (page: string): Promise<boolean> =>
  (await quietly(() =>
    navigator.locks.request(lockOf(page), { ifAvailable: true }, (lock) => lock === null),
  )) ?? false
