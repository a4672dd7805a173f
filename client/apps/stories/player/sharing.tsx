/*
 * Keeps one value for the share sheet, its starting tab and mode: undefined means closed, and a
 * value given at the first render opens it straight away. The hook returns that state, a way to
 * open the sheet and the element to render. The sheet's own close goes through useNestedBack,
 * while a jump to another story clears the value directly before handing over.
 */
import { useEffect, useState } from 'preact/hooks'
import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { useNestedBack } from '../../../kit/back'
import { useLatest } from '../../../kit/latest'
import { lazyScreen } from '../../../kit/lazyScreen'
import type { InitialShare, PlayerProps } from './props'

const ShareStorySheet = lazyScreen(() => import('../sharing/ShareSheet'))

/** Comes while the story is looked at, so that a tap finds it at hand. */
const WARMED_AFTER_MS = 2_500

type SharingProps = Pick<PlayerProps, 'initialShare' | 'onJumpToShare' | 'onShareSheetChange'>

/** The sheet in which a parent sends the open story to others; the book stays open below. */
export function useSharing(story: Story, track: AudioTrack | undefined, props: SharingProps) {
  const { initialShare, onJumpToShare } = props
  const [start, setStart] = useState<InitialShare | undefined>(initialShare)
  const isOpen = start !== undefined
  const leave = () => setStart(undefined)
  const close = useNestedBack(isOpen, leave)

  useEffect(() => {
    const timer = setTimeout(() => void quietly(ShareStorySheet.warm), WARMED_AFTER_MS)
    // Leaving the story within 2.5 seconds cancels the early loading.
    return () => clearTimeout(timer)
  }, [])

  const tell = useLatest(props.onShareSheetChange)
  // The cleanup reports false both on closing and on unmounting while open. The callback is read
  // through a ref, so a new one from the caller doesn't rerun this.
  useEffect(() => {
    if (!isOpen) return
    tell.current?.(true)
    return () => tell.current?.(false)
  }, [isOpen])

  return {
    isOpen,
    open: () => setStart({ tab: 'link' }),
    sheet: start && (
      <ShareStorySheet
        story={story}
        audioId={track?.status === 'ready' ? track.id : undefined}
        initialTab={start.tab}
        initialMode={start.mode}
        onJumpToStory={
          onJumpToShare &&
          ((id, mode) => {
            leave()
            onJumpToShare(id, mode)
          })
        }
        onClose={close}
      />
    ),
  }
}
