/** What a child plays and listens to. */

import { Echo, Loud, Shake } from './Beat'
import type { Games } from './game'
import { Note } from './Note'
import { Who } from './Who'

export const soundGames = {
  shake: Shake,
  echo: Echo,
  loud: Loud,
  note: Note,
  who: Who,
} satisfies Games
