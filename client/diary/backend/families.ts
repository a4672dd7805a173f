/** Records that are stored as the app sends them: baths and walks, new foods, vaccinations, moments, moods. */

import { isRecord } from '../../core/platform/outside'
import type { DiaryRow, Kind } from '../../core/storage/diary'
import { LIST_CAPS } from '../../core/sync/diaryPaths'
import { isRunningMark, MARK_MAX_MS } from '../rules/marks'
import { normSolidReaction } from '../rules/solidReactions'
import { normSymptomEntry, symptomRefOf } from '../rules/symptoms'
import { WEAR_MARK_MAX_MS } from '../rules/wear'
import { resolveBaby } from './baby'
import { newestFirst, pageRows } from './lists'
import { dropPhotosOfRow } from './photoUses'
import { jsonResponse, type LocalRequest, Refusal, registerHandler } from './router'
import { created, done, rowsOfBaby, signed, told } from './rows'

type Fields = Record<string, unknown>

/**
 * What sets one kind of record apart; `registerRecordFamily` turns it into routes.
 */
type RecordFamily = {
  path: string
  kind: Kind
  /** The rows belong to the family, not to one child. */
  isShared?: boolean
  /**
   * Without it there is no PATCH route: such rows can be created, listed and deleted.
   */
  hasEdit?: boolean
  /** Its photos go with it. */
  ownsPhotos?: boolean
  /** Brings what was sent into shape; an edit also knows the stored row. */
  normalize?: (fields: Fields, stored?: DiaryRow) => Fields
}

/**
 * The normalizers can be named here before their definitions because function declarations are
 * hoisted.
 */
const FAMILIES: RecordFamily[] = [
  { path: 'marks', kind: 'marks', hasEdit: true, normalize: capDuration },
  { path: 'solids', kind: 'solids', hasEdit: true, normalize: settleReaction },
  { path: 'vaccinations', kind: 'vaccinations', hasEdit: true },
  { path: 'visits', kind: 'visits', hasEdit: true },
  { path: 'moments', kind: 'moments', hasEdit: true },
  { path: 'cheatsheets', kind: 'cheatsheets', isShared: true, hasEdit: true },
  { path: 'clothes', kind: 'clothes', hasEdit: true, ownsPhotos: true, normalize: trimSize },
  { path: 'walk-feels', kind: 'walkFeels' },
  {
    path: 'health/events',
    kind: 'health',
    hasEdit: true,
    normalize: nameSymptom,
  },
  { path: 'labs', kind: 'labs', hasEdit: true, ownsPhotos: true },
  { path: 'me/mood', kind: 'moods', isShared: true },
  { path: 'me/log', kind: 'selfLogs', isShared: true },
]

/** A timer that was forgotten must not fill the day; something worn may last a week. */
function capDuration(fields: Fields, stored?: DiaryRow): Fields {
  const { durationMs } = fields
  // In an edit the stored kind picks the limit, so a change that sends nothing but a duration is
  // still measured rightly.
  const kind = stored ? stored.kind : fields.kind
  if (typeof durationMs !== 'number') return fields
  if (kind === 'wear') return { ...fields, durationMs: Math.min(durationMs, WEAR_MARK_MAX_MS) }
  // A new mark other than a walk or something worn keeps its length; in an edit the limit holds
  // for the other kinds as well.
  const isCapped = stored !== undefined || kind === 'walk'
  return isCapped ? { ...fields, durationMs: Math.min(durationMs, MARK_MAX_MS) } : fields
}

/** What was sent of these fields, as far as it is text. */
function textsIn<Name extends string>(fields: Fields, ...names: Name[]) {
  const texts: Partial<Record<Name, string | null>> = {}
  for (const name of names) {
    const value = fields[name]
    // Null is kept apart from a missing field: it was sent on purpose, while what is missing or of
    // another type gets no key at all.
    if (typeof value === 'string' || value === null) texts[name] = value
  }
  return texts
}

function settleReaction(fields: Fields, stored?: DiaryRow): Fields {
  const reaction = textsIn(fields, 'reactionAt', 'reactionText', 'okAt', 'photoId')
  // The normalized fields come last, so they win over what was sent. For a new row there is
  // nothing stored to compare with, and the second argument is undefined.
  return { ...fields, ...normSolidReaction(reaction, stored && textsIn(stored, 'okAt', 'photoId')) }
}

