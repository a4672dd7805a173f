import { expect, test } from 'vitest'
import {
  cutIndex,
  fallbackSpans,
  insertSpans,
  pageStart,
  pagesOf,
  type SegmentSpan,
  textAround,
} from './layout'

const on = (a: number, b = a, cuts = [1]): SegmentSpan => ({ a, b, cuts })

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

test('the text around a page begins where a page begins by itself', () => {
  expect(textAround(SPANS, PAGES, 3)).toEqual({ from: 0, to: 4 })
  const plain = [on(0), on(1), on(2), on(3), on(4)]
  expect(textAround(plain, pagesOf(plain, []), 3)).toEqual({ from: 2, to: 5 })
})
