/*
 * Chooses the game for a scene and connects it with the hero. The game calls `react` and `sadden`,
 * whose state lives here and flows on to `HeroCutout`, so the two never talk directly. A fork
 * needs neither and is drawn by `Fork`.
 */
import { useState } from 'preact/hooks'
import { classes } from '../../../../kit/classes'
import { gameBoxes, type StageKind } from '../../content/gameBoxes'
import { Fork } from './Fork'
import styles from './GameHost.module.css'
import type { GameProps, HeroReply } from './game'
import { fullBox } from './geometry'
import { HeroCutout, type NumberedReply } from './HeroCutout'
import { GAMES } from './registry'

type GameHostProps = Omit<GameProps, 'prop' | 'hero' | 'react' | 'sadden'> & {
  game: Exclude<StageKind, 'who'>
  /** At a fork in the road: the pictures at the end of both branches. */
  visits: readonly (string | undefined)[]
}

/** Puts a game and the hero who answers it over the scene's picture. */
export function GameHost({ game, visits, ...props }: GameHostProps) {
  const { layout, hint, art } = props
  const [reply, setReply] = useState<NumberedReply>()
  // The start value counts only on mount; after that the game sets it through `sadden`.
  const [sadness, sadden] = useState(game === 'comfort' ? 1 : 0)
  // Replies are numbered 1, 2, 3, so the same one given twice can still be told apart.
  const react = (next: HeroReply) => setReply((last) => ({ ...next, n: (last?.n ?? 0) + 1 }))

  // Without boxes neither hero nor game is drawn; `wipe` gets its game but no cutout.
  const boxes = gameBoxes(game, layout)
  const Game = game === 'route' ? undefined : GAMES[game]
  return (
    <div class={classes(styles.host, hint && styles.hinting)} data-game={game}>
      {game === 'route' && <Fork visits={visits} {...props} />}
      {boxes && game !== 'wipe' && (
        <HeroCutout art={art} hero={fullBox(boxes.hero)} reply={reply} sadness={sadness} />
      )}
      {boxes && Game && (
        <Game
          {...props}
          prop={fullBox(boxes.prop)}
          hero={fullBox(boxes.hero)}
          react={react}
          sadden={sadden}
        />
      )}
    </div>
  )
}
