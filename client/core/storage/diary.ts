/** The family diary's rows on this device: the diary itself in local mode, else a mirror of the account's. */

import { listOf } from '../platform/outside'
import { safeRemove } from '../platform/storage'
import { reportFault } from '../reports/faults'
import { getMode, isMigrating } from '../session/modes'
import { type Durability, databaseOf } from './database'

export const DB = 'nuvika'
export const META = 'meta'
/** Rises with every new kind: a device that has the diary makes its store only then. */
const VERSION = 11
const DASH_COPY = 'nuvika.dash'

/** One store for each kind of record. */
export const KINDS = [
  'feedings',
  'sleeps',
  'diapers',
  'weights',
  'pumpings',
  'marks',
  'solids',
  'health',
  'vaccinations',
  'visits',
  'moments',
  'stash',
  'moods',
  'portions',
  'cheatsheets',
  'clothes',
  'walkFeels',
  'todos',
  'selfLogs',
  'labs',
  'notes',
] as const

export type Kind = (typeof KINDS)[number]
export type DiaryRow = { id: string; babyId?: string | null; [field: string]: unknown }
type MetaRow = { id: string; value: unknown }

/** `local`, or `cloud:` and the id of the space. */
export type DiaryOwner = 'local' | `cloud:${string}`

/** The session whose diary this is a copy of. */
export const MIRROR_TOKEN = 'mirror.token'

/** The meta records that hold lists of single children. */
export const PER_BABY_META =
  /^(teeth(:.*)?|milestones:.+|feedPlans|medPlans|mealPlans|formulaPlans|supplyPlans)$/

let isDataLost = false

/** Whether the engine, or the shell around it, said that the whole database was lost. */
export const dataLost = () => isDataLost

const tellsOfLoss = (event: IDBVersionChangeEvent) =>
  [Reflect.get(event, 'dataLoss'), Reflect.get(globalThis, 'nuvikaDataLoss')].includes('total')

const database = databaseOf(DB, VERSION, (opened, event) => {
  if (tellsOfLoss(event)) isDataLost = true
  for (const store of [...KINDS, META]) {
    if (!opened.objectStoreNames.contains(store)) opened.createObjectStore(store, { keyPath: 'id' })
  }
})

export const openDiary = database.open
export const withDiary = database.use

/** A diary that exists nowhere else must reach the disk before anyone calls it saved. */
const durability = (): Durability => (getMode() === 'local' ? 'strict' : 'relaxed')

function putAll(to: string, rows: readonly object[]): Promise<void> {
  const put = (store: IDBObjectStore) => {
    for (const row of rows) store.put(row)
  }
  return database.write(to, put, durability())
}

// ---- Rows ----

export const all = (kind: Kind): Promise<DiaryRow[]> => database.read(kind, (store) => store.getAll())

export async function getRow(kind: Kind, id: string): Promise<DiaryRow | null> {
  const row: DiaryRow | undefined = await database.read(kind, (store) => store.get(id))
  return row ?? null
}

export const putRow = (kind: Kind, row: DiaryRow): Promise<void> => putAll(kind, [row])

export async function putMany(kind: Kind, rows: readonly DiaryRow[]): Promise<void> {
  if (rows.length === 0) return
  await putAll(kind, rows)
}

export async function deleteMany(kind: Kind, ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return
  const remove = (store: IDBObjectStore) => {
    for (const id of ids) store.delete(id)
  }
  await database.write(kind, remove, durability())
}

/** Answers whether the row was there. */
export async function deleteIfExists(kind: Kind, id: string): Promise<boolean> {
  if (!(await getRow(kind, id))) return false
  await deleteMany(kind, [id])
  return true
}

/** Rows that are new, changed or gone (`null`), by their kind and id, and values of the diary as a whole. */
export type DiaryChanges = {
  rows: ReadonlyMap<Kind, ReadonlyMap<string, DiaryRow | null>>
  meta: ReadonlyMap<string, unknown>
  /** No row that was there before stays. */
  isEmptied?: boolean
  /** Nothing else that was there before stays, either. */
  isWiped?: boolean
}

type Stores = (name: string) => IDBObjectStore

/** Keeps all of it or, whatever happens to the page meanwhile, nothing. */
export async function keepChanges(changes: DiaryChanges): Promise<void> {
  if (changes.isWiped) dropDashCopy()
  const stores = storesOf(changes)
  if (stores.length > 0) await database.writeAll(stores, changing(changes), durability())
}

/** The same for the copy of an account's diary, as long as it is that account's: `isTheirs` is asked for its token. */
export async function keepInMirror(
  changes: DiaryChanges,
  isTheirs: (mirrorToken: unknown) => boolean,
): Promise<void> {
  if (storesOf(changes).length === 0) return
  let isKept = false
  const change = (storeOf: Stores) => {
    const asked = storeOf(META).get(MIRROR_TOKEN)
    asked.onsuccess = () => {
      isKept = isTheirs(asked.result?.value ?? null)
      if (isKept) changing(changes)(storeOf)
    }
  }
  await database.writeAll([...new Set([...storesOf(changes), META])], change, durability())
  if (!isKept) throw new OtherAccount()
}

/** The copy on this device has become another account's, or nobody's. */
export class OtherAccount extends Error {
  override name = 'OtherAccount'
}

