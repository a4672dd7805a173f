import { useRef, useState } from 'preact/hooks'
import { storyErrorText } from '../content/errorText'
import { type Loss, WouldLose } from './losses'

/** Why an account was neither opened nor left: an error to read, or a loss that the family would have to accept. */
export type Trouble =
  { text?: string; losses?: undefined } | { losses: readonly Loss[]; giveUp: () => unknown }

type Work = (options: { discard: boolean }) => Promise<unknown>
type Explain = (error: unknown) => string | undefined

/**
 * Opens or leaves an account, one try at a time. What that would cost the family is asked first: only the answer to
 * this question, and never another try, does the work with `discard`.
 */
export function useAttempts() {
  const [busy, setBusy] = useState(false)
  const [trouble, setTrouble] = useState<Trouble>()
  const isRunning = useRef(false)

  async function attempt(work: Work, explain: Explain = storyErrorText, discard = false): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    setTrouble(undefined)
    try {
      await work({ discard })
    } catch (error) {
      const giveUp = () => attempt(work, explain, true)
      setTrouble(error instanceof WouldLose ? { losses: error.losses, giveUp } : { text: explain(error) })
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }
  return { busy, trouble, attempt, forgetTrouble: () => setTrouble(undefined) }
}