function nameSymptom(fields: Fields, stored?: DiaryRow): Fields {
  // An edit may send a single field, so the entry is judged as it will be after the edit: stored
  // values first, sent ones over them.
  const entry = textsIn(
    { ...stored, ...fields },
    ...(['kind', 'symptom', 'symptomRef', 'illRef', 'spitAmount', 'spitTexture'] as const),
  )
  return {
    ...fields,
    ...normSymptomEntry(isRenamed(fields, stored) ? { ...entry, symptomRef: null } : entry),
  }
}

/** The reference of before belonged to the words of before: new ones speak for themselves. */
function isRenamed({ symptom, symptomRef }: Fields, stored?: DiaryRow): boolean {
  // Words that were not sent change nothing, and a reference that was sent along is taken at its
  // word.
  if (symptom === undefined || symptomRef !== undefined) return false
  // Even unchanged words count as new if they have a reference of their own, so that it can
  // replace the stored one.
  return symptom !== stored?.symptom || symptomRefOf(symptom) !== undefined
}

function trimSize(fields: Fields): Fields {
  return typeof fields.size === 'string' ? { ...fields, size: fields.size.trim() } : fields
}

for (const family of FAMILIES) registerRecordFamily(family)

function registerRecordFamily({ path, kind, isShared, hasEdit, ownsPhotos, normalize = told }: RecordFamily) {
  /** The child the record belongs to; none for what belongs to the family. */
  const childOf = (request: LocalRequest) => (isShared ? undefined : resolveBaby(request))

  // The id is the last part of the path, wherever that is: 'health/events' has one part more than
  // 'marks'.
  async function rowNamedBy({ diary, parts }: LocalRequest): Promise<DiaryRow> {
    const row = await diary.get(kind, parts.at(-1) ?? '')
    if (!row) throw new Refusal(404, 'err.entryMissing')
    return row
  }

  registerHandler('POST', path, async (request) => {
    const child = await childOf(request)
    const { body, diary, now } = request
    if (!isRecord(body) || typeof body.id !== 'string') throw new Refusal(400, 'err.invalid')
    // A record that is sent again, say after a lost answer, is reported as created and the stored
    // row stays as it is.
    if (await diary.get(kind, body.id)) return created()
    const user = child?.user ?? userIn(await diary.meta('user'))
    // Id, child and signature come after the sent fields and override them. Shared rows get an
    // empty `babyId`, which is what the GET below looks for.
    diary.put(kind, { ...normalize(body), id: body.id, babyId: child?.baby.id ?? '', ...signed(user, now) })
    return created()
  })

  registerHandler('GET', path, async (request) => {
    const { diary, query } = request
    const child = await childOf(request)
    const own = await rowsOfBaby(diary, kind, child?.baby ?? { id: '' })
    const wanted = query.get('kind')
    // Marks that are still running are listed only when asked for with `run=1`.
    const hidesRunning = kind === 'marks' && query.get('run') !== '1'
    const rows = own.filter(
      (row) => (!wanted || row.kind === wanted) && !(hidesRunning && isRunningMark(row)),
    )
    // A path with a cap gives its newest rows up to that number and ignores paging; the others are
    // paged by the query.
    const cap = LIST_CAPS[`/${path}`]
    return jsonResponse(cap === undefined ? pageRows(rows, query) : newestFirst(rows).slice(0, cap))
  })

  if (hasEdit) {
    registerHandler('PATCH', `${path}/:id`, async (request) => {
      // The child isn't used here, but if resolving it fails, the request ends before anything is
      // changed.
      await childOf(request)
      const row = await rowNamedBy(request)
      const fields = isRecord(request.body) ? told(request.body) : {}
      // The id comes last, so that an edit can't store the row under another one.
      const next = { ...row, ...normalize(fields, row), id: row.id }
      request.diary.put(kind, next)
      // Gets the row as it was and as it is now; after a DELETE there is only the former to give.
      if (ownsPhotos) dropPhotosOfRow(request.diary, row, next)
      return done()
    })
  }

  registerHandler('DELETE', `${path}/:id`, async (request) => {
    await childOf(request)
    const row = await rowNamedBy(request)
    request.diary.remove(kind, row.id)
    if (ownsPhotos) dropPhotosOfRow(request.diary, row)
    return done()
  })
}

/**
 * Needed for shared records, which have no child whose lookup would bring the user along. A diary
 * without a user is an error of the diary, not of the request, so this is no `Refusal`.
 */
function userIn(value: unknown): { id: string } {
  if (isRecord(value) && typeof value.id === 'string') return { id: value.id }
  throw new Error('The diary has no user')
}
