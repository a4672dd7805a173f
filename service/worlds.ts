/*
 * Shows a story world as one family sees it, and keeps its wish to hear of the next story. The two
 * wait routes change the family's `waitsFor`, which the world's own route and `withWaiting` read
 * back as `waiting`.
 */
import { Hono } from 'hono'
import type { WorldRef } from '../shared/stories/records.ts'
import { done, notFound, withoutEmptyLists } from './answers.ts'
import type { Family } from './families.ts'
import { worldOf } from './library.ts'
import type { Desk } from './service.ts'

/** Whether the family waits for the next story of a story's world. */
export function withWaiting<Kind extends { world?: WorldRef }>(
  story: Kind,
  family: Family | undefined,
): Kind {
  if (!story.world || !family?.waitsFor.has(story.world.id)) return story
  // Marks a copy, so the story passed in stays without this family's flag.
  return { ...story, world: { ...story.world, waiting: true } }
}

export function worldRoutes({ families }: Desk) {
  const routes = new Hono()

  routes.get('/:id', async (c) => {
    const id = c.req.param('id')
    const world = await worldOf(id, c.req.query('lang') ?? 'en')
    if (!world) throw notFound()
    const family = families.of(c.req.raw)
    const cast = world.cast.map((member) => {
      // World and member together make the key: `w1` and `m2` look up `w1/m2`.
      const mine = family?.taken.get(`${id}/${member.id}`)
      return mine ? { ...member, mine } : member
    })
    // A request without a family still gets the world, with `waiting` false.
    return c.json(withoutEmptyLists({ ...world, cast, waiting: family?.waitsFor.has(id) ?? false }))
  })
  routes.post('/:id/wait', (c) => {
    families.signedIn(c.req.raw).waitsFor.add(c.req.param('id'))
    return done()
  })
  routes.delete('/:id/wait', (c) => {
    families.signedIn(c.req.raw).waitsFor.delete(c.req.param('id'))
    return done()
  })
  return routes
}
