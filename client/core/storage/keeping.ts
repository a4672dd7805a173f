/** Writing to the phone's own store. It may refuse, and a phone that can't keep something goes on serving. */

import { inTurn, quietly, singleFlight } from '../platform/jobs'
import { parseJson, textFieldsOf } from '../platform/outside'
import { pageStore } from '../platform/storage'
import { StoreSilent } from './nativeStore'

/** What page storage has newer than the phone's store, by name, with how that came about. */
const UNSAVED_KEY = 'nuvika.unsaved'

export const unsaved = (): Record<string, string> => textFieldsOf(parseJson(pageStore.getItem(UNSAVED_KEY)))

/** The next start takes it from page storage into the phone's store. */
export const noteUnsaved = (name: string, how = 'changed') => keepNotes({ ...unsaved(), [name]: how })

export function forgetUnsaved(names: readonly string[]): void {
  const notes = Object.entries(unsaved())
  const left = notes.filter(([name]) => !names.includes(name))
  if (left.length < notes.length) keepNotes(Object.fromEntries(left))
}

function keepNotes(notes: Record<string, string>) {
  if (Object.keys(notes).length > 0) pageStore.setItem(UNSAVED_KEY, JSON.stringify(notes))
  else pageStore.removeItem(UNSAVED_KEY)
}

type Keeping = {
  /** Brings these to the phone's store, as they are now. */
  write: (names: string[]) => Promise<void>
  /** The store refused them: page storage has to hold what the next start needs. */
  refused: (names: string[]) => void
  /** The phone's store has them as they are: nothing in page storage is newer. */
  kept?: (names: string[]) => void
}

/** Keeps named things in the phone's store: one write after the other, each with what was refused before. */
export function keeper({ write, refused, kept = forgetUnsaved }: Keeping) {
  const unwritten = new Set<string>()
  let underWay: string[] = []
  const writeInTurn = inTurn()
  let last: Promise<void> = Promise.resolve()
  let isRefused = false
  let saves = 0
  /** So many of them have reached the store, or something newer has. */
  let keptSaves = 0

  function startWrite(): Promise<void> {
    last = writeInTurn(writeAll)
    void quietly(() => last)
    return last
  }

  async function writeAll() {
    const names = [...unwritten]
    if (names.length === 0) return
    const savesBefore = saves
    unwritten.clear()
    underWay = names
    try {
      await write(names)
      isRefused = false
      keptSaves = savesBefore
      kept(names.filter((name) => !unwritten.has(name)))
    } catch (error) {
      isRefused = true
      for (const name of names) unwritten.add(name)
      refused(names)
      if (error instanceof StoreSilent) void quietly(() => countLate(error.answer, names, savesBefore))
      throw error
    } finally {
      underWay = []
    }
  }

  /** What arrives late is kept all the same, unless it has changed since. */
  async function countLate(answer: Promise<unknown>, names: string[], savesBefore: number) {
    await answer
    if (saves !== savesBefore) return
    isRefused = false
    keptSaves = saves
    for (const name of names) unwritten.delete(name)
    kept(names)
  }

  const tryAgain = singleFlight(() => quietly(startWrite))

  return {
    save(...names: string[]): void {
      saves++
      for (const name of names) unwritten.add(name)
      startWrite()
    },
    /** Ends when the store has had its chance. What it refused is tried again behind the caller's back. */
    async tried(): Promise<void> {
      if (isRefused) void tryAgain()
      else await quietly(() => last)
    },
    /** Ends when all of this kind is kept, whatever becomes of later changes; fails while the store refuses it. */
    async kept(isMeant: (name: string) => boolean): Promise<void> {
      const wanted = saves
      try {
        await last.catch(startWrite)
      } catch (error) {
        if (keptSaves < wanted && [...unwritten, ...underWay].some(isMeant)) throw error
      }
    },
  }
}
