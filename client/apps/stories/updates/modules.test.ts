/*
 * Checks what happens when a screen module can't be loaded: a limited number of reloads for lost
 * files, and none for a fault in the module itself. The stubbed fetch plays the network, switched
 * on and off by a flag.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { TestStorage } from '../../../../tests/phone/nodeShell'

const reload = vi.fn()
let isOnline = true
vi.stubGlobal('location', { search: '', pathname: '/', reload })
vi.stubGlobal('fetch', async () => {
  if (!isOnline) throw new TypeError('Failed to fetch')
  return new Response()
})
const { guardModule, reloadForModule } = await import('./modules')

const missing = (name: string) =>
  new TypeError(`Failed to fetch dynamically imported module: /assets/${name}.js`)

beforeEach(() => {
  vi.stubGlobal('sessionStorage', new TestStorage())
  reload.mockClear()
  isOnline = true
})

it('loads the page again for a lost screen, but not for ever and not into nothing', async () => {
  isOnline = false
  expect(await reloadForModule(missing('Player'))).toBe(false)
  isOnline = true
  const tries = ['Player', 'Player', 'Search', 'Library', 'Welcome']
  const answers = []
  // The refused offline attempt left no record, so Player still gets its reload. Its repeat is
  // refused, Search and Library use up the three, and Welcome comes too late.
  for (const name of tries) answers.push(await reloadForModule(missing(name)))
  expect(answers).toEqual([true, false, true, true, false])
  expect(reload).toHaveBeenCalledTimes(3)
})

it('leaves a fault of the screen itself to the crash screen', async () => {
  const fault = new Error('broken')
  const Screen = await guardModule<object>(() => Promise.reject(fault))
  // Loading itself succeeds; the fault only comes out when the returned component is called.
  expect(() => Reflect.apply(Screen, undefined, [{}])).toThrow(fault)
  expect(reload).not.toHaveBeenCalled()
})
