import type { RefObject } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import { quietly } from '../../../../core/platform/jobs'
import { photoUrl } from '../../../../core/storage/photos'
import { watchNearness } from '../../art/arrival'

/** Fetches a photo when its place comes near the window, and again when it comes back, until it is there. */
export function useArrivingPhoto(
  place: RefObject<Element | null>,
  id: string,
  path: string,
): string | undefined {
  const [url, setUrl] = useState<string>()
  useEffect(() => {
    if (!place.current) return
    let isWanted = true
    const stop = watchNearness(place.current, async (isNear) => {
      if (!isNear) return
      const found = await quietly(() => photoUrl(id, path))
      if (!found || !isWanted) return
      stop()
      setUrl(found)
    })
    return () => {
      isWanted = false
      stop()
    }
  }, [id, path])
  return url
}
