/** All games by their kind. */

import { dragGames } from './drag'
import type { Games } from './game'
import { microphoneGames } from './microphone'
import { soundGames } from './sound'
import { touchGames } from './touch'

/**
 * `Required` lets the compiler find a kind that none of the four groups brings.
 */
export const GAMES: Required<Games> = { ...dragGames, ...touchGames, ...soundGames, ...microphoneGames }
