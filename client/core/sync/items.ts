import { isRecord } from '../platform/outside'

export type Body = Record<string, unknown>

/** A write that the service has not confirmed yet. */
export type OutboxItem = {
  /** Items with the same id replace each other. */
  id: string
  /** `POST` when absent. */
  method?: string
  /** With its query, and normally with the child it is about. */
  path: string
  body?: Body
  /** Goes with the support chat's token. */
  chat?: boolean
  /** May have reached the service already. */
  sent?: boolean
  tries?: number
  /** When it first failed, in ms. */
  since?: number
  /** Before this time, in ms, it isn't tried again. */
  next?: number
  /** Has failed for long, and is tried seldom. */
  held?: boolean
  /** How the service refused it last. */
  refusedCode?: string
}

export const methodOf = (item: Pick<OutboxItem, 'method'>) => item.method ?? 'POST'

/** The path without its query. */
export const pathOf = (path: string): string => path.split('?')[0] ?? ''

export const sameJson = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

const bodyId = (body: Body | undefined) => (typeof body?.id === 'string' ? body.id : undefined)

/** The entry that a write is about. */
export function targetId(method: string, path: string, body?: Body): string {
  const created = method === 'POST' ? bodyId(body) : undefined
  if (created) return created
  const segments = pathOf(path).split('/').filter(Boolean)
  const last = segments.at(-1) ?? ''
  return ['seen', 'reaction'].includes(last) && segments.length > 2 ? (segments.at(-2) ?? '') : last
}

export const targetOf = (item: OutboxItem) => targetId(methodOf(item), item.path, item.body)

const STASH_MERGE = '/stash/merge'
const STASH_UNMERGE = '/stash/unmerge'

/** All entries that a write changes. */
export function touchedBy(method: string, path: string, body?: Body): string[] {
  const base = method === 'POST' ? pathOf(path) : ''
  const listed = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
  const others =
    base === STASH_MERGE
      ? listed(body?.ids)
      : base === STASH_UNMERGE
        ? listed(body?.restore).map((entry) => Object(entry).id)
        : undefined
  const ids = others ? [body?.id, ...others] : [targetId(method, path, body)]
  return ids.filter((id): id is string => typeof id === 'string' && id !== '')
}

export function touchedIds(item: OutboxItem): string[] {
  const ids = touchedBy(methodOf(item), item.path, item.body)
  return ids.length > 0 ? ids : [item.id]
}

export const isCreationOf = (item: OutboxItem, target: string) =>
  methodOf(item) === 'POST' && bodyId(item.body) === target

/** All texts in what a write says, however deep. */
export function textsIn(value: unknown): string[] {
  if (typeof value === 'string') return [value]
  return typeof value === 'object' && value !== null ? Object.values(value).flatMap(textsIn) : []
}

/** What a write says, without the texts that are not meant, and the fields that hold them. */
export function withoutTexts(value: unknown, isMeant: (text: string) => boolean): unknown {
  const isLeft = (inner: unknown) => typeof inner !== 'string' || isMeant(inner)
  if (Array.isArray(value)) return value.filter(isLeft).map((inner) => withoutTexts(inner, isMeant))
  if (!isRecord(value)) return value
  const left = Object.entries(value).filter(([, inner]) => isLeft(inner))
  return Object.fromEntries(left.map(([name, inner]) => [name, withoutTexts(inner, isMeant)]))
}

/** The child that a write adds to the family. */
export const babyCreationOf = (item: OutboxItem): string | undefined =>
  methodOf(item) === 'POST' && pathOf(item.path) === '/babies' ? bodyId(item.body) : undefined

/** Whether the write changes an entry that exists; one on hold doesn't count. */
export function isEditItem(item: OutboxItem): boolean {
  if (item.held) return false
  const isStash = [STASH_MERGE, STASH_UNMERGE].includes(pathOf(item.path))
  return isStash || methodOf(item) !== 'POST' || !bodyId(item.body)
}

/** Where a fault report says that a write was lost. */
export const faultPlace = (item: OutboxItem) => `${methodOf(item)} ${item.path}`

/** A write in a line of the log, without what it says. */
export const describeItem = (item: OutboxItem) =>
  `${methodOf(item)} ${pathOf(item.path).replace(/\/[0-9a-f-]{36}/gi, '/:id')} ${item.id.slice(0, 8)}`
