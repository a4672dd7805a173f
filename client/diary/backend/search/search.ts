/** Finds a child's records by the words of their notes and names, and by what they imply. */

import { METRIC } from '../../../core/platform/units'
import type { Kind } from '../../../core/storage/diary'
import { currentLang } from '../../../core/text/catalogue'
import { byText, isoOf } from '../../rules/records'
import { localUser, resolveBaby } from '../baby'
import { milestonesOf } from '../development'
import type { Diary } from '../draft'
import { jsonResponse, registerTeller } from '../router'
import { rowsOfBaby, withoutOwner } from '../rows'
import { type Expander, searchExpander } from './implied'
import { queryTerms, type Term, termScore, tokensOf } from './words'

type Row = Readonly<Record<string, unknown>>

/**
 * These two are gathered apart from the other kinds: milestones come from `milestonesOf`, and
 * cheat sheets belong to the family and are added only on request.
 */
const MILESTONES = 'milestones'
const CHEATSHEETS = 'cheatsheets'

/** The kinds that are searched, and which of their fields, the one to show first. */
export const SEARCH_FIELDS: readonly (readonly [kind: Kind | typeof MILESTONES, fields: string[]])[] = [
  ['feedings', ['note']],
  ['sleeps', ['note']],
  ['diapers', ['note']],
  ['pumpings', ['note']],
  ['weights', ['note']],
  ['marks', ['note']],
  ['portions', ['food', 'note']],
  ['health', ['medName', 'doseText', 'symptom', 'note']],
  ['solids', ['food', 'reactionText', 'note']],
  ['vaccinations', ['name', 'reaction', 'note']],
  ['visits', ['whom', 'note']],
  ['labs', ['name', 'note']],
  ['moments', ['caption']],
  [MILESTONES, ['note']],
  [CHEATSHEETS, ['title', 'note']],
]

type Hit = {
  kind: string
  at: string
  /** The field that is shown, with the places in it that the query means. */
  field: string
  text: string
  /**
   * Offsets into `text` as it was written; `to` is the first character after the word.
   */
  marks: [from: number, to: number][]
  row: Row
  /** Some word was only nearly found. */
  fuzzy: boolean
  /** The text that the record implies and the query names. */
  via?: string
}

const PAGE = 100
const LEAST_LETTERS = 2

/**
 * The moment by which a hit is sorted; sleeps and milestones keep it in fields of their own.
 * Numbers are turned into ISO text so that all dates compare alike. A row without a date gives
 * undefined and never becomes a hit.
 */
const dateOf = (kind: string, { startedAt, date, at }: Row): string | undefined => {
  const value = kind === 'sleeps' ? startedAt : kind === MILESTONES ? date : at
  if (typeof value === 'number') return isoOf(value) ?? undefined
  return typeof value === 'string' && value ? value : undefined
}

type Data = ReadonlyMap<string, readonly Row[]>

/**
 * A kind that is missing from `data` is simply passed over. `total` counts all hits before the
 * page is cut out, so it stays the same from page to page.
 */
export function searchDiary(data: Data, query: string, expand: Expander, offset: number, limit: number) {
  const terms = queryTerms(query)
  // The letters of all stems are added up, so one single letter finds nothing, while two words of
  // one letter each are enough.
  if (terms.reduce((letters, { stem }) => letters + stem.length, 0) < LEAST_LETTERS)
    return { total: 0, hits: [] }
  const impliedScore = remembered()
  const hits = SEARCH_FIELDS.flatMap(([kind, fields]) =>
    (data.get(kind) ?? []).flatMap((row) => hitOf(kind, fields, row, terms, expand, impliedScore) ?? []),
  )
  // Exact hits stand before those with a nearly found word, however recent the latter are. Within
  // each group the dates are compared in reverse.
  hits.sort((a, b) => Number(a.fuzzy) - Number(b.fuzzy) || byText(b.at, a.at))
  return { total: hits.length, hits: hits.slice(offset, offset + limit) }
}

/** The best of a text's words, of which there may be more than a function takes. */
const scoreIn = (text: string, term: Term) =>
  tokensOf(text).reduce((best, { s }) => Math.max(best, termScore(s, term)), 0)

