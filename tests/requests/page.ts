/** The app without its screens: it starts as always, and then asks the service what a test wants to know. */

import { restoreSession, restoreState } from '../../client/apps/stories/shell/phone'
import { isNative } from '../../client/core/platform/app'
import { recordOf } from '../../client/core/platform/outside'
import { api } from '../../client/core/request/api'
import { connectLocalSide } from '../../client/core/request/localSide'
import { setMode } from '../../client/core/session/modes'
import { getToken, setToken } from '../../client/core/session/token'
import { meta, metaPut } from '../../client/core/storage/diary'

const TICK_MS = 100

/** A diary that keeps one answer, in the object database where the family's diary lives. */
const KEPT = '/flags'
connectLocalSide({
  covers: (path) => path.startsWith(KEPT),
  ready: async () => (await meta('ready')) === true,
  async read() {
    const kept = await meta(KEPT)
    return kept ? Response.json(kept) : undefined
  },
  keep: (_, answer) => metaPut(KEPT, answer),
})

async function start() {
  if (isNative()) await restoreSession()
  setMode('cloud')
  if (isNative()) await restoreState()
  if (!getToken()) setToken('family')
}

const started = start()

async function ask(path: string, timeoutMs: number) {
  await started
  // Fewer ticks come to a page that has to wait for its processor.
  let ticks = 0
  const ticking = setInterval(() => ticks++, TICK_MS)
  const outcome = await api(path, {}, { timeoutMs }).then(
    () => 'data',
    (error: unknown) => {
      const { name, status, code } = recordOf(error)
      return [name, status ?? code ?? Reflect.get(Object(error), 'sent')].join(' ')
    },
  )
  clearInterval(ticking)
  return { outcome, ms: ticks * TICK_MS }
}

declare global {
  interface Window {
    ask: typeof ask
  }
}

window.ask = ask
