/** The pictures, films and sounds that a story needs, by the keys of their copies on the device. */

import type { Spot, Story } from '../../../../shared/stories/records'
import { artKey, artPathOfKey, sfxKey, sfxPath } from '../media/addresses'
import { isFilmSpot, spotKey, spotPath } from './spots'

type AssetOptions = {
  /** Pictures that don't move. */
  still?: boolean
  /** No pictures, but for a play story. */
  textOnly?: boolean
  /** The story is played, not read. */
  play?: boolean
  hd?: boolean
}

export function storyAssetKeys(story: Story, options: AssetOptions = {}): string[] {
  const { textOnly = false, play = false, hd = false } = options
  const isStill = options.still || textOnly
  const scenes = story.scenes ?? []
  const pictures = textOnly && !play ? [] : scenes.flatMap(({ art, imgHd }) => stillKey(art, hd && imgHd))
  const films = scenes.flatMap(({ art, anim, animHd, spots = [] }) => {
    if (!art || (isStill && !play)) return []
    const own = spots.filter(isFilmSpot).filter((spot) => spot.film !== art)
    if (isStill) return own.filter((spot) => !spot.back).map((spot) => spotKey(art, spot.film))
    const clip = anim ? [artKey(art, hd && animHd ? 'animHd' : 'anim')] : []
    const spotFilms = own.flatMap(({ film, back }) =>
      back ? [spotKey(art, film), spotKey(art, back)] : [spotKey(art, film)],
    )
    return [...clip, ...spotFilms]
  })
  const cues = [...(story.sounds ?? []), ...(story.words ?? [])].map(({ id }) => id)
  const touched = isStill && !play ? [] : scenes.flatMap(touchSounds)
  const sounds = new Set([...cues, ...touched])
  return [...pictures, ...films, ...[...sounds].map(sfxKey)]
}

const stillKey = (art: string | undefined, isHd: boolean | undefined) =>
  art ? [artKey(art, isHd ? 'hd' : 'still')] : []

function touchSounds({ spots = [], taps = [] }: { spots?: Spot[]; taps?: Spot[] }): string[] {
  return [...spots, ...taps].flatMap((spot) => (isFilmSpot(spot) ? spot.sfx : spot.id) ?? [])
}

const SPOT_KEY = /^(.+):spot:(.+)$/

/** Where the service has the file that a key stands for. */
export function assetPath(key: string): string {
  const sound = /^sfx:(.+)$/.exec(key)?.[1]
  if (sound) return sfxPath(sound)
  const [, art, film] = SPOT_KEY.exec(key) ?? []
  return art && film ? spotPath(art, film) : artPathOfKey(key)
}
