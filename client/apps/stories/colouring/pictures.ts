import { artPath, artUrl } from '../media/addresses'
import { nextCdnUrl } from '../media/cdn'
import type { ColoringSource } from './sources'

/** The small picture of a source, without the media hosts that failed already. */
export function pageThumbUrl(
  { src, thumb, mine }: ColoringSource,
  tried: readonly string[] = [],
): string | null {
  if (!thumb) return null
  return 'art' in src && mine !== undefined ? artUrl(src.art, 'still', mine, tried) : nextCdnUrl(thumb, tried)
}

/** Under which path a media host has the picture; a family's own come from the service itself. */
export const coverPathOf = ({ src, mine }: ColoringSource) =>
  'art' in src && !mine ? artPath(src.art) : undefined
