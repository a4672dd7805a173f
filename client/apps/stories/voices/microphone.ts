/** One take of a person's voice. The microphone is on from the permission to the end of the take, and never longer. */

import { closeMicrophone, openMicrophone } from '../../../core/platform/microphone'

export type Take = { audio: Blob; ms: number }
export type Recording = { startedAt: number; stop: () => void }

export const SHORTEST_TAKE_MS = 8_000
const LONGEST_TAKE_MS = 45_000

/**
 * Starts a recording, which ends by `stop`, after `longestMs`, or when the page or the microphone goes away. Nothing is
 * heard of it once `signal` is aborted. Rejects when there is no microphone to be had.
 */
export async function recordVoice(
  signal: AbortSignal,
  onTake: (take: Take) => void,
  longestMs = LONGEST_TAKE_MS,
): Promise<Recording> {
  const stream = await openMicrophone()
  const letGo = () => closeMicrophone(stream)
  try {
    // The person may have left while the system asked.
    signal.throwIfAborted()
    return follow(new MediaRecorder(stream), longestMs, signal, (take) => {
      letGo()
      if (take) onTake(take)
    })
  } catch (error) {
    letGo()
    throw error
  }
}

function follow(
  recorder: MediaRecorder,
  longestMs: number,
  signal: AbortSignal,
  onEnd: (take?: Take) => void,
): Recording {
  const pieces: Blob[] = []
  const listening = new AbortController()
  let endedAt: number | undefined

  function stop() {
    endedAt ??= Date.now()
    if (recorder.state !== 'inactive') recorder.stop()
  }

  recorder.ondataavailable = ({ data }) => void pieces.push(data)
  recorder.onstop = () => {
    listening.abort()
    clearTimeout(timer)
    if (signal.aborted) return onEnd()
    const ms = (endedAt ?? Date.now()) - startedAt
    onEnd({ audio: new Blob(pieces, { type: recorder.mimeType }), ms })
  }
  recorder.start()
  const startedAt = Date.now()
  const timer = setTimeout(stop, longestMs)

  // A page that sleeps hears nothing, but its clock goes on.
  const until = { signal: listening.signal }
  document.addEventListener('visibilitychange', () => document.hidden && stop(), until)
  for (const track of recorder.stream.getTracks()) track.addEventListener('ended', stop, until)
  signal.addEventListener('abort', stop, until)
  return { startedAt, stop }
}
