import { useEffect } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { watchNetwork } from '../../../core/request/hosts'
import { databaseExists } from '../../../core/storage/database'
import { useLatest } from '../../../kit/latest'

// Most families have neither; then the code for it isn't loaded.
const DRAWINGS = 'nuvika-drawings'
const VOICES = 'nuvika-voices'

/** Sends the drawings and voices that the service couldn't take, at each start and whenever the connection comes back. */
export function useUnsent(onDrawn: () => void) {
  const latest = useLatest(onDrawn)
  useEffect(() => {
    const sendDrawings = async () => {
      if (!(await databaseExists(DRAWINGS))) return
      const { sendAllUnsent } = await import('../colouring/unsent')
      if (await sendAllUnsent()) latest.current()
    }
    const sendVoices = async () => {
      if (await databaseExists(VOICES)) await (await import('../voices/unsent')).sendTakes()
    }
    const send = () => {
      void quietly(sendDrawings)
      void quietly(sendVoices)
    }
    send()
    return watchNetwork(send)
  }, [])
}
