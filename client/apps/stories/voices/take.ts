import { useEffect, useRef, useState } from 'preact/hooks'
import { voiceEvent } from '../../../core/reports/usage'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { type Recording, recordVoice, SHORTEST_TAKE_MS } from './microphone'

const LARGEST_FILE_BYTES = 8_000_000

export type Taken = {
  audio: Blob
  /** Where the page can play it. */
  url: string
  ms: number
  /** An attached file. */
  fileName?: string
}

type State = { isStarting?: boolean; recording?: Recording; taken?: Taken; error?: string }

/** Gets one take of a voice, from the microphone or from a file, and lets both go when the screen does. */
export function useTake() {
  const [state, setState] = useState<State>({})
  const { taken } = state
  const visit = useRef<AbortController>(undefined)
  useEffect(() => {
    visit.current = new AbortController()
    return () => visit.current?.abort()
  }, [])
  useEffect(() => (taken ? () => URL.revokeObjectURL(taken.url) : undefined), [taken])

  const fail = (reason: TextKey) => {
    voiceEvent('fail')
    setState({ error: translate(reason) })
  }
  const take = (audio: Blob, ms: number, fileName?: string) =>
    setState({ taken: { audio, url: URL.createObjectURL(audio), ms, fileName } })

  return {
    ...state,
    async start() {
      const signal = visit.current?.signal
      if (!signal || signal.aborted || state.isStarting || state.recording) return
      setState({ isStarting: true })
      try {
        const recording = await recordVoice(signal, ({ audio, ms }) =>
          ms < SHORTEST_TAKE_MS ? fail('st.rec.short') : take(audio, ms),
        )
        setState({ recording })
      } catch {
        if (!signal.aborted) fail('snd.own.noMic')
      }
    },
    attach(file: File) {
      if (file.size > LARGEST_FILE_BYTES) return fail('st.rec.fileBig')
      take(file, 0, file.name)
    },
    drop: () => setState({}),
    /** Tells that the take couldn't be handed over; it stays, for another try. */
    refuse(error: string) {
      voiceEvent('fail')
      setState({ taken, error })
    },
  }
}
