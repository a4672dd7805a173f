/** The copy of the account's diary, as the core and the app see it. */

import { meta } from '../../core/storage/diary'

export { mirrorAnswer } from './answers'
export { writeLocal } from './copy'
export { syncReady } from './cursor'
export { followProfile } from './follow'
export { mirrorRead } from './read'
export { onSynced, pullAll, pullChanges, syncStatus } from './sync'

/** When the service last told how things stand, in ms; 0 for never. */
export const freshAtOf = async (): Promise<number> => Number(await meta('mirror.freshAt'))
