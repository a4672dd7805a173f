import { BAR_NOTES } from './notes'

const LAST_BAR = BAR_NOTES.length - 1

/** Bars to be played in order: never the same twice in a row, and first another than `before`. */
export function newTune(length: number, before = LAST_BAR, random = Math.random): number[] {
  let bar = before
  return Array.from({ length }, () => {
    bar = (bar + 1 + Math.floor(random() * LAST_BAR)) % BAR_NOTES.length
    return bar
  })
}
