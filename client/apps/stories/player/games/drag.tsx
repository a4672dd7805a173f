/** What a child carries: to the hero, into houses, onto a pole. */

import { Care } from './Care'
import { Count } from './Count'
import { Deliver, Gift } from './Give'
import type { Games } from './game'
import { Sort } from './Sort'
import { Tower } from './Tower'

export const dragGames = {
  deliver: Deliver,
  gift: Gift,
  count: Count,
  care: Care,
  sort: Sort,
  tower: Tower,
} satisfies Games
