import type { LoadingPicture } from './usePicture'

/** The element of a picture that comes with `usePicture`; each attempt gets a new one. */
export function Picture({ picture, class: look }: { picture: LoadingPicture; class?: string }) {
  if (!picture.src) return null
  return (
    <img
      key={`${picture.src} ${picture.attempt}`}
      ref={picture.setRef}
      class={look}
      src={picture.src}
      alt=""
      decoding="async"
      draggable={false}
      onLoad={picture.onLoad}
      onError={picture.onError}
    />
  )
}
