import { useEffect, useRef, useState } from 'preact/hooks'
import { useNestedBack } from '../../../kit/back'
import { setCastingSlot } from '../voices/voices'
import type { Session } from './session'

/**
 * While a family voice is recorded for a slot of the casting, the book rests below, on its page. The story then goes
 * on in that voice where it was left.
 */
export function useRecording({ state, voice, chooseCasting }: Session, playing: boolean) {
  const [slot, setSlot] = useState<string>()
  const recorded = useRef<string>(undefined)
  const isOpen = slot !== undefined

  const leave = useNestedBack(isOpen, () => {
    const hero = recorded.current
    recorded.current = undefined
    setSlot(undefined)
    if (slot !== undefined && hero) void chooseCasting(setCastingSlot(state.get().casting, slot, hero))
    else voice.forgetPlace()
  })

  // Whatever makes the voice begin meanwhile, such as the headphones' button, would be recorded too.
  useEffect(() => {
    if (!isOpen || !playing) return
    voice.pause()
    voice.hush()
  }, [isOpen, playing])

  return {
    /** Whose voice is being recorded: the reader's, or a character's. */
    slot,
    start(wanted: string) {
      voice.playWhenReady(false)
      voice.leavePlace()
      voice.pause()
      voice.hush()
      setSlot(wanted)
    },
    /** The voice was recorded and kept. */
    finish(hero: string) {
      recorded.current = hero
      leave()
    },
    leave,
  }
}
