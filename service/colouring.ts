/*
 * Serves pages to colour in and keeps the drawings made of them. A page is named by art, level and
 * shape, as in `fox.little.square`, and that name ties the steps together: an order answers with
 * it, the page route fetches by it, and a saved drawing gets its art and level back out of it.
 * Ordered pages are remembered in one set for all accounts, while drawings belong to the family
 * that signed in.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import type { ColoringPages, Drawing, PageShape } from '../shared/stories/records.ts'
import { A_YEAR, bodyOf, done, notFound, Refusal } from './answers.ts'
import { heroesOf } from './cast.ts'
import type { Family } from './families.ts'
import { sendFile } from './files.ts'
import { coverArts } from './library.ts'
import { linesOf, pageFile } from './lines.ts'
import { faceOf } from './pictures.ts'
import type { Desk } from './service.ts'
import { storyFor } from './stories.ts'

const MOST_SOURCES = 64
const LEVELS = ['little', 'big'] as const

type Source = { art?: string; cast?: string }

/** Pages to colour in, and the drawings that children made of them. */
export function colouringRoutes({ families, pictures, make, faults }: Desk) {
  const routes = new Hono()
  /** Pages that were ordered. */
  const drawn = new Set<string>()
  /** The covers of the library are drawn already, but not for a phone that lies on its side. */
  const isReady = (art: string, page: string, shape: PageShape, covers: Set<string>) =>
    drawn.has(page) || (shape !== 'landscape' && covers.has(art))

  /** The library picture that a source is drawn from: a hero whose photo was sent gets the face of the role. */
  function artOf({ art, cast }: Source, family: Family | undefined) {
    // An art wins when both are sent. A cast id is looked up only in the given family; with no
    // family, or no such hero, the result is undefined, and both callers allow for that.
    if (art) return art
    const member = family?.cast.find(({ id }) => id === cast)
    return member && (pictures.get(member.portrait)?.art ?? faceOf(member))
  }

  // Tells for each source which pages count as ready. Answers are keyed by `art:` or `cast:` plus
  // the id, so an art and a hero with the same id don't collide, and a source sent twice gives one
  // key.
  routes.post('/coloring/ready', async (c) => {
    const { arts, casts, shape } = await bodyOf(c, READY)
    const family = families.of(c.req.raw)
    const covers = await coverArts()
    const sources: [string, Source][] = [
      ...arts.map((art): [string, Source] => [`art:${art}`, { art }]),
      ...casts.map((cast): [string, Source] => [`cast:${cast}`, { cast }]),
    ]
    const pagesOf = (wanted: PageShape): ColoringPages =>
      Object.fromEntries(
        sources.map(([key, source]) => {
          // A source without a picture becomes the empty art. Its page would be
          // `.little.portrait`, which no order puts into `drawn`, because an empty art is refused
          // there.
          const art = artOf(source, family) ?? ''
          const pages = LEVELS.map((level) => [level, `${art}.${level}.${wanted}`] as const)
          return [key, Object.fromEntries(pages.filter(([, page]) => isReady(art, page, wanted, covers)))]
        }),
      )
    return c.json({ ready: pagesOf('portrait'), ...(shape && { shaped: pagesOf(shape) }) })
  })

  routes.post('/coloring', async (c) => {
    const { level, shape = 'square', ...source } = await bodyOf(c, PAGE_ORDER)
    const art = artOf(source, families.signedIn(c.req.raw))
    await make()
    if (faults.spoils('/stories/coloring')) throw new Refusal(409, 'Try later', { code: 'stories.busy' })
    // Looked up before the page goes into `drawn`, so a source without a picture, or a picture
    // without lines, ends in 422 and adds nothing to the ordered pages.
    const lines = art && (await linesOf(art, level))
    if (!lines) throw new Refusal(422, 'Nothing to colour', { code: 'stories.coloring' })
    const page = `${art}.${level}.${shape}`
    drawn.add(page)
    return c.json({ page, colors: lines.colours })
  })
  routes.get('/coloring/:page', async (c) => {
    const file = await pageFile(c.req.param('page'))
    if (!file) throw notFound()
    return sendFile(c.req.raw, file.bytes, file.type, A_YEAR)
  })
  routes.get('/:id/coloring', async (c) => {
    const id = c.req.param('id')
    const story = await storyFor(families.of(c.req.raw), id)
    // The set drops scenes that share a picture, and the story's own art is left out since it is
    // answered as `art`.
    const scenes = new Set((story.scenes ?? []).flatMap(({ art }) => (art && art !== story.art ? [art] : [])))
    const faces = (await heroesOf(id)).flatMap(({ name, portrait }) => (portrait ? [{ name, portrait }] : []))
    return c.json({ art: story.art, scenes: [...scenes], faces })
  })

  routes.get('/drawings/all', (c) =>
    c.json({ drawings: [...families.signedIn(c.req.raw).drawings.values()].reverse() }),
  )
  routes.put('/drawings/:id', async (c) => {
    const { drawings } = families.signedIn(c.req.raw)
    const id = c.req.param('id')
    const { preview, layer, ...fields } = await bodyOf(c, DRAWING)
    const [art = '', level = ''] = fields.page.split('.')
    const drawing: Drawing = {
      ...fields,
      id,
      colors: (await linesOf(art, level))?.colours,
      preview: pictures.keepUpload(preview, 'image/jpeg'),
      layer: pictures.keepUpload(layer, 'image/png'),
      source: await pictures.keepArt(art),
    }
    // A Map keeps the old place of a key that is set again. Deleting first moves a drawing that is
    // saved anew to the end, and `/drawings/all` turns the order round, so it comes first.
    drawings.delete(id)
    drawings.set(id, drawing)
    return done()
  })
  routes.delete('/drawings/:id', (c) => {
    families.signedIn(c.req.raw).drawings.delete(c.req.param('id'))
    return done()
  })
  routes.get('/drawings/:id/:kind{preview|layer|source}', (c) => {
    const picture = pictures.get(c.req.query('f'))
    if (!picture) throw notFound()
    return sendFile(c.req.raw, picture.bytes, picture.type, A_YEAR)
  })
  return routes
}

const READY = z
  .object({
    arts: z.array(z.string()),
    casts: z.array(z.string()),
    shape: z.optional(z.enum(['landscape', 'square'])),
  })
  .check(z.refine(({ arts, casts }) => arts.length + casts.length <= MOST_SOURCES))
const PAGE_ORDER = z.object({
  art: z.optional(z.string()),
  cast: z.optional(z.string()),
  level: z.enum(LEVELS),
  shape: z.optional(z.enum(['portrait', 'landscape', 'square'])),
})
const DRAWING = z.object({
  page: z.string(),
  title: z.string(),
  fills: z.record(z.string(), z.string()),
  preview: z.string(),
  layer: z.string(),
})
