import { durableState } from '../storage/durable'

const REDO = 'nuvika.sync.redo'
const UNDER_WAY = 'nuvika.sync.redoing'

/** Something the device shows never reached the service: the diary must be fetched anew. */
export const setSyncRedo = () => void durableState.setItem(REDO, '1')

export const isSyncRedoSet = () => [REDO, UNDER_WAY].some((key) => durableState.getItem(key) !== null)

/**
 * Whether the diary must be fetched anew. Whatever asks for that from now on means another time; this one stays noted
 * until the new copy has begun, also beyond a killed app.
 */
export function takeSyncRedo(): boolean {
  if (!isSyncRedoSet()) return false
  durableState.setItem(UNDER_WAY, '1')
  durableState.removeItem(REDO)
  return true
}

export const endSyncRedo = () => durableState.removeItem(UNDER_WAY)
