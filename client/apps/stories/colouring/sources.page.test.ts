/*
 * Checks the order of a story's colouring sources and when its world is fetched, with `fetch`
 * stubbed.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { coloringSourcesForStory } from './sources'

afterEach(() => vi.unstubAllGlobals())

/**
 * The first scene repeats the cover and the second has no art, so only lake and moon remain.
 */
const story = {
  title: 'Owl',
  art: 'lake',
  scenes: [{ at: 0, art: 'lake' }, { at: 2 }, { at: 3, art: 'moon' }],
  cast: [{ id: 'mira', kind: 'hero' as const, name: 'Mira' }],
  world: { id: 'fen', title: 'Fen', faces: [], versions: [] },
}
const mira = { id: 'mira', kind: 'hero' as const, name: 'Mira', portrait: 'v1' }

test('a story’s heroes are offered before its pictures; its world is asked only when it has none', async () => {
  const world = {
    id: 'fen',
    title: 'Fen',
    open: 'owl',
    cast: [
      { id: 'una', kind: 'hero', name: 'Una', portrait: 'face-una' },
      { id: 'bog', kind: 'place', name: 'Bog' },
    ],
  }
  const asked = vi.fn(async () => Response.json(world))
  vi.stubGlobal('fetch', asked)
  const subjects = async (cast: (typeof mira)[]) =>
    (await coloringSourcesForStory(story, cast, 4)).map(({ src }) => Object.values(src)[0])
  expect(await subjects([mira])).toEqual(['mira', 'lake', 'moon'])
  expect(asked).not.toHaveBeenCalled()
  // With no cast and no faces there is no portrait yet, so the world is fetched; Bog has no
  // portrait and is left out.
  expect(await subjects([])).toEqual(['face-una', 'lake', 'moon'])
})
