import { useStore } from '../../../../core/platform/store'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import { OnwardIcon } from '../../../../kit/moreIcons'
import { Picture } from '../../art/Picture'
import { isFilmSpot } from '../../content/spots'
import { SceneSpots } from '../book/SceneSpots'
import { Caption } from './Caption'
import type { Flow, PlayScene } from './flow'
import type { PlayProps } from './PlayView'
import styles from './PlayView.module.css'
import { useScenePicture } from './pictures'

type SceneViewProps = {
  scene: PlayScene
  flow: Flow
  play: PlayProps
  /** The window is higher than the picture: it stands before a blurred copy of itself. */
  isFramed: boolean
}

/** One scene: its picture with all that can be touched, the words, and the way on. */
export function SceneView({ scene, flow, play, isFramed }: SceneViewProps) {
  const { canNext, isHinting } = useStore(flow.state)
  const picture = useScenePicture(scene, play)
  const main = scene.spots.find((spot) => spot.main)
  return (
    <main class={styles.scene} onPointerDownCapture={flow.touch}>
      {isFramed && picture.src && <img class={styles.behind} src={picture.src} alt="" />}
      <div class={classes(styles.stage, isFramed && styles.framed)}>
        <Picture picture={picture} class={styles.picture} />
        {!scene.kind && scene.art && (
          <SceneSpots
            art={scene.art}
            spots={scene.spots}
            local={play.local}
            strictLocal={play.strictLocal ?? false}
            onTouch={flow.touchSpot}
            onFilmEnd={flow.filmEnded}
            glow={isHinting && !canNext && main && isFilmSpot(main) ? main.film : undefined}
          />
        )}
      </div>
      <div class={styles.foot}>
        <Caption flow={flow} play={play} />
        {canNext && (
          <button type="button" class={styles.next} onClick={flow.next}>
            {translate('st.play.next')}
            <OnwardIcon />
          </button>
        )}
      </div>
    </main>
  )
}
