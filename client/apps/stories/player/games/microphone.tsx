/** What a child says and blows. */

import type { Games } from './game'

export const microphoneGames: Games = {}
