/** What the members of the family leave each other, on the widget. */

import { intlLocaleOf } from '../../../../shared/i18n/languages'
import { formatDiary } from '../../../core/platform/clock'
import { quietly } from '../../../core/platform/jobs'
import { isRecord, listOf, parseJson } from '../../../core/platform/outside'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { api } from '../../../core/request/api'
import { isolated } from '../../../core/text/locale'
import { notesCard } from '../../rules/notesCard'
import { keptAnswers } from '../answers'
import { type FamilyWork, familyWork, onFamilyLeft } from '../familyWork'

const MEMBERS = 'nuvika.members'
/**
 * A list of notes up to ten seconds old will do for the widget; other callers of recentNotes set
 * their own limit.
 */
const NOTES_MS = 10_000

/**
 * Taken from the parameter of notesCard, so the two can't drift apart.
 */
type Note = Parameters<typeof notesCard>[0][number]
export type Member = { id: string; name: string }

/**
 * An answer that is no list counts as no notes.
 */
const notes = keptAnswers(async () => {
  const answer = await api<Note[]>('/notes')
  return Array.isArray(answer) ? answer : []
})

export const recentNotes = async (maxAgeMs: number, now = Date.now()): Promise<Note[]> =>
  (await notes.get('/notes', now, maxAgeMs)) ?? []

// ---- Who is in the family ----

let members: Member[] | undefined
// The list in memory belongs to one family and must not name the authors in the next.
onFamilyLeft(() => {
  members = undefined
})

/** A member's id may stand under either name. */
const soundMembers = (list: unknown): Member[] =>
  listOf(list).flatMap((member) => {
    if (!isRecord(member)) return []
    // `id` falls back to `userId`, and `userId` wins when both are there. A member with neither,
    // or without a name, is left out.
    const { userId, id = userId, name } = member
    const own = userId ?? id
    return typeof own === 'string' && typeof name === 'string' ? [{ id: own, name }] : []
  })

/**
 * The list in memory goes first; the stored one only fills the gap. Undefined means that no list
 * is known, unlike an empty one, and makes notesPayload ask for it.
 */
export function cachedMembers(): Member[] | undefined {
  const stored = parseJson(safeGet(MEMBERS))
  members ??= Array.isArray(stored) ? soundMembers(stored) : undefined
  return members
}

export const loadMembers = (work: FamilyWork = familyWork()): Promise<Member[] | undefined> =>
  quietly(async () => {
    const answer = await work.step(() => api<unknown>('/space/members'))
    // A failed request or an answer that is no list gives undefined and leaves the members known
    // so far in place.
    if (!Array.isArray(answer)) return undefined
    members = soundMembers(answer)
    safeSet(MEMBERS, JSON.stringify(members))
    return members
  })

/**
 * Members are requested only when none are cached. If that fails too, the card is still made, with
 * no names to go by. Names are isolated so that one written in the other direction doesn't disturb
 * the line around it.
 */
export async function notesPayload(lang: string, userId: string, work: FamilyWork = familyWork()) {
  const written = await work.step(() => recentNotes(NOTES_MS))
  const family = cachedMembers() ?? (await work.step(() => loadMembers(work))) ?? []
  return notesCard(written, {
    userId,
    names: new Map(family.map(({ id, name }) => [id, isolated(name, lang)])),
    lang,
    formatTime: (instant) => formatDiary(instant, intlLocaleOf(lang), { hour: '2-digit', minute: '2-digit' }),
  })
}
