import { useEffect } from 'preact/hooks'
import { usePicture } from './usePicture'

type ImageLoaderOptions = {
  resetKey: string
  /** The address, without the media hosts that failed already. */
  resolve: (triedBases: string[]) => string | null
  active: boolean
  /** What the picture is called in a report on a failing host. */
  what?: string
  /** The service's path, when the picture is one of the library's. */
  coverPath?: string
  /** Called when the picture is shown, broken, or has no address. */
  onSettle?: () => void
}

/** Loads one picture with all the care of a cover; the caller draws it while `shouldLoad` holds. */
export function useImageLoader(options: ImageLoaderOptions) {
  const { resetKey, onSettle } = options
  const picture = usePicture({
    resetKey,
    version: resetKey,
    urlFor: options.resolve,
    isActive: options.active,
    path: options.coverPath,
    label: options.what ?? 'картинка',
    isBrokenAfterRetries: true,
  })
  const isSettled = picture.shown || picture.broken || picture.src === null
  useEffect(() => {
    if (isSettled) onSettle?.()
  }, [isSettled, resetKey])
  return picture
}