function storesOf({ rows, meta, isEmptied, isWiped }: DiaryChanges): string[] {
  const kinds = isEmptied ? KINDS : rows.keys()
  return meta.size > 0 || isWiped ? [...kinds, META] : [...kinds]
}

const changing =
  ({ rows, meta, isEmptied, isWiped }: DiaryChanges) =>
  (storeOf: Stores) => {
    if (isEmptied) for (const kind of KINDS) storeOf(kind).clear()
    if (isWiped) storeOf(META).clear()
    for (const [kind, changed] of rows) {
      for (const [id, row] of changed) row ? storeOf(kind).put(row) : storeOf(kind).delete(id)
    }
    for (const [id, value] of meta) storeOf(META).put({ id, value })
  }

/** All rows at one moment: nothing can change between two of the stores. */
export async function readAllStores(): Promise<Map<string, DiaryRow[]>> {
  const stores = [...KINDS, META]
  const lists = await database.use((opened) => {
    const transaction = opened.transaction(stores, 'readonly')
    return Promise.all(stores.map((store) => rowsOf(transaction.objectStore(store))))
  })
  return new Map(stores.map((store, index) => [store, lists[index] ?? []]))
}

const rowsOf = (store: IDBObjectStore) =>
  new Promise<DiaryRow[]>((resolve, reject) => {
    const request: IDBRequest<DiaryRow[]> = store.getAll()
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

// ---- What belongs to the diary as a whole ----

export async function meta(key: string): Promise<unknown> {
  const row: MetaRow | undefined = await database.read(META, (store) => store.get(key))
  return row?.value ?? null
}

export const metaPut = (key: string, value: unknown): Promise<void> => metaPutMany({ [key]: value })

export const metaPutMany = (values: Readonly<Record<string, unknown>>): Promise<void> =>
  putAll(
    META,
    Object.entries(values).map(([id, value]) => ({ id, value })),
  )

export async function metaAll(): Promise<Record<string, unknown>> {
  const rows: MetaRow[] = await database.read(META, (store) => store.getAll())
  return Object.fromEntries(rows.map(({ id, value }) => [id, value]))
}

export const teethKey = (babyId: string) => `teeth:${babyId}`

/** Older diaries kept the teeth of their first child here, without its id. */
const FIRST_TEETH = 'teeth'

const isFirstBaby = async (babyId: string, read: typeof meta) =>
  fieldOf(listOf(await read('babies'))[0], 'id') === babyId

/** A child's teeth. An empty list is one, too: somebody has taken the last tooth out of it. */
export async function teethOf(babyId: string, read: typeof meta = meta): Promise<unknown[]> {
  const own = await read(teethKey(babyId))
  if (Array.isArray(own)) return own
  return (await isFirstBaby(babyId, read)) ? listOf(await read(FIRST_TEETH)) : []
}

/** Where the teeth of a child are kept that leaves the diary: the next one must not inherit them. */
export const teethKeysOf = async (babyId: string, read: typeof meta = meta): Promise<string[]> => [
  teethKey(babyId),
  ...((await isFirstBaby(babyId, read)) ? [FIRST_TEETH] : []),
]

const fieldOf = (value: unknown, name: string): unknown =>
  typeof value === 'object' && value !== null ? Reflect.get(value, name) : undefined

// ---- Whose diary it is ----

export const setOwner = (owner: DiaryOwner): Promise<void> => metaPut('owner', owner)

/** Nothing for an empty database. */
export async function diaryOwner(): Promise<DiaryOwner | null> {
  const owner = await meta('owner')
  if (owner === 'local' || isCloud(owner)) return owner
  const space = await meta('space')
  if (!space) return null
  const isOwn = getMode() === 'local' || isMigrating() || !(await meta('mirror.me'))
  return isOwn ? 'local' : `cloud:${fieldOf(space, 'id')}`
}

const isCloud = (owner: unknown): owner is `cloud:${string}` =>
  typeof owner === 'string' && owner.startsWith('cloud:')

export const isCloudOwner = async (read: typeof meta = meta): Promise<boolean> => isCloud(await read('owner'))

export async function hasDiaryData(): Promise<boolean> {
  if (listOf(await meta('babies')).length > 0) return true
  for (const kind of KINDS) {
    if ((await database.read(kind, (store) => store.count())) > 0) return true
  }
  return false
}

/** A diary that exists nowhere else. */
export const hasLocalDiary = async (): Promise<boolean> =>
  (await diaryOwner()) === 'local' && (await hasDiaryData())

// ---- Wiping ----

/** The diary on this device is no copy, and stays. */
export class DiaryKept extends Error {
  override name = 'DiaryKept'

  constructor() {
    super('Местный дневник не стирается как зеркало')
  }
}

export async function wipeMirror(): Promise<void> {
  if (await hasLocalDiary()) {
    reportFault('storage', { message: 'зеркало не стёрло местный дневник', place: 'wipe' })
    throw new DiaryKept()
  }
  await wipeDiary()
}

export async function wipeDiary(): Promise<void> {
  dropDashCopy()
  await clear(...KINDS, META)
}

export const clearKinds = (): Promise<void> => clear(...KINDS)

function clear(...stores: string[]): Promise<void> {
  const change = (storeOf: (name: string) => IDBObjectStore) => {
    for (const store of stores) storeOf(store).clear()
  }
  return database.writeAll(stores, change, durability())
}

export const dropDashCopy = () => safeRemove(DASH_COPY)
