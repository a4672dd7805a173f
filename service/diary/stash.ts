/** Stored milk: portions are poured together, told apart again, and used up in pieces. */

import { mergeStashPortions, takeFromStash } from '../../client/diary/rules/milk.ts'
import { notFound, Refusal } from '../answers.ts'
import type { Row } from './spaces.ts'
import { type OnWrite, signed } from './writes.ts'

const isStored = (portion: Row | undefined): portion is Row => portion?.status === 'stored'
/**
 * Spread over a closed portion, this makes it stored again and cuts its tie to a feeding.
 */
const back = { status: 'stored', closedAt: null, feedingId: null }
/**
 * A missing amount becomes NaN, which equals nothing, so an unmerge with such a part is refused.
 */
const amountOf = (portion: Row) => Number(portion.amountMl)
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
/**
 * `Object()` turns null and undefined into an empty object, so reading `id` can't throw.
 */
const isPart = (value: unknown): value is Row => typeof Object(value).id === 'string'

export function stashWrites(on: OnWrite) {
  on('POST', '/stash', (write) => {
    const { space, babyId, body } = write
    const { id = crypto.randomUUID() } = body
    // Deleted ids count as known too, so a late repeat doesn't bring a portion back.
    if (space.isKnown('stash', id)) return undefined
    return write.put('stash', { ...body, id, babyId, status: 'stored', closedAt: null, ...signed(write) })
  })

  on('POST', '/stash/merge', (write) => {
    const { space, body } = write
    const { id = crypto.randomUUID(), ids, label } = body
    if (space.isKnown('stash', id)) return space.get('stash', id)
    const sources = listOf(ids).map((one) => space.get('stash', String(one)))
    if (!sources.every(isStored)) throw notFound()
    const merged = mergeStashPortions(sources)
    if (!merged) throw new Refusal(400, 'They stand apart', { code: 'err.invalid' })
    // Sources go only after every check has passed; a refused merge leaves them all in place.
    for (const source of sources) write.remove('stash', source.id)
    const told = { ...merged, ...(label !== undefined && { label }) }
    const babyId = sources[0]?.babyId
    return write.put('stash', { id, babyId, ...told, status: 'stored', closedAt: null, ...signed(write) })
  })

  on('POST', '/stash/unmerge', (write) => {
    const { space, body } = write
    const merged = space.get('stash', String(body.id))
    const parts = listOf(body.restore).filter(isPart)
    if (!isStored(merged)) {
      // When the merged portion is no longer stored but every part has a row, this is taken for a
      // repeat and answered as done.
      if (parts.every(({ id }) => space.get('stash', id))) return undefined
      throw notFound()
    }
    // Portions of 90 and 60 make 150; once 50 has been used, 100 is left and no longer matches the
    // parts.
    if (amountOf(merged) !== parts.reduce((sum, part) => sum + amountOf(part), 0)) {
      throw new Refusal(409, 'Something of it is gone', { code: 'err.saveFailed' })
    }
    write.remove('stash', merged.id)
    for (const part of parts) {
      // Looks for a row, not for a known id: merging removed the parts, so their ids are known
      // although they have to be written again.
      if (space.get('stash', part.id)) continue
      const { babyId } = merged
      write.put('stash', { thawedAt: null, label: null, ...part, babyId, ...back, ...signed(write) })
    }
    return undefined
  })

  on('PATCH', '/stash/:id', ({ space, body, id, now, put, remove }) => {
    const portion = space.get('stash', id)
    const { status, amountMl, closeId, feedingId } = body
    // Takes a use back. `closeId` names the used piece: it is poured back into a portion that is
    // still stored, so 80 and 40 become 120, or else stands as a portion of its own again. Without
    // such a piece, the portion itself is reopened if it was used whole.
    if (status === 'stored') {
      const part = space.get('stash', String(closeId))
      if (part?.status !== 'used')
        return portion?.status === 'used' ? put('stash', { ...portion, ...back }) : undefined
      if (!isStored(portion) || portion.id === part.id) return put('stash', { ...part, ...back })
      remove('stash', part.id)
      return put('stash', { ...portion, amountMl: amountOf(portion) + amountOf(part) })
    }
    if (!isStored(portion)) throw notFound()
    if (!status) return put('stash', { ...portion, ...body, id })

    const closed = { status, closedAt: new Date(now).toISOString(), feedingId: feedingId ?? null }
    if (typeof amountMl === 'number') {
      const partId = typeof closeId === 'string' ? closeId : crypto.randomUUID()
      // A repeat with the same `closeId` finds its piece here, so the milk isn't taken twice.
      if (space.isKnown('stash', partId)) return portion
      const { taken, left } = takeFromStash(amountOf(portion), amountMl)
      // With 40 taken and 80 left, the piece gets its own closed row and the rest stays stored
      // under the old id. With nothing left, the whole portion is closed below.
      if (left > 0) {
        put('stash', { ...portion, id: partId, amountMl: taken, ...closed })
        return put('stash', { ...portion, amountMl: left })
      }
    }
    return put('stash', { ...portion, ...closed })
  })
}
