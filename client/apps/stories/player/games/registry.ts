/** All games by their kind. */

import type { StageKind } from '../../content/gameBoxes'
import { dragGames } from './drag'
import type { Games } from './game'
import { microphoneGames } from './microphone'
import { soundGames } from './sound'
import { touchGames } from './touch'

export const GAMES: Games = { ...dragGames, ...touchGames, ...soundGames, ...microphoneGames }

/** A scene whose game isn't known here is only looked at. */
export const canPlay = (kind: StageKind): boolean =>
  kind === 'route' || kind === 'who' || Object.hasOwn(GAMES, kind)
