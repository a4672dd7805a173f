/** What a child strokes, wipes, traces and puts together. */

import { Body } from './Body'
import { Comfort } from './Comfort'
import type { Games } from './game'
import { Pair } from './Pair'
import { Puzzle } from './Puzzle'
import { Trace } from './Trace'
import { Wipe } from './Wipe'

export const touchGames = {
  comfort: Comfort,
  wipe: Wipe,
  body: Body,
  trace: Trace,
  puzzle: Puzzle,
  pair: Pair,
} satisfies Games
