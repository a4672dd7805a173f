/** What a child plays and listens to. */

import type { Games } from './game'

export const soundGames: Games = {}
