/** The places of a scene picture that answer a finger. */

import { useEffect, useRef, useState } from 'preact/hooks'
import type { FilmSpot as Film, Spot, Tap } from '../../../../../shared/stories/records'
import { useLatest } from '../../../../kit/latest'
import { boxArea, isBackdrop, isFilmSpot, sfxUrl, spotHitBox, spotKey, spotPath } from '../../content/spots'
import { mediaUrl, useMediaHost } from '../../media/cdn'
import { isCalmView, useViewMode } from '../../media/viewMode'
import { FilmSpot } from './FilmSpot'
import { TapSpot } from './TapSpot'

export type SceneSpotsProps = {
  art: string
  spots: readonly Spot[]
  taps?: readonly Tap[]
  /** Films and sounds kept on the device, by asset key. */
  local?: Record<string, string> | null
  /** A film that isn't on the device stays away. */
  strictLocal?: boolean
  /** No sparkles. */
  dim?: boolean
  /** Whether any film is away from its first frame. */
  onMoved?: (isMoved: boolean) => void
  /** Given by play stories: a film then only runs forward. */
  onTouch?: (spot: Spot, willPlay: boolean) => void
  onFilmEnd?: (spot: Spot) => void
  /** The film to be touched next. */
  glow?: string
}

export function SceneSpots(inputs: SceneSpotsProps) {
  const {
    art,
    spots,
    taps = [],
    local,
    strictLocal = true,
    dim = false,
    onMoved,
    onTouch,
    onFilmEnd,
  } = inputs
  useMediaHost()
  const isStill = isCalmView(useViewMode())
  const [activated, setActivated] = useState<string>()

  const moved = useRef(new Set<string>())
  const latest = useLatest(onMoved)
  useEffect(() => () => latest.current?.(false), [])
  const report = (film: string, isMoved: boolean) => {
    if (isMoved) moved.current.add(film)
    else moved.current.delete(film)
    latest.current?.(moved.current.size > 0)
  }

  const filmUrl = (film?: string) => {
    const kept = film && local?.[spotKey(art, film)]
    if (kept || !film) return kept || undefined
    if (local && strictLocal) return undefined
    return mediaUrl(spotPath(art, film))
  }
  const sound = (id?: string) => (id ? { sfx: sfxUrl(local, id), sfxFallback: () => sfxUrl(local, id) } : {})

  return inLayers([...spots, ...taps]).map((spot, index) =>
    isFilmSpot(spot) ? (
      <FilmSpot
        key={`${spot.film} ${index}`}
        spot={spot}
        film={filmUrl(spot.film)}
        back={filmUrl(spot.back)}
        {...sound(spot.sfx)}
        dim={dim}
        still={isStill}
        report={report}
        onTouch={onTouch}
        onFilmEnd={onFilmEnd}
        glow={inputs.glow === spot.film}
        onActivate={setActivated}
        hideLayer={isHidden(spot, activated)}
      />
    ) : (
      <TapSpot
        key={`${spot.id} ${index}`}
        box={spot.box}
        shape={spot.shape}
        {...sound(spot.id)}
        dim={dim}
        still={isStill}
        onTouch={onTouch && (() => onTouch(spot, false))}
      />
    ),
  )
}

/** Wide films lie lowest; of the others the smaller ones lie above, to stay within reach. */
function inLayers(spots: readonly Spot[]): Spot[] {
  const size = (spot: Spot) => (isBackdrop(spot) ? Number.POSITIVE_INFINITY : boxArea(spotHitBox(spot)))
  return spots
    .map((spot) => ({ spot, size: size(spot) }))
    .sort((one, other) => (one.size === other.size ? 0 : other.size - one.size))
    .map(({ spot }) => spot)
}

/** Of several wide films only the touched one is drawn. */
const isHidden = (spot: Film, activated?: string) =>
  activated !== undefined && activated !== spot.film && isBackdrop(spot)
