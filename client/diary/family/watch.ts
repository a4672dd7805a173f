/** Tells the family's watch who is signed in, and how to reach the diary. */

import { isNative } from '../../core/platform/app'
import { quietly } from '../../core/platform/jobs'
import { Watch } from '../../core/platform/native/watch'

type WatchContext = Readonly<Record<string, unknown>>

const NOBODY: WatchContext = { local: true, hint: '', out: true }

let sent: string | undefined

export async function setWatchContext(context: WatchContext): Promise<void> {
  const json = JSON.stringify(context)
  if (!isNative() || json === sent) return
  sent = json
  await quietly(() => Watch.setContext({ json }))
}

/** After a sign-out. */
export async function resetWatchContext(): Promise<void> {
  if (!isNative()) return
  await quietly(() => Watch.setContext({ json: JSON.stringify(NOBODY) }))
  sent = undefined
}
