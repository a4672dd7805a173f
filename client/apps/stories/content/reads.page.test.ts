/*
 * Checks what the story reads return when the service answers, fails or sends damaged data, and
 * when a kept copy stands in for it. Many tests read once while the service answers, which leaves
 * a copy in `localStorage`, then cut the network and read again. Others write copies under the
 * `stories.c.` keys themselves. Storage is emptied before each test and the `fetch` stub is
 * dropped after it, so neither copies nor answers carry over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError, NetError } from '../../../core/request/errors'
import { translate } from '../../../core/text/catalogue'
import { cachedStory, clearStoryCache } from './copies'
import { storyErrorText } from './errorText'
import { cachedLibrary, fetchLibrary } from './library'
import { fetchCast, fetchStory } from './reads'
import { fetchVoiceAsk } from './voiceAsk'
import { fetchWorld } from './worlds'

/**
 * Taken before any test stubs `fetch`; looked up later, it would be the stub itself and call
 * itself without end.
 */
const realFetch = window.fetch

/** Answers some paths in the service's place; all others reach the stand-in. */
function answer(answers: Record<string, () => Response>) {
  vi.stubGlobal('fetch', async (input: string, init?: RequestInit) => {
    // Keys match without the `/api` prefix and the query, so `/api/stories/a?day=…` finds
    // `/stories/a`.
    const path = new URL(input, location.href).pathname.replace(/^\/api/, '')
    // The answer is built anew for each request, because the body of a `Response` can be read only
    // once.
    return answers[path]?.() ?? realFetch(input, init)
  })
}
function goOffline() {
  // A `TypeError` is how the browser's own `fetch` reports a lost connection. The spy is returned
  // so that a test can count the requests.
  const asked = vi.fn(() => Promise.reject(new TypeError('Failed to fetch')))
  vi.stubGlobal('fetch', asked)
  return asked
}

beforeEach(() => localStorage.clear())
afterEach(() => vi.unstubAllGlobals())

test('without a network, the evening begins with the last library and the stories that were opened', async () => {
  const library = await fetchLibrary(4, null, 'ru')
  const [first] = library.stories
  const story = await fetchStory(`${first?.id}`)
  expect(story.segments.length).toBeGreaterThan(5)

  const asked = goOffline()
  expect((await fetchLibrary(4, null, 'ru')).stories).toEqual(library.stories)
  expect(await fetchStory(story.id)).toEqual(story)
  expect(cachedLibrary(4, 'ru')?.ofDay).toBe(library.ofDay)
  // Each was asked for once: the back-off of half a minute must not begin.
  expect(asked).toHaveBeenCalledTimes(2)
})

test('on a birthday without a network, the library of the year before stands in; the next one takes its place', async () => {
  const library = await fetchLibrary(4, 'mira', 'ru')
  goOffline()
  // The copy was written for age 4, yet asking for age 5 finds it, as long as the child is the
  // same.
  expect(cachedLibrary(5, 'ru', 'mira')?.ofDay).toBe(library.ofDay)
  expect((await fetchLibrary(5, 'mira', 'ru')).stories).toEqual(library.stories)
  expect(cachedLibrary(5, 'ru', 'other')).toBeNull()

  vi.unstubAllGlobals()
  await fetchLibrary(5, 'mira', 'ru')
  // Comparing the whole list of keys also shows that the copy for age 4 was removed.
  expect(Object.keys(localStorage).filter((key) => key.startsWith('stories.c.lib.'))).toEqual([
    'stories.c.lib.ru.5.mira',
  ])
})

test('an own story opens offline from the family’s list, if that has its text', async () => {
  const own = { id: 'own', title: 'Mira', mine: true, segments: [{ text: 'Once.' }] }
  // `short` has no segments, so it can't stand in and the network error reaches the caller.
  localStorage.setItem('stories.c.mine', JSON.stringify([own, { id: 'short', mine: true }]))
  goOffline()
  expect(await fetchStory('own')).toEqual(own)
  await expect(fetchStory('short')).rejects.toBeInstanceOf(NetError)
})

test('a story that is gone is forgotten', async () => {
  localStorage.setItem('stories.c.story.old', JSON.stringify({ id: 'old', segments: [] }))
  // The 404 makes `fetchStory` drop its copy before it throws the error on.
  await expect(fetchStory('old')).rejects.toMatchObject({ status: 404 })
  goOffline()
  // Had the copy survived, it would be returned here instead of an error.
  await expect(fetchStory('old')).rejects.toBeInstanceOf(NetError)
})

