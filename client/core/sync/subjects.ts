/**
 * What each write of the family is about, and what it does to an earlier one that still waits. Whoever queues writes,
 * sends them or shows them asks here.
 */

import { listOf } from '../platform/outside'
import { reopensEntry } from '../request/writeRules'
import { nextOccurrenceId } from './nextTodo'

export type Body = Record<string, unknown>

type Subject = {
  /** The field that tells apart what goes under one path. */
  part?: string
  /** These parts are entries of their own: none has to wait for another. */
  isList?: boolean
  /** Whether a write counts by itself, and is joined with no other one. */
  isAlone?: (body: Body) => boolean
  /** The entries that it changes beside its own. */
  others?: (body: Body, id: string) => unknown[]
  /** The entries that it makes, or brings back when they were deleted. */
  revives?: (body: Body, id: string) => unknown[]
  /** The name under which it waits, where another write to the entry has the usual one. */
  name?: string
  /** A deletion takes something of the entry away, or can be taken back; usually it leaves nothing. */
  deleted?: 'part' | 'restorable'
}

const PLAN: Subject = { deleted: 'part' }

/**
 * All that differs from the usual: a new entry brings its id along and replaces its own earlier version, edits of one
 * entry or setting are joined, a PUT says everything anew, and of other writes each counts.
 */
const SUBJECTS: Readonly<Record<string, Subject | undefined>> = {
  '/teeth': { part: 'tooth', isList: true },
  '/milestones': { part: 'skill', isList: true },
  '/todos': {
    // The service reads nothing else of a write that takes a deletion back.
    isAlone: (body) => body.done !== undefined || body.restore === true,
    // Of a to-do that is ticked off comes the next one.
    others: (body, id) => (body.done === undefined ? [] : [nextOccurrenceId(id)]),
    revives: (body, id) => (body.restore === true ? [id] : body.done === true ? [nextOccurrenceId(id)] : []),
    deleted: 'restorable',
  },
  // Milk that is used tells an amount, too: it is another one.
  '/stash': { isAlone: ({ status }) => status !== undefined },
  '/stash/merge': { others: ({ ids }) => listOf(ids) },
  '/stash/unmerge': {
    name: 'unmerge:',
    others: ({ restore }) => listOf(restore).map((part) => Object(part).id),
  },
  '/feed-plans': PLAN,
  '/med-plans': PLAN,
  '/meal-plans': PLAN,
  '/formula-plans': PLAN,
  '/supply-plans': PLAN,
  '/space/features': { part: 'key' },
  '/space/tare': { part: 'key' },
  '/me/scene': { part: 'babyId' },
}

const USUAL: Subject = {}

/** The path without its query. */
export const pathOf = (path: string): string => path.split('?')[0] ?? ''

function subjectOf(path: string): Subject {
  const base = pathOf(path)
  return SUBJECTS[base] ?? SUBJECTS[base.slice(0, base.lastIndexOf('/'))] ?? USUAL
}

/** The plans of a child all go under its id; the path tells them apart. */
export const planNamesOf = (path: string): string[] => (subjectOf(path) === PLAN ? [pathOf(path)] : [])

const bodyId = (body: Body | undefined) => (typeof body?.id === 'string' ? body.id : undefined)

/** What is done to an entry goes under its path. */
const DONE_TO_ENTRY = ['seen', 'reaction', 'rate-tap']

/** The entry that a write is about. */
export function targetId(method: string, path: string, body?: Body): string {
  const created = method === 'POST' ? bodyId(body) : undefined
  if (created) return created
  const segments = pathOf(path).split('/').filter(Boolean)
  const last = segments.at(-1) ?? ''
  return DONE_TO_ENTRY.includes(last) && segments.length > 2 ? (segments.at(-2) ?? '') : last
}

/** All entries that a write changes. One that must wait holds back all later ones to the same. */
export function touchedBy(method: string, path: string, body: Body = {}): string[] {
  const { part = '', isList, others } = subjectOf(path)
  const target = targetId(method, path, body)
  const own = isList ? `${target} ${body[part]}` : target
  const ids = [own, ...(others?.(body, target) ?? [])]
  return ids.filter((id): id is string => typeof id === 'string' && id !== '')
}

/** Entries that are there after a write, also when this device has deleted them before. */
export function revivedBy(method: string, path: string, body: Body = {}): unknown[] {
  const created = method === 'POST' ? bodyId(body) : undefined
  return created ? [created] : (subjectOf(path).revives?.(body, targetId(method, path, body)) ?? [])
}

/** The name under which a write waits: the next one with the same name meets it. Older versions know it by this, too. */
export function nameOf(method: string, path: string, body: Body = {}): string {
  const { name = '', part = '' } = subjectOf(path)
  const id = [body.id, body.closeId].find((one) => typeof one === 'string')
  if (id !== undefined) return `${name}${id}`
  return [method, path, ...(body[part] === undefined ? [] : [body[part]])].join(' ')
}

/** Whether a write counts by itself: it is no correction of what was said before. */
export const countsAlone = (path: string, body: Body): boolean =>
  reopensEntry(body) || subjectOf(path).isAlone?.(body) === true

type Said = { method: string; path: string; body?: Body }

/**
 * What a write does to the earlier one of the same name. `isLast`: nothing about the entry came in between. Whoever
 * gives a name of its own to a write means that the next one takes its place.
 */
export function meetingOf(
  { method, path, body = {} }: Said,
  earlier: Said,
  isLast: boolean,
  ownName?: string,
): 'replaces' | 'joins' | 'follows' {
  if (method === 'PATCH' && earlier.method === 'PATCH') {
    const isJoined = isLast && ![earlier.body ?? {}, body].some((said) => countsAlone(path, said))
    return isJoined ? 'joins' : 'follows'
  }
  const isSame = () => JSON.stringify(body) === JSON.stringify(earlier.body ?? {})
  const isNews = method === 'POST' && !bodyId(body) && ownName === undefined
  if (isNews) return isLast && isSame() ? 'replaces' : 'follows'
  // Deleted, brought back and deleted again: the first deletion may be on its way, and nobody could tell them apart.
  return method !== 'POST' && !isLast && isSame() ? 'follows' : 'replaces'
}

/** Whether a write deletes its entry. A plan goes under its child's id: without the plan the child is still there. */
export const removesEntry = (method: string, path: string) =>
  method === 'DELETE' && subjectOf(path).deleted !== 'part'

/** Whether an entry that was never sent may go as if it had never been. */
export const isGoneForGood = (path: string) => subjectOf(path).deleted !== 'restorable'
