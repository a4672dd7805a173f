import { isRecord } from '../platform/outside'
import { type Body, pathOf, targetId, touchedBy } from './subjects'

export { type Body, pathOf, planNamesOf, targetId, touchedBy } from './subjects'

/** What this device notes about a write while it waits; it says nothing to the service. */
export type Marks = {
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

/** A write that the service has not confirmed yet. */
export type OutboxItem = Marks & {
  /** Items with the same id replace each other. */
  id: string
  /** `POST` when absent. */
  method?: string
  /** With its query, and normally with the child it is about. */
  path: string
  body?: Body
  /** Goes with the support chat's token. */
  chat?: boolean
}

export const methodOf = (item: Pick<OutboxItem, 'method'>) => item.method ?? 'POST'

export const sameJson = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** What a write says, whatever was noted about it: by this it is recognised. */
export function saidBy(item: Partial<OutboxItem>): string {
  const { sent: _sent, tries: _tries, since: _since, next: _next, held: _held, ...others } = item
  const { refusedCode: _code, ...said } = others
  return JSON.stringify(said)
}

export const targetOf = (item: OutboxItem) => targetId(methodOf(item), item.path, item.body)

export function touchedIds(item: OutboxItem): string[] {
  const ids = touchedBy(methodOf(item), item.path, item.body)
  return ids.length > 0 ? ids : [item.id]
}

export const isCreationOf = (item: OutboxItem, target: string) =>
  methodOf(item) === 'POST' && item.body?.id === target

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

const isNewEntry = (item: OutboxItem) => methodOf(item) === 'POST' && typeof item.body?.id === 'string'

/** The child that a write adds to the family. */
export const babyCreationOf = (item: OutboxItem): string | undefined =>
  isNewEntry(item) && pathOf(item.path) === '/babies' ? targetOf(item) : undefined

/** Whether the write changes an entry that exists; one on hold doesn't count. */
export function isEditItem(item: OutboxItem): boolean {
  if (item.held) return false
  return touchedIds(item).length > 1 || !isNewEntry(item)
}

/** Where a fault report says that a write was lost. */
export const faultPlace = (item: OutboxItem) => `${methodOf(item)} ${item.path}`

/** A write in a line of the log, without what it says. */
export const describeItem = (item: OutboxItem) =>
  `${methodOf(item)} ${pathOf(item.path).replace(/\/[0-9a-f-]{36}/gi, '/:id')} ${item.id.slice(0, 8)}`
