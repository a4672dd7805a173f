/** The picture of a story, wherever one is shown. */

import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import type { Pictures } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { classes } from '../../../kit/classes'
import { lazyPart } from '../../../kit/lazyPart'
import {
  type ArtVariant,
  artKey,
  artPath,
  artUrl,
  hasLocalArt,
  isLocalArtOnly,
  localArtUrls,
} from '../media/addresses'
import { shouldUseHd } from '../media/hd'
import { isCalmView, useViewMode } from '../media/viewMode'
import { watchNearness } from './arrival'
import styles from './Cover.module.css'
import { isArtLoaded, warmHdStill } from './loaded'
import { Picture } from './Picture'
import { PlaceholderIcon, placeholderLook } from './placeholder'
import { useStateOf } from './stateOf'
import { usePicture } from './usePicture'

/** Few pictures move, so the code for it comes with the first that does. */
export const Clip = lazyPart(() => import('./AnimatedArt').then((module) => module.AnimatedArt))

export type CoverProps = Omit<Pictures, 'cover'> & {
  /** What the placeholder is chosen by. */
  id: string
  /** The place is wide, as the card of today. */
  wide?: boolean
  /** Loads the large version once the cover shows. */
  warmHd?: boolean
  /** Loads at once instead of when it comes near the window. */
  eager?: boolean
  /** Never moves. */
  still?: boolean
  /** The clip is slow to come. */
  onSlow?: () => void
  /** A family's own story: a night sky as placeholder, pictures straight from the service. */
  night?: boolean
  /** Of the placeholder's icon, in px. */
  size?: number
  class?: string
  children?: ComponentChildren
}

type Variants = { hasNoWide: boolean; hasNoHd: boolean; hasNoClip: boolean }
const ALL_VARIANTS: Variants = { hasNoWide: false, hasNoHd: false, hasNoClip: false }

export function Cover(props: CoverProps) {
  const { id, art = '', anim = false, night = false, eager = false } = props
  const box = useRef<HTMLSpanElement>(null)
  const [missing, setMissing] = useStateOf(art, ALL_VARIANTS)
  const [hasArrived, setArrived] = useStateOf(art, false)
  const isInView = eager || hasArrived
  const [isNear, setNear] = useState(false)
  useEffect(() => {
    if (!art || !box.current || (isInView && !anim)) return
    return watchNearness(box.current, (isNear) => {
      setNear(isNear)
      if (isNear) setArrived(() => true)
    })
  }, [art, anim, isInView])

  const variant = art ? stillVariant(props, art, missing) : undefined
  const picture = usePicture({
    resetKey: art,
    version: `${variant}`,
    urlFor: (tried) => (variant ? artUrl(art, variant, night, tried) : null),
    isActive: isInView,
    path: night || !variant ? undefined : artPath(art, variant),
    label: 'обложка',
    fallBack() {
      if (variant === 'wide') setMissing((last) => ({ ...last, hasNoWide: true }))
      else if (variant === 'hd') setMissing((last) => ({ ...last, hasNoHd: true }))
      return variant === 'wide' || variant === 'hd'
    },
    revive() {
      const hasFallenBack = missing.hasNoWide || missing.hasNoHd || missing.hasNoClip
      if (hasFallenBack) setMissing(() => ALL_VARIANTS)
      return hasFallenBack
    },
    isBrokenAfterRetries: false,
  })

  useEffect(() => {
    if (picture.broken && art) void quietly(async () => (await takeKeptPicture(art)) && picture.retry())
  }, [picture.broken, art])

  const isLarge = variant === 'wide' || variant === 'hd'
  const mayWarmHd = props.warmHd && isInView && picture.shown && !isLarge && !isLocalArtOnly()
  useEffect(() => {
    if (mayWarmHd && shouldUseHd()) warmHdStill(art, night)
  }, [mayWarmHd, art, night])

  const viewMode = useViewMode()
  // A device plays only a few clips at once: the ones that were scrolled past are let go.
  const mayMove = isNear && !props.still && !missing.hasNoClip && !isCalmView(viewMode)
  const clip = mayMove && variant ? clipVariant(props, art, variant) : undefined

  const look = placeholderLook(id, night)
  const plain = isLarge ? artUrl(art, 'still', night) : undefined
  const beneath = picture.before ?? (plain && isArtLoaded(plain) ? plain : undefined)
  // A wide picture shows more than the square one: it fades over it, so that nothing seems to jump.
  const isFading = variant === 'wide' && beneath === plain
  const under = (!picture.shown || isFading) && beneath !== picture.src ? beneath : undefined
  return (
    <span
      ref={box}
      class={classes(styles.cover, night && styles.night, props.class)}
      style={{ backgroundImage: look.backgroundImage, '--thread': look.thread }}
    >
      {picture.src === null && <PlaceholderIcon Icon={look.Icon} night={night} size={props.size} />}
      {picture.loading && !under && <span class={styles.shimmer} />}
      {under && <img class={styles.picture} src={under} alt="" />}
      {picture.src && (picture.shouldLoad || under) && (
        <Picture
          picture={picture}
          class={classes(
            styles.picture,
            !picture.shown && styles.waiting,
            beneath && !isFading && styles.sudden,
          )}
        />
      )}
      {clip && (
        <Clip
          src={artUrl(art, clip, night)}
          onDead={() => setMissing((last) => ({ ...last, hasNoClip: true }))}
          onSlow={props.onSlow}
        />
      )}
      {props.children}
    </span>
  )
}

/** The best version of the picture that there is. */
function stillVariant(props: CoverProps, art: string, missing: Variants): ArtVariant | undefined {
  const isThere = (variant: ArtVariant) => !isLocalArtOnly() || hasLocalArt(art, variant)
  if (props.wide && props.imgWide && !missing.hasNoWide && isThere('wide')) return 'wide'
  if (props.imgHd && !missing.hasNoHd && isThere('hd')) return 'hd'
  if (isThere('still')) return 'still'
  // Of all copies on this device only the large one was kept.
  return !missing.hasNoHd && isThere('hd') ? 'hd' : undefined
}

/** The clip that fits the picture beneath it. */
function clipVariant(props: CoverProps, art: string, still: ArtVariant): ArtVariant | undefined {
  if (!props.anim) return undefined
  const isThere = (variant: ArtVariant) => !isLocalArtOnly() || hasLocalArt(art, variant)
  if (props.wide && props.animWide && isThere('animWide')) return 'animWide'
  // A clip of another shape would cut a wide picture.
  if (still === 'wide') return undefined
  if (props.animHd && isThere('animHd')) return 'animHd'
  if (isThere('anim')) return 'anim'
  return isThere('animHd') ? 'animHd' : undefined
}

/** Without a network, the copies of opened and saved stories can help; answers whether there is one. */
async function takeKeptPicture(art: string): Promise<boolean> {
  if (hasLocalArt(art, 'still')) return false
  const { readArt } = await import('../media/artCache')
  const kept = await readArt(artKey(art))
  if (kept) localArtUrls[artKey(art)] = URL.createObjectURL(kept.blob)
  return kept !== undefined
}
