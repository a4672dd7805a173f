import { Refusal } from '../phone/plugin'
import type { Chance } from '../queue/chance'
import type { Shell } from '../queue/frame'

type Mood = {
  /** It refuses now and then. */
  isIll: boolean
  /** A phone in a pocket is locked. */
  isLocked: boolean
  lateMs: number
}

/** A phone whose own store is not always at hand. */
export function moodyShell(
  parts: Shell,
  mood: Mood,
  chance: Chance,
  pause: (ms: number) => Promise<void>,
): Shell {
  const store = { ...parts.DiaryStorage }
  for (const name of ['read', 'write']) {
    const act = store[name]
    store[name] = async (options) => {
      if (mood.lateMs > 0) await pause(mood.lateMs)
      if (mood.isLocked) throw new Refusal('LOCKED')
      if (name === 'write' && mood.isIll && chance.is(0.05)) throw new Refusal('STORAGE', 'busy')
      return act?.(options)
    }
  }
  return { ...parts, DiaryStorage: store }
}