/** Many records imply the same few texts. */
function remembered() {
  // The outer key is the term object itself, so the scores hold only for the query whose terms
  // were passed in. Each search makes its own store.
  const scores = new Map<Term, Map<string, number>>()
  return (text: string, term: Term): number => {
    const known = scores.get(term) ?? new Map<string, number>()
    scores.set(term, known)
    // `??` lets a remembered 0 stand; with `||` every text that didn't match would be scored
    // again.
    const score = known.get(text) ?? scoreIn(text, term)
    known.set(text, score)
    return score
  }
}

/**
 * Each word of the query has to be found, in a field or in what the row implies. A full match in a
 * field comes first, then a full match in an implied text, then a near match in a field.
 */
function hitOf(
  kind: string,
  fields: string[],
  row: Row,
  terms: Term[],
  expand: Expander,
  impliedScore: (text: string, term: Term) => number,
): Hit | undefined {
  const at = dateOf(kind, row)
  if (!at) return undefined
  // Empty fields fall out and the order of `fields` stays, so `texts[0]` is the first field that
  // has something to show.
  const texts = fields.flatMap((field) => {
    const text = row[field]
    return typeof text === 'string' && text ? { field, text } : []
  })
  let implied: string[] | undefined
  const shown: Term[] = []
  let fuzzy = false
  let via: string | undefined

  for (const term of terms) {
    const best = Math.max(0, ...texts.map(({ text }) => scoreIn(text, term)))
    if (best === 2) {
      shown.push(term)
      continue
    }
    // Worked out only when some word isn't fully found in the fields, and then used again for the
    // words that follow.
    implied ??= expand(kind, row)
    // Implied texts must match in full; a near match doesn't count. If one does, a near match in a
    // field no longer makes the hit fuzzy.
    const meant = implied.find((text) => impliedScore(text, term) === 2)
    if (meant !== undefined) {
      via ??= meant
    } else if (best === 1) {
      shown.push(term)
      fuzzy = true
    } else {
      // One word that is found nowhere drops the whole row.
      return undefined
    }
  }

  // The field shown is the first that holds the first word found in the fields. If all words were
  // only implied, it is the first filled field, without marks. A row with no text at all shows an
  // empty one.
  const [first] = shown
  const { field, text } = (first && texts.find((one) => scoreIn(one.text, first) > 0)) ??
    texts[0] ?? { field: '', text: '' }
  // Only the field shown is marked; words found in other fields leave no trace here.
  const marks = tokensOf(text)
    .filter(({ s }) => shown.some((term) => termScore(s, term) > 0))
    .map(({ from, to }): [number, number] => [from, to])
  return { kind, at, field, text, marks, row, fuzzy, ...(via !== undefined && { via }) }
}

// Registered as a teller because the expander reads diary texts, which have to be loaded before it
// runs.
registerTeller('GET', 'search', async (request) => {
  const { diary, query } = request
  const { baby } = await resolveBaby(request)
  const data = new Map<string, Row[]>()
  for (const [kind] of SEARCH_FIELDS) {
    if (kind === MILESTONES || kind === CHEATSHEETS) continue
    const rows = await rowsOfBaby(diary, kind, baby)
    // Solids marked `earlier` are left out, and the rest lose the fields that tell whose they are
    // and who wrote them.
    data.set(kind, rows.filter((row) => !(kind === 'solids' && row.earlier)).map(withoutOwner))
  }
  // Only milestones with a known date take part. `since` is dropped from them, and `undated` is
  // set to false for all.
  const learned = (await milestonesOf(diary, baby)).filter(({ date, undated }) => date && !undated)
  data.set(
    MILESTONES,
    learned.map(({ since: _, ...milestone }) => ({ ...milestone, undated: false })),
  )
  if (query.get('with')?.split(',').includes(CHEATSHEETS)) data.set(CHEATSHEETS, await cheatsheetsIn(diary))

  const units = (await localUser(diary))?.units ?? METRIC
  // A missing or unreadable offset is NaN or 0 and becomes 0, as does a negative one, which
  // `slice` would count from the end.
  const offset = Math.max(0, Number(query.get('offset')) || 0)
  return jsonResponse(
    searchDiary(data, query.get('q') ?? '', searchExpander(currentLang, units), offset, PAGE),
  )
})

/**
 * An empty id stands for the whole family in `rowsOfBaby`. A missing title or note becomes null,
 * so the key is still there in the JSON.
 */
const cheatsheetsIn = async (diary: Diary): Promise<Row[]> =>
  (await rowsOfBaby(diary, CHEATSHEETS, { id: '' })).map(({ id, at, title = null, note = null }) => ({
    ...{ id, at, title, note },
  }))
