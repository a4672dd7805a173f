import type { Plugin } from '../phone/plugin'
import type { Chance } from './chance'

export type Device = 'web' | 'ios' | 'android'
export type Shell = Record<string, Plugin>

/** Opens the app's code in a frame, with the shell of a device around it and a clock that may run ahead. */
export async function openFrame<Family>(
  shellOf: { device: Device; shell: Shell | undefined },
  aheadMs: () => number = () => 0,
): Promise<{ family: Family; close: () => void }> {
  const frame = document.createElement('iframe')
  Object.assign(window, {
    shellOf,
    now: () => performance.timeOrigin + performance.now() + aheadMs(),
  })
  frame.src = '/page'
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve))
  document.body.append(frame)
  await loaded
  const page = Object(frame.contentWindow)
  return {
    family: Reflect.get(page, 'family'),
    close() {
      page.end()
      frame.remove()
    },
  }
}

/** The shell's store refuses now and then. */
export function unreliable(parts: Shell, chance: Chance): Shell {
  const store = { ...parts.DiaryStorage }
  const { write } = store
  store.write = (options) => {
    if (chance.is(0.02)) throw Object.assign(new Error('busy'), { code: 'STORAGE' })
    return write?.(options)
  }
  return { ...parts, DiaryStorage: store }
}
