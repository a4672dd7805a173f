import { useEffect, useRef, useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { useNestedBack } from '../../../kit/back'
import { lazyScreen } from '../../../kit/lazyScreen'
import { setCastingSlot } from '../voices/voices'
import type { Session } from './session'

const VoiceRecording = lazyScreen(() => import('./VoiceRecording'))

/**
 * While a family voice is recorded for a slot of the casting, the book rests below, on its page. The story then goes
 * on in that voice where it was left.
 */
export function useRecording(session: Session, people: CastMember[], onRecorded: () => unknown) {
  const { state, voice, chooseCasting } = session
  const [slot, setSlot] = useState<string>()
  const recorded = useRef<CastMember>(undefined)
  const isOpen = slot !== undefined
  const leave = useNestedBack(isOpen, () => {
    setSlot(undefined)
    const hero = recorded.current
    recorded.current = undefined
    if (slot !== undefined && hero) void chooseCasting(setCastingSlot(state.get().casting, slot, hero.id))
    else voice.forgetPlace()
  })

  useEffect(() => {
    if (!isOpen) return
    // Whatever makes the voice begin meanwhile, such as the headphones' button, would be recorded too.
    return state.on(() => {
      if (!state.get().playback?.playing) return
      voice.pause()
      voice.hush()
    })
  }, [isOpen])

  return {
    isOpen,
    /** The slot is the reader's, or a character's. */
    start(wanted: string) {
      voice.playWhenReady(false)
      voice.leavePlace()
      voice.pause()
      voice.hush()
      setSlot(wanted)
    },
    screen: isOpen && (
      <VoiceRecording
        people={people}
        onClose={leave}
        onKept={() => void onRecorded()}
        onDone={(hero) => {
          recorded.current = hero
          leave()
        }}
      />
    ),
  }
}
