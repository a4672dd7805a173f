/** What a child strokes, wipes, traces and puts together. */

import type { Games } from './game'

export const touchGames: Games = {}
