/** What a child carries: to the hero, into houses, onto a pole. */

import type { Games } from './game'

export const dragGames: Games = {}
