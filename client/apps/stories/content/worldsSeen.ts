/** What a family has seen of the worlds that stories play in. */

import type { WorldRef } from '../../../../shared/stories/records'
import { textFieldsOf } from '../../../core/platform/outside'
import { savedStore } from '../../../core/platform/store'
import { serverNow } from '../../../core/request/serverClock'

/** When each world was last looked into, by its id. */
const seenWorlds = savedStore('stories.worldSeen', textFieldsOf, {})

export const worldsSeen = (): Record<string, string> => seenWorlds.get()

/** By the service's clock, which also tells when the news came. */
export const markWorldSeen = (worldId: string, at = new Date(serverNow()).toISOString()) =>
  seenWorlds.set({ ...worldsSeen(), [worldId]: at })

/** Whether a world has news since it was last opened. */
export const isWorldFresh = (world: Pick<WorldRef, 'id' | 'fresh'>, seen = worldsSeen()): boolean =>
  Boolean(world.fresh) && (seen[world.id] ?? '') < (world.fresh ?? '')
