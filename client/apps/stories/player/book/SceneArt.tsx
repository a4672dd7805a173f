/** The picture of a page: the story's cover, and over it the pictures of the scenes around this page. */

import type { RefObject } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import type { Scene, Story } from '../../../../../shared/stories/records'
import { classes } from '../../../../kit/classes'
import { lazyPart } from '../../../../kit/lazyPart'
import { Clip } from '../../art/Cover'
import { artUrl } from '../../media/addresses'
import { retryImageOnCdn } from '../../media/cdn'
import { isCalmView, reducedMotionAtLoad, useViewMode } from '../../media/viewMode'
import type { BookProps } from './props'
import styles from './SceneArt.module.css'
import { StoryCover } from './StoryCover'
import type { PageTurns } from './turns'

const SceneSpots = lazyPart(() => import('./SceneSpots').then((module) => module.SceneSpots))

type SceneArtProps = Pick<BookProps, 'local' | 'preferHd' | 'dim' | 'onSlowVideo'> & {
  story: Story
  /** On a text page, the scene shown there; nothing on the cover. */
  scene?: number
  turns: PageTurns
  /** A clip that runs only once waits until the voice comes to it. */
  mayRunOnce: (scene: Scene) => boolean
  pictures: RefObject<HTMLDivElement | null>
}

export function SceneArt(inputs: SceneArtProps) {
  const { story, scene, turns } = inputs
  const scenes = story.scenes ?? []
  const isCovered = scene !== undefined && Boolean(scenes[scene]?.art)
  return (
    <div class={styles.square} ref={inputs.pictures}>
      <StoryCover
        class={styles.cover}
        s={story}
        preferHd={inputs.preferHd}
        still={inputs.dim || isCovered}
        onSlow={inputs.onSlowVideo}
      />
      {turns.near(scenes.length).map((index) => {
        const layer = scenes[index]
        return (
          layer?.art && (
            <div
              key={index}
              class={styles.layer}
              data-scene={index}
              // Under the cover the first scene is ready already.
              style={scene === undefined ? { opacity: 0 } : turns.layerStyle(index)}
            >
              <SceneLayer {...inputs} layer={layer} art={layer.art} isCurrent={index === scene} />
            </div>
          )
        )
      })}
    </div>
  )
}

type SceneLayerProps = SceneArtProps & { layer: Scene; art: string; isCurrent: boolean }

function SceneLayer(inputs: SceneLayerProps) {
  const { story, layer, art, isCurrent, local, preferHd = false, dim = false } = inputs
  const isCalm = isCalmView(useViewMode())
  const [isSpotMoved, setSpotMoved] = useState(false)
  const [isBreathing, setBreathing] = useState(false)
  const [brokenUrl, setBrokenUrl] = useState<string>()

  const still = pictureUrl(art, preferHd && Boolean(layer.imgHd), STILL, Boolean(story.mine), local)
  const clip = pictureUrl(art, preferHd && Boolean(layer.animHd), CLIP, Boolean(story.mine), local)
  const hasClip = isCurrent && layer.anim && clip && !dim && !reducedMotionAtLoad && !isCalm && !isSpotMoved
  const hasSpots = isCurrent && still && !isCalm && Boolean(layer.spots?.length || layer.taps?.length)
  useEffect(() => {
    if (!hasClip) setBreathing(false)
  }, [hasClip])

  return (
    <>
      {still && still !== brokenUrl && (
        <img
          class={classes(styles.still, isBreathing && styles.breathing)}
          src={still}
          alt=""
          decoding="sync"
          draggable={false}
          onError={(event) => {
            if (!retryImageOnCdn(event.currentTarget)) setBrokenUrl(still)
          }}
        />
      )}
      {hasClip && (
        <Clip
          key={clip}
          src={clip}
          once={layer.once}
          run={!layer.once || inputs.mayRunOnce(layer)}
          onSlow={inputs.onSlowVideo}
          onBreathe={setBreathing}
        />
      )}
      {hasSpots && (
        <SceneSpots
          key={art}
          art={art}
          spots={layer.spots ?? []}
          taps={layer.taps}
          local={local}
          dim={dim}
          onMoved={setSpotMoved}
        />
      )}
    </>
  )
}

/** The keys of a picture's two sizes among the copies on the device, and its variants on the network. */
const STILL = { key: '', hdKey: ':hd', variant: 'still', hdVariant: 'hd' } as const
const CLIP = { key: ':anim', hdKey: ':animHd', variant: 'anim', hdVariant: 'animHd' } as const

function pictureUrl(
  art: string,
  isHd: boolean,
  kind: typeof STILL | typeof CLIP,
  isOwn: boolean,
  local: BookProps['local'],
): string | undefined {
  if (!local) return artUrl(art, isHd ? kind.hdVariant : kind.variant, isOwn)
  const [plain, large] = [local[art + kind.key], local[art + kind.hdKey]]
  return isHd ? (large ?? plain) : (plain ?? large)
}

/** The small still picture of a scene, wherever it is kept. */
export const stillUrl = (art: string | undefined, { s, local }: Pick<BookProps, 's' | 'local'>) =>
  art ? pictureUrl(art, false, STILL, Boolean(s.mine), local) : undefined
