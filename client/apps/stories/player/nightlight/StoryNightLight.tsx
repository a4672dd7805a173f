import type { AudioTrack, Story } from '../../../../../shared/stories/records'
import { translate } from '../../../../core/text/catalogue'
import type { UpNext } from '../book/inputs'

export type StoryNightLightProps = {
  story: Story
  /** The start of each line, in ms. */
  marks?: number[]
  /** For each line, the start of each word, in ms from the line's start. */
  words?: number[][]
  playing: boolean
  ready: boolean
  status?: AudioTrack['status'] | null
  note?: string | null
  ended: boolean
  /** Seconds. */
  at: number
  len: number
  speed: number
  noise?: number | null
  after?: UpNext | null
  autoNext?: boolean
  onToggle: () => void
  onSeek: (at: number) => void
  onRestart: () => void
  onRetry?: () => void
  onHush: () => void
  onClose: () => void
}

/** The light that stays on while a story is read in the dark. */
export function StoryNightLight({ playing, onToggle, onClose }: StoryNightLightProps) {
  return (
    <div
      role="dialog"
      aria-modal="true"
      aria-label={translate('snd.light')}
      style={{ position: 'fixed', inset: 0, background: '#000', color: 'var(--ember-ink)' }}
    >
      <button type="button" onClick={onToggle}>
        {translate(playing ? 'st.player.pause' : 'st.player.play')}
      </button>
      <button type="button" onClick={onClose}>
        {translate('snd.lightOff')}
      </button>
    </div>
  )
}

export default StoryNightLight
