/** All that a diary takes along to another account, as it was at one moment. */

import { isRecord, listOf, recordOf, stringsOf } from '../../core/platform/outside'
import { HOUR_MS } from '../../core/platform/spans'
import { serverNow } from '../../core/request/serverClock'
import { type DiaryRow, KINDS, type Kind, META, readAllStores, teethOf } from '../../core/storage/diary'
import { bookPhotoIds } from '../../core/sync/bookPhotos'
import { collectSyncedPrefs } from '../../core/theme/prefs'
import type { Baby } from '../backend/baby'
import { photosOfRow } from '../backend/photoUses'
import { instantOf } from '../rules/records'

/** These go as lists of their own, all others by their kind. */
const LISTS: readonly Kind[] = ['moods', 'selfLogs', 'cheatsheets', 'todos', 'notes']
const ROW_KINDS = KINDS.filter((kind) => !LISTS.includes(kind))
const PLANS = ['feedPlans', 'medPlans', 'mealPlans', 'supplyPlans', 'formulaPlans'] as const
const NOTES_LAST_MS = 72 * HOUR_MS

/** Something of a child: an entry, a tooth, a milestone or a plan. */
export type OfBaby = { babyId?: string | null; [field: string]: unknown }

/** The body that the service takes a diary in. */
export type DiaryDump = {
  babies: Baby[]
  user: Record<string, unknown>
  rows: Partial<Record<Kind, OfBaby[]>>
  milestones: OfBaby[]
  cheatsheets: OfBaby[]
  /** The session of the account that has the photos. */
  photosFrom?: string
  [part: string]: unknown
}

export type DumpReaders = {
  all: (kind: Kind) => Promise<DiaryRow[]>
  meta: (key: string) => Promise<unknown>
}

export async function dumpDiary(from?: DumpReaders): Promise<DiaryDump> {
  const { all, meta } = from ?? (await diaryAtOnce())
  const babies = listOf(await meta('babies')).filter(isBaby)
  const space = recordOf(await meta('space'))
  const ofBabies = async (read: (baby: Baby) => Promise<unknown>) =>
    (
      await Promise.all(
        babies.map(async (baby) =>
          listOf(await read(baby))
            .filter(isRecord)
            .map((item) => ({ ...item, babyId: baby.id })),
        ),
      )
    ).flat()
  const plansOf = async (name: string): Promise<OfBaby[]> =>
    listOf(await meta(name))
      .filter(isRecord)
      .filter(({ babyId }) => babies.some(({ id }) => id === babyId))
  const isOpen = ({ deletedAt }: DiaryRow) => !deletedAt
  // By a clock that runs ahead, all notes would be old.
  const now = serverNow()
  const isFresh = ({ createdAt }: DiaryRow) => now - instantOf(createdAt) <= NOTES_LAST_MS

  const rows = await Promise.all(ROW_KINDS.map(async (kind) => [kind, await all(kind)] as const))
  const plans = await Promise.all(PLANS.map(async (name) => [name, await plansOf(name)] as const))
  return {
    babies,
    features: recordOf(space.features),
    ...given(space, ['dayWay', 'bottleMilk']),
    ...filled(space, ['tare']),
    user: userOf(recordOf(await meta('user'))),
    rows: Object.fromEntries(rows.filter(([, list]) => list.length > 0)),
    teeth: await ofBabies(({ id }) => teethOf(id, meta)),
    milestones: await ofBabies(({ id }) => meta(`milestones:${id}`)),
    moods: await all('moods'),
    selfLogs: await all('selfLogs'),
    cheatsheets: await all('cheatsheets'),
    todos: (await all('todos')).filter(isOpen),
    notes: (await all('notes')).filter((note) => isOpen(note) && isFresh(note)),
    ...Object.fromEntries(plans),
  }
}

const isBaby = (value: unknown): value is Baby => isRecord(value) && typeof value.id === 'string'

function userOf(user: Record<string, unknown>) {
  const prefs = { ...recordOf(user.prefs), ...collectSyncedPrefs() }
  return {
    ...given(user, ['name', 'units', 'lang', 'home', 'homeWide']),
    ...given(user, ['homeMine', 'homePreset', 'homeMineWide', 'homePresetWide', 'shelf']),
    // What the app has found out by itself counts until somebody has chosen.
    ...(user.home == null && given(user, ['homeAuto'])),
    ...(user.homeWide == null && given(user, ['homeAutoWide'])),
    ...filled(user, ['scene', 'menuOff']),
    ...filled({ prefs }, ['prefs']),
    ...(user.kin != null && { kin: user.kin, kinLabel: user.kinLabel ?? null }),
    photoId: user.photoId ?? null,
  }
}

const given = (from: Record<string, unknown>, names: readonly string[]) =>
  Object.fromEntries(names.filter((name) => from[name] != null).map((name) => [name, from[name]]))

/** Those that hold anything. */
const filled = (from: Record<string, unknown>, names: readonly string[]) =>
  given(
    from,
    names.filter((name) => Object.keys(Object(from[name])).length > 0),
  )

async function diaryAtOnce(): Promise<DumpReaders> {
  const stores = await readAllStores()
  const values = new Map(stores.get(META)?.map(({ id, value }) => [id, value]))
  return { all: async (kind) => stores.get(kind) ?? [], meta: async (key) => values.get(key) ?? null }
}

/** The photos that a dump names anywhere. */
export function photosOfDump({ babies, user, rows, milestones, cheatsheets }: DiaryDump): Set<string> {
  const scenes = Object.values(recordOf(user.scene)).map(recordOf)
  const own = cheatsheets.filter(({ catalogId }) => !catalogId)
  return new Set([
    ...[user, ...babies, ...Object.values(rows).flat(), ...milestones, ...own].flatMap(photosOfRow),
    ...scenes.flatMap(({ photo, sleep }) => stringsOf([photo, sleep])),
    ...babies.flatMap(({ book }) => photosOfBook(book)),
  ])
}

export function photosOfBook(book: unknown): string[] {
  const { photos, masks } = bookPhotoIds(book)
  return [...photos, ...masks]
}
