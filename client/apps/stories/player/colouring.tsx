import { useState } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { useNestedBack } from '../../../kit/back'
import { lazyScreen } from '../../../kit/lazyScreen'
import { type ColoringSource, coloringSourcesForStory, storyArtSources } from '../colouring/sources'
import type { PlayerProps } from './props'
import type { Session } from './session'

const Coloring = lazyScreen(() => import('../colouring/Coloring'))

type Family = Pick<PlayerProps, 'people' | 'age' | 'ages' | 'onDrawn'>

/** The pictures of the open story, to be coloured over the book. */
export function useColouring(
  story: Story,
  { people, age = 0, ages = [], onDrawn }: Family,
  { voice }: Session,
) {
  const [pages, setPages] = useState<ColoringSource[]>()
  const [isPreparing, setPreparing] = useState(false)
  const close = useNestedBack(pages !== undefined, () => setPages(undefined))

  async function open() {
    if (isPreparing) return
    // Nothing may begin to read under the picture: not even a voice that is still being made.
    voice.playWhenReady(false)
    voice.forgetPlace()
    voice.pause()
    voice.hush()
    setPreparing(true)
    const [found] = await Promise.all([
      quietly(() => coloringSourcesForStory(story, people, age)),
      quietly(Coloring.warm),
    ])
    setPreparing(false)
    if (found?.length) setPages(found)
  }

  return {
    isOpen: pages !== undefined,
    /** A story without pictures has nothing to colour. */
    onColor: storyArtSources(story).length > 0 ? () => void open() : undefined,
    screen: pages && (
      <Coloring pages={pages} age={age} ages={ages} onClose={close} onSaved={() => onDrawn?.()} />
    ),
  }
}
