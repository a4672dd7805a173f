import { durableState } from '../storage/durable'

const REDO = 'nuvika.sync.redo'

/** Something the device shows never reached the service: the diary must be fetched anew. */
export const setSyncRedo = () => void durableState.setItem(REDO, '1')

/** Whether it must. The note stays until the new copy has begun, also beyond a killed app. */
export const isSyncRedoSet = () => durableState.getItem(REDO) !== null
export const clearSyncRedo = () => durableState.removeItem(REDO)
