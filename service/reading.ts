/*
 * Serves the library that a family reads from, the pictures, films and sounds that go with it, and
 * the marks that the family gives its stories. A library request is fitted to the age and likes of
 * the children, and its stories then pass through `withWaiting` for that family. Media routes find
 * a file or make a chime and let it be cached for a year. Marks live in the family's own map,
 * which the GET and PUT routes share.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import { A_YEAR, bodyOf, done, notFound, withoutEmptyLists } from './answers.ts'
import type { Family } from './families.ts'
import { sendFile } from './files.ts'
import { libraryOf, storyLanguages, stylesOf } from './library.ts'
import { chime } from './musicBox.ts'
import { artFile, clipFile, largeArtFile, largeClipFile, styleFile, wideArtFile } from './pictures.ts'
import type { Desk } from './service.ts'
import { withWaiting } from './worlds.ts'

/** The library with its pictures and sounds, and what a family thinks of its stories. */
export function readingRoutes({ families, received }: Desk) {
  const routes = new Hono()

  routes.get('/langs', async (c) => c.json({ langs: await storyLanguages() }))
  routes.get('/styles', async (c) => c.json(await stylesOf(c.req.query('lang') ?? 'en')))
  routes.get('/library', async (c) => {
    const family = families.of(c.req.raw)
    const { lang = 'en', age = 4, who } = c.req.query()
    // Query values are text, so the age is turned into a number. Without a family there are no
    // likes, and the library still opens.
    const library = await libraryOf(lang, Number(age), likesOf(family, who))
    const noteWaiting = (stories = library.stories) => stories.map((story) => withWaiting(story, family))
    return c.json(withoutEmptyLists({ ...library, stories: noteWaiting(), play: noteWaiting(library.play) }))
  })

  routes.get('/art/:art', async (c) => {
    const { spot, anim, hd, wide } = c.req.query()
    const name = spot ?? c.req.param('art')
    // A `spot` replaces the name in the path: `/art/a?spot=b` looks for clip `b`. With no such
    // clip it goes on to the still of `b`, whereas `anim` ends in a 404.
    const clip = anim === 'hd' ? await largeClipFile(name) : spot || anim ? await clipFile(name) : undefined
    if (clip) return sendFile(c.req.raw, clip, 'video/mp4', A_YEAR)
    const still = hd ? largeArtFile : wide ? wideArtFile : artFile
    const picture = anim ? undefined : await still(name)
    if (!picture) throw notFound()
    return sendFile(c.req.raw, picture, 'image/webp', A_YEAR)
  })
  routes.get('/styles/img/:file', async (c) => {
    const picture = await styleFile(c.req.param('file'))
    if (!picture) throw notFound()
    return sendFile(c.req.raw, picture, 'image/webp', A_YEAR)
  })
  routes.get('/:kind{sfx|voices}/:id', (c) =>
    sendFile(c.req.raw, chime(c.req.param('id')), 'audio/wav', A_YEAR),
  )

  routes.get('/marks', (c) => c.json([...families.signedIn(c.req.raw).marks.values()]))
  routes.put('/:id/mark', async (c) => {
    const { marks } = families.signedIn(c.req.raw)
    const storyId = c.req.param('id')
    const change = await bodyOf(c, MARK)
    received.marks.push({ storyId, ...change })
    const { score, fav } = change
    const mark = marks.get(storyId) ?? { storyId, fav: false }
    // A score is never 0, so a plain test will do, but `fav: false` has to get through to take a
    // heart away. After a score of 2, `{ fav: true }` keeps the 2.
    marks.set(storyId, { ...mark, ...(score && { score }), ...(fav !== undefined && { fav }) })
    return done()
  })
  return routes
}

/** What the child who listens is fond of, or all of the family's children. */
const likesOf = (family: Family | undefined, who?: string) =>
  (family?.cast ?? [])
    .filter(({ id, role }) => (who ? id === who : role === 'girl' || role === 'boy'))
    .flatMap(({ likes = [] }) => likes)

const MARK = z.object({
  score: z.optional(z.union([z.literal(1), z.literal(2), z.literal(3)])),
  fav: z.optional(z.boolean()),
  opened: z.optional(z.boolean()),
  ended: z.optional(z.boolean()),
  tags: z.optional(z.array(z.enum(['long', 'boring', 'scary', 'wrongVoice', 'typos']))),
  note: z.optional(z.nullable(z.string())),
})
