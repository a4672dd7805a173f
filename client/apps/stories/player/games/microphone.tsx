/** What a child says and blows. */

import { Blow } from './Blow'
import type { Games } from './game'
import { Say } from './Say'

export const microphoneGames = { say: Say, blow: Blow } satisfies Games
