import { Cover } from '../../art/Cover'
import type { BookProps } from './props'

type StoryCoverProps = Pick<BookProps, 's' | 'preferHd'> & {
  still?: boolean
  class?: string
  onSlow?: () => void
}

/** The cover of the open story, at the size and quality that the reader asks for. */
export const StoryCover = ({ s, preferHd = false, ...look }: StoryCoverProps) => (
  <Cover
    id={s.cover ?? s.id}
    art={s.art}
    anim={s.anim}
    animHd={preferHd && s.animHd}
    imgHd={preferHd && s.imgHd}
    night={s.mine}
    eager
    {...look}
  />
)
