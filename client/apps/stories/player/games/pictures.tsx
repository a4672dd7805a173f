import { type LoadingPicture, usePicture } from '../../art/usePicture'
import { artKey, artPath, artUrl } from '../../media/addresses'

/** Where the pictures of the open story come from. */
export type PictureSource = {
  /** Copies on this device, by asset key. */
  local?: Record<string, string> | null
  /** What has no copy stays away. */
  strictLocal?: boolean
  preferHd?: boolean
}

type Drawn = { art?: string; imgHd?: boolean }

export function pictureUrl({ art, imgHd }: Drawn, from: PictureSource, tried: string[] = []): string | null {
  if (!art) return null
  const { local, strictLocal, preferHd } = from
  const isHd = Boolean(preferHd && imgHd)
  const sizes = isHd ? (['hd', 'still'] as const) : (['still', 'hd'] as const)
  const kept = sizes.map((size) => local?.[artKey(art, size)]).find((url) => url !== undefined)
  if (kept || strictLocal) return kept ?? null
  return artUrl(art, isHd ? 'hd' : 'still', false, tried)
}

/** A picture keeps the address that it was first shown with: its copy on the device arrives a moment later. */
export const useScenePicture = (drawn: Drawn, from: PictureSource): LoadingPicture =>
  usePicture({
    resetKey: drawn.art ?? '',
    version: '',
    urlFor: (tried) => pictureUrl(drawn, from, tried),
    isActive: true,
    path: drawn.art && artPath(drawn.art),
    label: 'картинка',
    isBrokenAfterRetries: false,
  })
