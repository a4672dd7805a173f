import { expect, test } from 'vitest'
import {
  type Block,
  cutIndex,
  fallbackSpans,
  insertSpans,
  pageStart,
  pagesOf,
  placeOf,
  type SegmentSpan,
  sceneIndexAt,
  spansOf,
} from './layout'

const on = (a: number, b = a, cuts = [1]): SegmentSpan => ({ a, b, cuts, ends: cuts })

test('a line belongs to the last scene that began', () => {
  const scenes = [{ at: 2 }, { at: 5 }]
  expect([1, 2, 4, 9].map((line) => sceneIndexAt(scenes, line))).toEqual([-1, 0, 0, 1])
})

test('before the text is measured, each scene is a page', () => {
  const scenes = [{ at: 0 }, { at: 4 }, { at: 9 }]
  const pages = pagesOf(fallbackSpans(12, scenes), scenes)
  expect(pages).toEqual([
    { from: 0, to: 4, scene: 0 },
    { from: 4, to: 9, scene: 1 },
    { from: 9, to: 12, scene: 2 },
  ])
})

test('a story can be empty, and its first scene can come late', () => {
  expect(pagesOf([], [])).toEqual([{ from: 0, to: 0, scene: -1 }])
  expect(pagesOf([on(0), on(1)], [{ at: 1 }]).map((page) => page.scene)).toEqual([-1, 0])
})

// A paragraph over two pages, one over three, and a last one that shares the page with its end.
const SPANS = [on(0), on(0, 1, [0.3, 1]), on(1, 3, [0.2, 0.6, 1]), on(3)]
const PAGES = pagesOf(SPANS, [])

test('a page counts the paragraph that began before it', () => {
  expect(PAGES.map(({ from, to }) => [from, to])).toEqual([
    [0, 2],
    [1, 3],
    [2, 3],
    [2, 4],
  ])
})

test('the voice is on the page of the part it has reached', () => {
  expect([0.2, 0.5, 1].map((part) => cutIndex([0.3, 1], part))).toEqual([0, 1, 1])
})

test('the narration of a page starts with its first new paragraph, else in the middle of the old one', () => {
  expect([0, 1, 2, 3].map((page) => pageStart(SPANS, PAGES, page))).toEqual([
    [0, 0],
    [2, 0],
    [2, 0.2],
    [3, 0],
  ])
})

test('a stretch measured by itself takes its place among the other pages', () => {
  const guessed = fallbackSpans(6, [{ at: 2 }, { at: 4 }])
  const spans = insertSpans(guessed, 2, [on(0, 1, [0.5, 1]), on(1, 2, [0.5, 1])])
  expect(spans.map(({ a, b }) => [a, b])).toEqual([
    [0, 0],
    [0, 0],
    [1, 2],
    [2, 3],
    [4, 4],
    [4, 4],
  ])
})

/** A paragraph of so many lines of 10 px, under an ornament of so many px. */
const paragraph = (count: number, { top = 0, opensPage = false, widows = 2 } = {}): Block => ({
  height: top + count * 10,
  top,
  foot: 0,
  opensPage,
  lines: Array.from({ length: count }, (_, line) => top + (line + 1) * 10),
  orphans: 2,
  widows,
})

test.each<[what: string, blocks: Block[], pages: [top: number, height: number][]]>([
  [
    'a paragraph stays whole',
    [paragraph(6), paragraph(6)],
    [
      [0, 60],
      [60, 60],
    ],
  ],
  [
    'a scene opens a page',
    [paragraph(2), paragraph(2, { opensPage: true })],
    [
      [0, 20],
      [20, 20],
    ],
  ],
  [
    'one that no page can hold is parted',
    [paragraph(6), paragraph(14)],
    [
      [0, 100],
      [100, 100],
    ],
  ],
  [
    'no line stands alone at the foot',
    [paragraph(9), paragraph(12)],
    [
      [0, 90],
      [90, 100],
      [190, 20],
    ],
  ],
  [
    'nor at the head',
    [paragraph(11)],
    [
      [0, 90],
      [90, 20],
    ],
  ],
  [
    'an ornament stays with its words',
    [paragraph(7), paragraph(12, { top: 20 })],
    [
      [0, 70],
      [70, 100],
      [170, 40],
    ],
  ],
  [
    'no rule leaves words without a page',
    [paragraph(12, { widows: 11 })],
    [
      [0, 100],
      [100, 20],
    ],
  ],
])('on pages of ten lines, %s', (_, blocks, places) => {
  const spans = spansOf(blocks, 100)
  const pages = pagesOf(spans, [])
  expect(
    pages.map((_, page) => placeOf(spans, pages, page, 0)).map(({ top, height }) => [top, height]),
  ).toEqual(places)
})
