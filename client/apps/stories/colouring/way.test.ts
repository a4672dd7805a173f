/*
 * Passes a choice through choosePage, turnPage and arrive, each taking the result of the one
 * before, with a single page recorded as ready so that both painting and waiting occur.
 */
import { beforeEach, expect, test } from 'vitest'
import { recordReadyPage, resetColoringCache } from './readiness'
import { arrive, choosePage, turnPage, type Way } from './way'

const owl = { src: { art: 'owl' }, title: 'Owl', thumb: null }
const start: Way = { mode: 'look', isForPrint: false, level: 'big', hasEntrance: false }

// Both tests rely on this one page, little and portrait; its landscape shape stays unrecorded,
// which sends the turned page back to waiting.
beforeEach(() => {
  resetColoringCache()
  recordReadyPage(owl.src, 'little', 'portrait', 'owl.little')
})

test('a page is waited for unless it is drawn already, and again when the phone was turned', () => {
  const ready = choosePage(start, { source: owl, level: 'little', shape: 'portrait' }, false)
  expect(ready).toMatchObject({ mode: 'paint', level: 'little' })
  const turned = turnPage(ready, 'landscape')
  expect(turned).toMatchObject({ mode: 'wait', choice: { source: owl, shape: 'landscape' } })
  expect(arrive(turned, false)).toMatchObject({ mode: 'paint', hasEntrance: true })
})

test('a page for the printer leads back to the pictures', () => {
  // This page is recorded as ready, yet the way waits, because choosePage skips that question for
  // the printer.
  const printing = choosePage(start, { source: owl, level: 'little', shape: 'portrait' }, true)
  expect(printing).toMatchObject({ mode: 'wait', isForPrint: true })
  expect(arrive(printing, true)).toMatchObject({ mode: 'look', isForPrint: false })
})
