import { useEffect } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { watchNetwork } from '../../../core/request/hosts'
import { databaseExists } from '../../../core/storage/database'
import { useLatest } from '../../../kit/latest'

const WAITING_DRAWINGS = 'nuvika-drawings'

/** Sends the drawings that the service couldn't take, at each start and whenever the connection comes back. */
export function useUnsentDrawings(onSent: () => void) {
  const latest = useLatest(onSent)
  useEffect(() => {
    const send = () =>
      void quietly(async () => {
        // Most families have none; then the code for it isn't loaded either.
        if (!(await databaseExists(WAITING_DRAWINGS))) return
        const { sendAllUnsent } = await import('../colouring/unsent')
        if (await sendAllUnsent()) latest.current()
      })
    send()
    return watchNetwork(send)
  }, [])
}
