/*
 * Draws a button with a picture to colour, and loads that picture only when the tile comes near
 * the window. `onArrival` sets the flag that makes the image loader active and tells the parent in
 * the same moment. Until the loader has an address, a placeholder icon fills the tile, or a pencil
 * if it is a drawing on paper.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { ColorIcon } from '../../../kit/icons'
import lamplight from '../../../kit/lamplight.module.css'
import { onArrival } from '../art/arrival'
import cover from '../art/Cover.module.css'
import { Picture } from '../art/Picture'
import { PlaceholderIcon, placeholderLook } from '../art/placeholder'
import { useImageLoader } from '../art/useImageLoader'
import tiles from '../browse/tiles.module.css'
import { artPath, artUrl } from '../media/addresses'
import { nextCdnUrl } from '../media/cdn'
import styles from './Play.module.css'

const ICON_PX = 40

type ColoringTileProps = {
  id: string
  title: string
  /** Of the service's pictures; else `thumb` is the address of a portrait or a drawing. */
  art?: string
  thumb?: string | null
  night?: boolean
  /** A drawing on paper. */
  isPaper?: boolean
  /** Called once, when the tile comes near the window. */
  onArrive: () => void
  onPress: () => void
}

/** A picture that waits for colours. */
export function ColoringTile(props: ColoringTileProps) {
  const { id, title, art, thumb, night = false, isPaper = false, onArrive, onPress } = props
  const tile = useRef<HTMLButtonElement>(null)
  const [hasArrived, setArrived] = useState(false)
  useEffect(() => {
    if (!tile.current) return
    // What `onArrival` returns becomes the effect's cleanup. The effect runs once, so the
    // `onArrive` of the first render is the one that gets called.
    return onArrival(tile.current, () => {
      setArrived(true)
      onArrive()
    })
  }, [])

  // The key changes with the source and with night, for example from `art:tram:0` to `art:tram:1`,
  // which marks it as another picture to load.
  const picture = useImageLoader({
    resetKey: art ? `art:${art}:${night ? 1 : 0}` : `src:${thumb}`,
    // Art goes before `thumb`. With neither there is no address, and the placeholder stays.
    resolve: (tried) => (art ? artUrl(art, 'still', night, tried) : thumb ? nextCdnUrl(thumb, tried) : null),
    active: hasArrived,
    what: isPaper ? 'рисунок' : 'обложка',
    coverPath: art && !night ? artPath(art) : undefined,
  })
  // Derived from the id and night alone, so a tile keeps its look from one render to the next.
  const look = placeholderLook(id, night)
  return (
    <button ref={tile} type="button" class={tiles.tile} onClick={onPress}>
      <span
        class={classes(controls.cut, tiles.cut, isPaper ? styles.paper : !art && lamplight.face)}
        style={isPaper ? undefined : { backgroundImage: look.backgroundImage, color: look.thread }}
      >
        {!picture.src &&
          (isPaper ? (
            <ColorIcon class={styles.pencil} />
          ) : (
            <PlaceholderIcon Icon={look.Icon} night={night} size={ICON_PX} />
          ))}
        {picture.loading && <span class={cover.shimmer} />}
        {picture.src && picture.shouldLoad && (
          <Picture picture={picture} class={classes(cover.picture, !picture.shown && cover.waiting)} />
        )}
      </span>
      <span class={classes(controls.storyTitle, tiles.title)} dir="auto">
        {title}
      </span>
    </button>
  )
}
