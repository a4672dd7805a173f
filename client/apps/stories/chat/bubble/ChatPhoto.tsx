import { useRef, useState } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import { useNestedBack } from '../../../../kit/back'
import styles from './ChatPhoto.module.css'
import { PhotoViewer } from './PhotoViewer'
import { useArrivingPhoto } from './useArrivingPhoto'

type ChatPhotoProps = {
  id: string
  /** Where the service has it. */
  path: string
  alt: string
  /** A tap shows the whole photo. */
  zoom?: boolean
}

/** A photo of a message. Its place stays empty until it has come. */
export function ChatPhoto({ id, path, alt, zoom }: ChatPhotoProps) {
  const place = useRef<HTMLSpanElement>(null)
  const url = useArrivingPhoto(place, id, path)
  const [isOpen, setOpen] = useState(false)
  const back = useNestedBack(isOpen, () => setOpen(false))
  const photo = url && <img src={url} alt={alt} />
  return (
    <span ref={place} class={styles.photo}>
      {photo && zoom ? (
        <button
          type="button"
          aria-label={translate('photo.open')}
          onClick={(event) => {
            event.stopPropagation()
            setOpen(true)
          }}
        >
          {photo}
        </button>
      ) : (
        photo
      )}
      {url && isOpen && <PhotoViewer url={url} alt={alt} onClose={back} />}
    </span>
  )
}

/** A photo that this device has just sent. */
export const SentPhoto = ({ url, alt }: { url: string; alt: string }) => (
  <span class={styles.photo}>
    <img src={url} alt={alt} />
  </span>
)
