/*
 * Checks how lookups of drawn pages are batched, shaped and dropped on a reset, and how many page
 * blobs stay cached. A stubbed `fetch` answers for the service and notes each request: lookups in
 * `asked`, page addresses in `pages`. The caches are module state that outlives a test, so they
 * are emptied before each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fetchPageBlob } from './pages'
import {
  awaitReadiness,
  readyPages,
  requestColoringReadiness,
  resetColoringCache,
  shapedPages,
} from './readiness'

type Asked = { arts: string[]; casts: string[]; shape?: string }
let asked: Asked[]
let pages: string[]
let window = { width: 0, height: 0 }

beforeEach(() => {
  resetColoringCache()
  asked = []
  pages = []
  window = { width: 500, height: 900 }
  // The getters read `window` on each call, so a test can still change the size after this setup.
  vi.spyOn(globalThis, 'innerWidth', 'get').mockImplementation(() => window.width)
  vi.spyOn(globalThis, 'innerHeight', 'get').mockImplementation(() => window.height)
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    if (!url.endsWith('/ready')) {
      pages.push(url)
      return new Response('page')
    }
    const body: Asked = JSON.parse(`${init?.body}`)
    asked.push(body)
    const ready = Object.fromEntries(
      body.arts.map((art) => [`art:${art}`, { little: `${art}-${body.shape ?? ''}` }]),
    )
    return Response.json({ ready, shaped: ready })
  })
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

test('pictures that come into view together are asked for together, each once', async () => {
  const sources = Array.from({ length: 130 }, (_, index) => ({ art: `a${index}` }))
  for (const source of sources) requestColoringReadiness(source)
  // Still in the same turn, so these 130 repeats fall on keys that the batch already holds.
  requestColoringReadiness(sources)
  await awaitReadiness(sources, 'portrait')
  expect(asked.map(({ arts }) => arts.length)).toEqual([64, 64, 2])
  requestColoringReadiness(sources)
  await awaitReadiness(sources, 'portrait')
  expect(asked).toHaveLength(3)
})

test('a wide window asks for pages of its own shape', async () => {
  // The shorter side, 700, reaches 600, so the shape is square and not landscape.
  window = { width: 800, height: 700 }
  requestColoringReadiness({ art: 'owl' })
  await awaitReadiness([{ art: 'owl' }], 'square')
  expect(asked[0]?.shape).toBe('square')
  expect(shapedPages.get('square:art:owl')).toEqual({ little: 'owl-square' })
})

test('what was asked before a sign-out is not kept after it', async () => {
  requestColoringReadiness({ art: 'owl' })
  // Sends the batch at once, so the reset meets a request under way, whose answer is dropped
  // because the generation has moved on.
  const lookup = awaitReadiness([{ art: 'owl' }], 'portrait')
  const page = fetchPageBlob('p1')
  resetColoringCache()
  await Promise.all([lookup, page])
  expect(readyPages.size).toBe(0)
  await fetchPageBlob('p1')
  expect(pages).toHaveLength(2)
})

test('the 64 pages used last stay at hand', async () => {
  for (let index = 0; index < 64; index++) await fetchPageBlob(`p${index}`)
  // Reading p0 again leaves p1 unused for longest, so `new`, the 65th page, pushes out p1.
  await fetchPageBlob('p0')
  await fetchPageBlob('new')
  pages = []
  await fetchPageBlob('p0')
  await fetchPageBlob('p1')
  expect(pages.map((url) => url.split('/').at(-1))).toEqual(['p1'])
})
