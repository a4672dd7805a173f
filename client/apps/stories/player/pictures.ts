import { useEffect, useMemo, useRef, useState } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import { storyAssetKeys } from '../content/assetKeys'
import { useStoryAssets } from '../content/assets'
import { useSavedAudio } from '../content/saved'
import { artKey } from '../media/addresses'
import { shouldUseHd, useVideoQuality } from '../media/hd'
import { type LoadSample as AssetSample, SlowNetDetector } from '../media/slowNet'
import { isCalmView, isTextView, setViewMode, useViewMode } from '../media/viewMode'
import { hasMotion, isSlowPromptRecent, markSlowPromptShown } from './preferences'

const SLOW_CLIP_MS = 3_500
const SLOW_CLIP_BYTES = 120_000
const SLOW_BYTES_PER_SECOND = 500_000
const SHORTEST_MEASURE_MS = 40
const SWITCHED_SHOWN_MS = 3_200

/** The pictures of a book: what is on the device, how fine they may be, and the offer to hold them still. */
export function useStoryPictures(story: Story) {
  const mode = useViewMode()
  const still = isCalmView(mode)
  const textOnly = isTextView(mode)
  const pref = useVideoQuality()
  const savedAudio = useSavedAudio(story.id)
  const [isSlow, setSlow] = useState(false)
  const [banner, setBanner] = useState<'prompt' | 'switched'>()
  const detector = useRef<SlowNetDetector | undefined>(undefined)

  const hd = shouldUseHd({ slowNet: isSlow, pref })
  const keys = useMemo(
    () => storyAssetKeys(story, { still, textOnly, play: false, hd }),
    [story, still, textOnly, hd],
  )
  const local = useStoryAssets(keys.length > 0 ? story.id : undefined, keys, (sample) => {
    detector.current?.record(sample)
    if (pref === 'auto' && isSlowClip(sample)) setSlow(true)
  })

  const mayAsk = !still && hasMotion(story) && !savedAudio && !isSlowPromptRecent()
  useEffect(() => {
    const made = new SlowNetDetector({ active: mayAsk, onSlow: () => setBanner('prompt') })
    detector.current = made
    return () => made.dispose()
  }, [mayAsk])

  useEffect(() => {
    if (still) setBanner((shown) => (shown === 'prompt' ? undefined : shown))
  }, [still])

  useEffect(() => {
    if (banner !== 'switched') return
    const timer = setTimeout(setBanner, SWITCHED_SHOWN_MS, undefined)
    return () => clearTimeout(timer)
  }, [banner])

  return {
    local,
    preferHd: hd,
    slowBanner: banner,
    onSlowVideo() {
      if (pref === 'auto' && hd) setSlow(true)
      detector.current?.reportSlowWait()
    },
    onSlowSwitch() {
      setBanner('switched')
      setViewMode('still')
    },
    onSlowDismiss() {
      if (banner === 'prompt') markSlowPromptShown()
      setBanner(undefined)
    },
  }
}

/** The pictures, films and sounds of a play story. All are kept, so that it can be played again without a network. */
export function usePlayPictures(story: Story) {
  const still = isCalmView(useViewMode())
  const pref = useVideoQuality()
  const [isSlow, setSlow] = useState(false)
  const hd = shouldUseHd({ slowNet: isSlow, pref })
  const keys = useMemo(() => {
    const cover = story.art ? [artKey(story.art, hd && story.imgHd ? 'hd' : 'still')] : []
    return [...cover, ...storyAssetKeys(story, { still, play: true, hd })]
  }, [story, still, hd])
  const local = useStoryAssets(keys.length > 0 ? story.id : undefined, keys, (sample) => {
    if (pref === 'auto' && isSlowClip(sample)) setSlow(true)
  })
  return { local, preferHd: hd }
}

/** A fine clip that came too slowly to be worth it. */
function isSlowClip({ id, bytes, ms, failed, timedOut, backgrounded }: AssetSample) {
  if (backgrounded || !id.endsWith(':animHd')) return false
  if (failed || timedOut || ms >= SLOW_CLIP_MS) return true
  return bytes >= SLOW_CLIP_BYTES && ms >= SHORTEST_MEASURE_MS && bytes / (ms / 1000) < SLOW_BYTES_PER_SECOND
}
