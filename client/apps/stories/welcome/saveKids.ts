/** Makes heroes of the children, each of them once, however often a parent has to try. */

import { deleteCastMember, updateCastMember } from '../content/cast'
import { type KidDraft, kidDrafts, saveKidDrafts } from '../content/kidDrafts'
import { isHeroOf, readCast, uploadKidDrafts } from '../content/kidUpload'
import { draftOf, type KidEntry } from './kids'

type Kept = { key: string; draft: KidDraft }

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** One saver serves all tries of a first run. */
export function createKidSaver() {
  /** Stored on this device and not yet heroes, in the order in which they become heroes. */
  let waiting: Kept[] = []
  /** Heroes already, as the service knows them. */
  let made: Kept[] = []
  let lastKids: Kept[] | undefined

  /** Stored kids leave the storage one after another, the first one first. */
  function noteMade() {
    const count = Math.max(0, waiting.length - kidDrafts().length)
    made = [...made, ...waiting.slice(0, count)]
    waiting = waiting.slice(count)
  }

  /** What a parent changed after a kid had become a hero. */
  async function correctMade(kids: Kept[]) {
    const outdated = made.filter(
      ({ key, draft }) => !isSame(kids.find((kid) => kid.key === key)?.draft, draft),
    )
    if (outdated.length === 0) return
    const cast = await readCast()
    for (const old of outdated) {
      const hero = cast.find((member) => isHeroOf(member, old.draft))
      const draft = kids.find((kid) => kid.key === old.key)?.draft
      if (hero && draft) await updateCastMember(hero.id, draft)
      else if (hero) await deleteCastMember(hero.id)
      made = made.flatMap((kid) => (kid !== old ? kid : draft ? { key: old.key, draft } : []))
    }
  }

  return async function saveKids(entries: readonly KidEntry[]): Promise<void> {
    const kids = entries.map((kid) => ({ key: kid.key, draft: draftOf(kid) }))
    noteMade()
    if (!isSame(kids, lastKids)) {
      waiting = kids.filter(({ key }) => !made.some((kid) => kid.key === key))
      saveKidDrafts(waiting.map(({ draft }) => draft))
      lastKids = kids
    }
    await correctMade(kids)
    await uploadKidDrafts()
    noteMade()
  }
}
