/** What looks at itself again when a family's pause begins or ends. */

import { quietly } from '../../../core/platform/jobs'

/** They are asked in this order. */
const ORDER = ['dose', 'todo', 'formula', 'meal', 'dad', 'upright', 'family'] as const
export type Scheduler = (typeof ORDER)[number]

/** Only what has been loaded takes part, except for the alarm: another run of the app may have set it. */
const listeners = new Map<Scheduler, () => unknown>([
  ['upright', async () => (await import('./uprightAlarm')).heedPause()],
])

export const onFamilyPause = (scheduler: Scheduler, listener: () => unknown) =>
  void listeners.set(scheduler, listener)

export function heedPause(): void {
  for (const scheduler of ORDER) void quietly(() => listeners.get(scheduler)?.())
}
