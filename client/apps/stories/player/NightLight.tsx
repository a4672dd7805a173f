import { useEffect } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { useStore } from '../../../core/platform/store'
import { lazyScreen } from '../../../kit/lazyScreen'
import type { UpNext } from './book/props'
import styles from './NightLight.module.css'
import type { Session } from './session'
import { lacksVoice, lengthOf, marksOf } from './state'

const StoryNightLight = lazyScreen(() => import('./nightlight/StoryNightLight'))

const WARMED_AFTER_MS = 700

/** Has the light at hand while the cover is looked at, so that it comes as soon as it is wished for. */
export function useWarmNightLight() {
  useEffect(() => {
    const timer = setTimeout(() => void quietly(StoryNightLight.warm), WARMED_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
}

type NightLightProps = {
  session: Session
  after: UpNext | null
  autoNext: boolean
  onClose: () => void
}

/** The night light over the open story, with the story's voice in its hands. */
export function NightLight({ session, after, autoNext, onClose }: NightLightProps) {
  const { voice } = session
  const state = useStore(session.state)
  const { story, track, playback, note } = state
  if (!story) return null
  return (
    <>
      <div class={styles.dark} />
      <StoryNightLight
        story={story}
        marks={marksOf(track)}
        words={track?.status === 'ready' ? track.words : undefined}
        playing={playback?.playing ?? false}
        ready={playback !== undefined && !playback.wait && track?.status === 'ready'}
        status={state.isOrdering ? 'queued' : (track?.status ?? null)}
        note={note}
        ended={playback?.ended ?? false}
        endedUnheardAt={state.endedUnheardAt}
        at={playback?.at ?? 0}
        len={lengthOf(state)}
        speed={state.speed}
        noise={playback?.noise}
        after={after}
        autoNext={autoNext}
        onToggle={voice.toggle}
        onSeek={voice.seek}
        onRestart={voice.restart}
        onRetry={retryOf(session)}
        onHush={voice.hush}
        onClose={onClose}
      />
    </>
  )
}

/** Has a voice made that is lacking, or tries again to play one that is there. */
function retryOf({ state, voice, clearNote, orderVoice }: Session) {
  if (state.get().isOrdering) return undefined
  if (lacksVoice(state.get())) {
    return () => {
      voice.playWhenReady()
      orderVoice()
    }
  }
  if (!state.get().note) return undefined
  return () => {
    clearNote()
    voice.play()
  }
}
