import { useEffect, useRef, useState } from 'preact/hooks'
import { quietly } from '../../../../core/platform/jobs'
import { photoUrl } from '../../../../core/storage/photos'
import { translate } from '../../../../core/text/catalogue'
import { useFocusKept } from '../../../../kit/focus'
import { PlayIcon } from '../../../../kit/icons'
import { Spinner } from '../../../../kit/Spinner'
import styles from './ChatVideo.module.css'

/** A video that this device has just sent, by its address, or one of the service, by its id. */
type ChatVideoProps = { url: string; id?: undefined } | { id: string; url?: undefined }

/** A video of the service comes as a whole, up to 50 MB: so it isn't fetched before somebody wants to see it. */
export function ChatVideo({ id, url }: ChatVideoProps) {
  const [fetched, setFetched] = useState<string>()
  const [isBusy, setBusy] = useState(false)
  const isShown = useRef(true)
  useFocusKept(isBusy)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  async function fetchVideo(id: string) {
    setBusy(true)
    const found = await quietly(() => photoUrl(id, `/messages/videos/${id}`))
    if (!isShown.current) return
    setFetched(found)
    setBusy(false)
  }

  const source = url ?? fetched
  return (
    <div class={styles.box}>
      {source ? (
        // biome-ignore lint/a11y/useMediaCaption: a family's own video has none.
        <video
          src={source}
          controls
          playsInline
          preload="metadata"
          autoplay={fetched !== undefined}
          aria-label={translate('row.videoAlt')}
        />
      ) : (
        id && (
          <button
            type="button"
            aria-label={translate('row.videoAlt')}
            disabled={isBusy}
            aria-busy={isBusy}
            onClick={() => fetchVideo(id)}
          >
            {isBusy ? <Spinner /> : <PlayIcon />}
          </button>
        )
      )}
    </div>
  )
}
