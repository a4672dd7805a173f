/** The way from a picture to its page: a child looks at it, waits for the page if need be, and then paints it. */

import type { ColoringLevel, PageShape } from '../../../../shared/stories/records'
import { coloringKey } from '../content/links'
import type { Choice } from './load'
import { knownPage } from './readiness'

export type Way = {
  mode: 'look' | 'wait' | 'paint'
  /** The page is awaited for the printer; then the pictures are there again. */
  isForPrint: boolean
  choice?: Choice
  /** The one that was taken last. */
  level: ColoringLevel
  /** The wait was too short to reveal the page: it makes an entrance of its own. */
  hasEntrance: boolean
}

const modeFor = ({ source, level, shape }: Choice) => (knownPage(source.src, level, shape) ? 'paint' : 'wait')

/** Whether this very page is the chosen one already. */
export const isChosen = ({ choice }: Way, { source, level, shape }: Choice) =>
  choice !== undefined &&
  coloringKey(choice.source.src) === coloringKey(source.src) &&
  choice.level === level &&
  choice.shape === shape

export const choosePage = (way: Way, choice: Choice, isForPrint: boolean): Way => ({
  mode: isForPrint ? 'wait' : modeFor(choice),
  isForPrint,
  choice: isChosen(way, choice) ? way.choice : choice,
  level: choice.level,
  hasEntrance: false,
})

/** The page that was waited for has come. */
export const arrive = (way: Way, wasRevealed: boolean): Way =>
  way.isForPrint
    ? { ...way, mode: 'look', isForPrint: false }
    : { ...way, mode: 'paint', hasEntrance: !wasRevealed }

/** The window has another shape now, and so has the page. */
export function turnPage(way: Way, shape: PageShape): Way {
  if (!way.choice || way.choice.shape === shape) return way
  const choice = { ...way.choice, shape }
  return { ...way, choice, mode: modeFor(choice) }
}
