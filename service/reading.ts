import { Hono } from 'hono'
import * as z from 'zod/mini'
import { bodyOf, done, notFound } from './answers.ts'
import { sendFile } from './files.ts'
import { artFile, libraryOf, libraryStory, narrationFile, storyLanguages, worldOf } from './library.ts'
import type { Desk } from './service.ts'

const A_YEAR = 'public, max-age=31536000, immutable'

/** The library, its stories with their pictures and narrations, and what a family thinks of them. */
export function readingRoutes({ families }: Desk) {
  const routes = new Hono()

  routes.get('/langs', async (c) => c.json({ langs: await storyLanguages() }))
  routes.get('/library', async (c) =>
    c.json(await libraryOf(c.req.query('lang') ?? 'en', Number(c.req.query('age') ?? 4))),
  )

  routes.get('/art/:art', async (c) => {
    const picture = await artFile(c.req.query('spot') ?? c.req.param('art'))
    if (!picture || c.req.query('anim')) throw notFound()
    return sendFile(c.req.raw, picture, 'image/webp', A_YEAR)
  })
  routes.get('/audio/:id/file', async (c) => {
    const sound = await narrationFile(c.req.param('id'))
    if (!sound) throw notFound()
    return sendFile(c.req.raw, sound, 'audio/mp4')
  })

  routes.get('/marks', (c) => c.json([...families.signedIn(c.req.raw).marks.values()]))
  routes.put('/:id/mark', async (c) => {
    const { marks } = families.signedIn(c.req.raw)
    const storyId = c.req.param('id')
    const { score, fav } = await bodyOf(c, MARK)
    const mark = marks.get(storyId) ?? { storyId, fav: false }
    marks.set(storyId, { ...mark, ...(score && { score }), fav: fav ?? mark.fav })
    return done()
  })

  routes.get('/worlds/:id', async (c) => {
    const world = await worldOf(c.req.param('id'), c.req.query('lang') ?? 'en')
    if (!world) throw notFound()
    return c.json(world)
  })
  routes.get('/cast', (c) => c.json(families.signedIn(c.req.raw).cast))
  routes.get('/drawings/all', (c) =>
    c.json({ drawings: [...families.signedIn(c.req.raw).drawings.values()] }),
  )
  routes.get('/', (c) => c.json(families.signedIn(c.req.raw).stories))
  routes.get('/:id', async (c) => {
    const own = families.of(c.req.raw)?.stories.find((story) => story.id === c.req.param('id'))
    const story = own ?? (await libraryStory(c.req.param('id')))
    if (!story) throw notFound()
    return c.json(story)
  })
  return routes
}

const MARK = z.object({
  score: z.optional(z.union([z.literal(1), z.literal(2), z.literal(3)])),
  fav: z.optional(z.boolean()),
  opened: z.optional(z.boolean()),
  ended: z.optional(z.boolean()),
  tags: z.optional(z.array(z.string())),
  note: z.optional(z.nullable(z.string())),
})
