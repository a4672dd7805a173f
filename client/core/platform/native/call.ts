import { Capacitor } from '@capacitor/core'
import { recordOf } from '../outside'

/** What a call gives when the installed shell is too old for it. */
export const UNSUPPORTED = Symbol('unsupported')

type Listed = { name: string; methods: { name: string }[] }

/** Whether the installed shell has this method. */
export function nativeHas(plugin: string, method: string): boolean {
  const listed: Listed[] | undefined = Reflect.get(Capacitor, 'PluginHeaders')
  return !!listed?.find(({ name }) => name === plugin)?.methods.some(({ name }) => name === method)
}

/** Calls a method that not every installed shell has. */
export async function nativeCall(plugin: string, method: string, options: object = {}): Promise<unknown> {
  const call: ((plugin: string, method: string, options: object) => Promise<unknown>) | undefined =
    Reflect.get(Capacitor, 'nativePromise')
  if (!call || !nativeHas(plugin, method)) return UNSUPPORTED
  try {
    return await call(plugin, method, options)
  } catch (error) {
    const { code, message } = recordOf(error)
    if (code === 'UNIMPLEMENTED' || /not implemented/i.test(String(message))) return UNSUPPORTED
    throw error
  }
}
