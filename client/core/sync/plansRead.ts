/** What the medicine plans held when this page read them: a change tells only the revision that it was made from. */

import { listOf, recordOf } from '../platform/outside'
import { type Body, pathOf } from './items'

const MOST_PLANS = 50

/** By the child and the revision, the latest last. */
const read = new Map<string, unknown[]>()

export function notePlansRead(plans: unknown): void {
  for (const { babyId, rev = 0, items } of listOf(plans).map(recordOf)) {
    const key = `${babyId} ${rev}`
    read.delete(key)
    read.set(key, listOf(items))
  }
  for (const key of [...read.keys()].slice(0, -MOST_PLANS)) read.delete(key)
}

export const forgetPlansRead = () => read.clear()

const childOf = (path: string) => /^\/med-plans\/([^/]+)$/.exec(pathOf(path))?.[1]

/** The change of a medicine plan with what it was made from. */
export function withBase(path: string, body: Body): Body {
  const base = read.get(`${childOf(path)} ${body.baseRev}`)
  return base && body.base === undefined ? { ...body, base } : body
}

/** What the service is told. It knows a medicine plan by its revision; the rest is for this device. */
export function withoutBase(path: string, body: Body | undefined): Body | undefined {
  if (!body || !childOf(path)) return body
  const { base: _, ...told } = body
  return told
}
