import { toyPicture } from '../../art/otherPictures'

const files = import.meta.glob<string>('/assets/games/*.webp', {
  eager: true,
  query: '?url',
  import: 'default',
})

/** A picture that only the games use: `plate-3`, `house-red-open`, `card-back`. */
export const gamePicture = (name: string): string | undefined => files[`/assets/games/${name}.webp`]

/** A thing that stories name by a key; a key that is new to this version is drawn as one. */
export const ObjectArt = ({ item, class: look }: { item: string; class?: string }) => (
  <img
    class={look}
    src={toyPicture(item) ?? gamePicture(item) ?? gamePicture('key')}
    alt=""
    draggable={false}
    decoding="async"
    style={{ display: 'block', width: '100%', height: '100%', objectFit: 'contain' }}
  />
)
