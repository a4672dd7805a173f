import { durableState } from '../storage/durable'

const REDO = 'nuvika.sync.redo'

/** Something the device shows never reached the service: the diary must be fetched anew. */
export const setSyncRedo = () => void durableState.setItem(REDO, '1')

/** Answers whether it must, and takes the note away. */
export function takeSyncRedo(): boolean {
  const isWanted = durableState.getItem(REDO) !== null
  if (isWanted) durableState.removeItem(REDO)
  return isWanted
}
