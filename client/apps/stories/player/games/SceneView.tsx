/*
 * Puts one scene on the stage and picks by its kind what lies over the picture: spots to find, a
 * caller above them for 'who', or a game in GameHost for the other kinds. What the child does goes
 * to flow, whose store says in turn whether the way on is open, whether to hint and which lines
 * were opened. Touches reach flow in the capture phase, before a button inside handles them.
 */
import { useEffect, useState } from 'preact/hooks'
import type { Story } from '../../../../../shared/stories/records'
import { useStore } from '../../../../core/platform/store'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import { OnwardIcon } from '../../../../kit/moreIcons'
import { Picture } from '../../art/Picture'
import { gameAgeBand } from '../../content/playTables'
import { isFilmSpot, sfxUrl } from '../../content/spots'
import { SceneSpots } from '../book/SceneSpots'
import { Caption } from './Caption'
import type { Flow, PlayScene } from './flow'
import { GameHost } from './GameHost'
import type { Tone } from './game'
import moonlit from './moonlit.module.css'
import styles from './PlayView.module.css'
import { pictureUrl, useScenePicture } from './pictures'
import type { PlayProps } from './props'
import { GAMES } from './registry'

type SceneViewProps = {
  scene: PlayScene
  flow: Flow
  play: PlayProps
  tone: Tone
  /** The window is higher than the picture: it stands before a blurred copy of itself. */
  isFramed: boolean
}

/** The voice starts a moment after it is asked to; until then nobody may listen. */
const QUIET_AFTER_MS = 400

/** One scene: its picture with all that can be touched, the words, and the way on. */
export function SceneView({ scene, flow, play, tone, isFramed }: SceneViewProps) {
  const { canNext, isHinting, opened } = useStore(flow.state)
  const { s, local, playing } = play
  const { kind, spots } = scene
  const picture = useScenePicture(scene, play)
  const main = spots.find((spot) => spot.main)
  // A hint makes no sense once the way on is open.
  const hint = isHinting && !canNext
  const quiet = useQuiet(playing)

  // The places match the targets: if the first road has no picture, visits[0] is undefined and the
  // second road still stands at 1.
  const visits = kind === 'route' ? branchPictures(scene, flow.scenes, play) : []
  // One road with a picture is enough to keep the choice; with none there would be nothing to
  // choose from.
  const isClosedRoad = kind === 'route' && !visits[0] && !visits[1]
  // A scene without a kind is searched for spots just like 'who', and both need art for that.
  const isSearched = !kind || kind === 'who'
  const asksNothing = isClosedRoad || (isSearched && !scene.art)
  // With nothing to touch, no act of the child could open the way on, so the scene asks flow to
  // let it pass. It is an effect because flow must not be changed while rendering.
  useEffect(() => {
    if (asksNothing) flow.letPass()
  }, [asksNothing])
  return (
    <main class={styles.scene} onPointerDownCapture={flow.touch}>
      {isFramed && picture.src && <img class={styles.behind} src={picture.src} alt="" />}
      <div class={classes(styles.stage, isFramed && styles.framed)}>
        <Picture picture={picture} class={styles.picture} />
        {isSearched && scene.art && (
          <SceneSpots
            art={scene.art}
            spots={spots}
            local={local}
            strictLocal={play.strictLocal ?? false}
            onTouch={flow.touchSpot}
            onFilmEnd={flow.filmEnded}
            glow={hint && main && isFilmSpot(main) ? main.film : undefined}
          />
        )}
        {kind === 'who' && scene.art && (
          <GAMES.who
            art={picture.src ?? undefined}
            spots={spots}
            opened={opened}
            soundUrl={(id) => sfxUrl(local, id)}
            band={gameAgeBand(s.age)}
            playing={playing}
          />
        )}
        {kind && kind !== 'who' && (
          <GameHost
            game={kind}
            call={textOf(s, scene.at)}
            labels={(scene.replies ?? []).map((line) => textOf(s, line))}
            visits={visits}
            parts={scene.parts}
            objects={scene.objects}
            want={scene.want}
            count={scene.count}
            layout={scene.layout}
            at={scene.at}
            band={gameAgeBand(s.age)}
            art={picture.src ?? undefined}
            hint={hint}
            quiet={quiet}
            tone={tone}
            act={flow.act}
            say={flow.remark}
          />
        )}
      </div>
      <div class={styles.foot}>
        <Caption flow={flow} play={play} />
        {canNext && (
          <button type="button" class={moonlit.button} onClick={flow.next}>
            {translate('st.play.next')}
            <OnwardIcon />
          </button>
        )}
      </div>
    </main>
  )
}

/** What a screen reader says of a thing that stands for a line. */
const textOf = (story: Story, line: number) => story.segments[line]?.text || translate('st.book.spot')

/** Each road shows where it leads. */
const branchPictures = ({ targets = [] }: PlayScene, scenes: readonly PlayScene[], play: PlayProps) =>
  targets.slice(0, 2).map((target) => {
    // A target is the line at which a scene starts, not an index into scenes. An unknown target or
    // a missing picture becomes undefined.
    const first = scenes.find(({ at }) => at === target)
    return (first && pictureUrl(first, play)) ?? undefined
  })

/**
 * Turns true when nothing has played for 400 ms. If playing starts again sooner, the cleanup drops
 * the timer, so a short gap between two lines doesn't count as quiet.
 */
function useQuiet(playing: boolean): boolean {
  const [isQuiet, setQuiet] = useState(false)
  useEffect(() => {
    if (playing) return setQuiet(false)
    // The third argument is handed to setQuiet, so the timer calls setQuiet(true).
    const timer = setTimeout(setQuiet, QUIET_AFTER_MS, true)
    return () => clearTimeout(timer)
  }, [playing])
  // The effect resets isQuiet after the render in which playing turns true. Without this check
  // that one render would still report quiet, and a game could listen to the story's own voice.
  return isQuiet && !playing
}
