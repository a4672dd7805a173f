import { useEffect, useRef, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { voiceEvent } from '../../../core/reports/usage'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { type Recording, recordVoice, SHORTEST_TAKE_MS } from './microphone'

const LARGEST_FILE_BYTES = 8_000_000

export type Take = {
  audio: Blob
  ms: number
  /** An attached file. */
  fileName?: string
}

/** `url`: where the page can play it. */
export type Taken = Take & { url: string }

/** A take that couldn't be handed over the last time, and why. */
export type EarlierTake = { take: Take; error: string }

const playable = (take: Take): Taken => ({ ...take, url: URL.createObjectURL(take.audio) })

type State = { isStarting?: boolean; recording?: Recording; taken?: Taken; error?: string }

/** Gets one take of a voice, from the microphone or from a file, and lets both go when the screen does. */
export function useTake(findEarlier?: () => Promise<EarlierTake | undefined>) {
  const [state, setState] = useState<State>({})
  const { taken } = state
  const visit = useRef<AbortController>(undefined)
  useEffect(() => {
    const leaving = new AbortController()
    visit.current = leaving
    void quietly(async () => {
      const earlier = await findEarlier?.()
      if (!earlier || leaving.signal.aborted) return
      const { take, error } = earlier
      const hasBegun = (now: State) => now.isStarting || now.recording || now.taken
      setState((now) => (hasBegun(now) ? now : { taken: playable(take), error }))
    })
    return () => leaving.abort()
  }, [])
  useEffect(() => (taken ? () => URL.revokeObjectURL(taken.url) : undefined), [taken])

  const fail = (reason: TextKey) => {
    voiceEvent('fail')
    setState({ error: translate(reason) })
  }
  const take = (audio: Blob, ms: number, fileName?: string) =>
    setState({ taken: playable({ audio, ms, fileName }) })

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
