import type { Context, Hono } from 'hono'
import * as z from 'zod/mini'
import { bodyOf, notFound, Refusal } from '../answers.ts'
import type { Family } from '../families.ts'
import type { Desk } from '../service.ts'
import type { Row, Space } from './spaces.ts'

/** A write to a diary: who makes it, where, and what it says. */
export type Write = {
  space: Space
  family: Family
  /** The child that it is about. */
  babyId: string
  body: Record<string, unknown> & { id?: string }
  /** The last piece of the path that isn't a word. */
  id: string
  headers: Headers
  now: number
  /** Keeps a row as this family's change. */
  put: (kind: string, row: Row) => Row
  remove: (kind: string, id: string) => void
}

/** Answers a write: with what it says, else with 200, or 201 when something was created. */
export type OnWrite = (method: string, path: string, answer: (write: Write) => object | undefined) => void

export function writesTo(routes: Hono, { families, spaces, photos, received, now }: Desk): OnWrite {
  return (method, path, answer) =>
    routes.on(method, path, async (c) => {
      const family = families.signedIn(c.req.raw)
      const space = spaces.of(family)
      if (space.isGone('babies', babyOf(c, family))) throw notFound()
      const hasBody = method !== 'DELETE' || c.req.header('Content-Type') !== undefined
      const body = hasBody ? await bodyOf(c, FIELDS) : {}
      const { pathname } = new URL(c.req.url)
      received.writes.push({ method, path: pathname.replace('/api', ''), ...(hasBody && { body }) })

      const named = [body.photoId, body.foodPhotoId, body.maskId].filter((photo) => typeof photo === 'string')
      if (named.some((photo) => !photos.isOf(family.spaceId, photo))) throw new Refusal(400, 'No such photo')
      const said = answer({
        space,
        family,
        babyId: babyOf(c, family),
        body,
        id: c.req.param('id') ?? '',
        headers: c.req.raw.headers,
        now: now(),
        put(kind, row) {
          space.put(kind, row, family.id)
          return row
        },
        remove: (kind, id) => space.remove(kind, id, family.id),
      })
      return c.json(said ?? { ok: true }, method === 'POST' ? 201 : 200)
    })
}

const FIELDS = z.looseObject({ id: z.optional(z.string()) })

/** The child that a request is about. */
export const babyOf = (c: Context, { babies }: Family) => c.req.query('baby') ?? babies[0]?.id ?? ''

export const signed = ({ family, now }: Write) => ({
  createdBy: family.id,
  createdAt: new Date(now).toISOString(),
})