test('a language without stories is served the English ones, and keeps its own play stories', async () => {
  const play = [{ id: 'play-fi', title: 'Leikki', minutes: 3, age: 2 }]
  let isFirst = true
  answer({
    '/stories/library': () => {
      // The first request gets only a play story, later ones only a library story. The result
      // below joins `play` from the first with the language of the second.
      const served = isFirst ? { stories: [], play } : { stories: [{ id: 'a', title: 'Owl' }], play: [] }
      isFirst = false
      return Response.json(served)
    },
  })
  expect(await fetchLibrary(4, null, 'fi')).toMatchObject({ lang: 'en', fallback: true, play })
})

test('a forged voice link can’t aim a request at another path', async () => {
  const asked = vi.fn(() => Promise.resolve(Response.json({ name: 'Nana', kids: [], done: false })))
  vi.stubGlobal('fetch', asked)
  // `encodeURIComponent` leaves `..` as it is, and a URL would resolve it to the parent path. It
  // is refused without a request, as the single call listed below shows.
  await expect(fetchVoiceAsk('..')).rejects.toMatchObject({ status: 404 })
  await fetchVoiceAsk('../cast?x=')
  expect(asked.mock.calls.map(([url]: unknown[]) => new URL(`${url}`, location.href).pathname)).toEqual([
    '/api/stories/ask/..%2Fcast%3Fx%3D',
  ])
})

test('signing in as another family forgets the answers, also those under way, and nothing else', async () => {
  localStorage.setItem('stories.c.mine', '[]')
  localStorage.setItem('stories.c.story.a', '{}')
  localStorage.setItem('stories.history', '[]')
  answer({ '/stories/cast': () => Response.json([{ id: 'mira' }]) })
  // Not awaited, so that the cache is cleared while the request is still under way.
  const late = fetchCast()
  clearStoryCache()
  // The caller still gets its answer, but the answer is no longer written as a copy.
  expect(await late).toHaveLength(1)
  expect(Object.keys(localStorage)).toEqual(['stories.history'])
})

test('what the service leaves out reads as empty', async () => {
  const world = { id: 'fen', title: 'Fen' }
  answer({
    '/stories/library': () => Response.json({ play: [{ id: 'a', series: {}, world, why: { from: 3 } }] }),
    '/stories/a': () => Response.json({ id: 'a', series: {} }),
    '/stories/worlds/fen': () => Response.json({ ...world, versions: [{ id: 'a', series: {} }] }),
  })
  const { stories, play } = await fetchLibrary(4, null, 'en')
  expect(stories).toEqual([])
  const series = { parts: [] }
  expect(play).toEqual([
    { id: 'a', series, world: { ...world, faces: [], versions: [] }, why: { from: 3, topics: [] } },
  ])
  expect(await fetchStory('a')).toEqual({ id: 'a', segments: [], series })
  const versions = [{ id: 'a', series }]
  expect(await fetchWorld('fen', 4)).toEqual({ ...world, versions, cast: [], isKept: false })
  // The copy holds the same filled-in `versions`, and `isKept` tells it from a fresh answer.
  goOffline()
  expect(await fetchWorld('fen', 4)).toMatchObject({ versions, isKept: true })
})

test.each(['{}', '[null]', '"owl"', '{"id":"owl","segments":[null]}'])(
  'a story that reads %s is none: the service is asked again, or says that it has none',
  async (damaged) => {
    localStorage.setItem('stories.c.story.owl', damaged)
    expect(cachedStory('owl')).toBeNull()
    // The service sends the same damaged text with status 200, so neither the copy nor the answer
    // yields a story.
    answer({ '/stories/owl': () => new Response(damaged) })
    await expect(fetchStory('owl')).rejects.toMatchObject({ status: 200, generic: true })
  },
)

test('one story that can’t be read costs no other, and an answer that is no library costs the old one nothing', async () => {
  answer({ '/stories/library': () => Response.json({ stories: [null, { id: 'owl' }, 'x'] }) })
  expect((await fetchLibrary(4, null, 'en')).stories).toEqual([{ id: 'owl' }])
  // An array is valid JSON but no library, so the copy from the first read is returned and stays
  // usable.
  answer({ '/stories/library': () => Response.json([]) })
  expect((await fetchLibrary(4, null, 'en')).stories).toEqual([{ id: 'owl' }])
})

// The reason `constructor` is a name that plain objects inherit; it must lead to the general text,
// not to an inherited property.
test.each([
  [new NetError(), 'err.network'],
  [new ApiError(429, '', false, 'stories.busy'), 'st.err.busy'],
  [new ApiError(422, '', false, 'stories.guard', { reason: 'scary' }), 'st.guard.scary'],
  [new ApiError(422, '', false, 'stories.guard', { reason: 'constructor' }), 'st.guard.misc'],
  [new ApiError(500, 'x', true), 'err.server'],
] as const)('%s is told as %s', (error, key) => {
  expect(storyErrorText(error)).toBe(translate(key))
  expect(storyErrorText(new ApiError(409, 'The service’s own words'))).toBe('The service’s own words')
})
