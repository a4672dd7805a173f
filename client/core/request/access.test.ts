/*
 * Sends lists of requests through the gate and expects no exceptions, so that a failing test shows
 * the very requests that went the wrong way.
 */
import { expect, it } from 'vitest'
import { readOnlyGate, setReadOnly } from './access'

it('lets a guest with a closed diary read, speak and hear stories, and write nothing else', () => {
  setReadOnly(true)
  const passes = (method: string, path: string, body?: string) => {
    try {
      readOnlyGate(method, path, body)
      return true
    } catch (error) {
      expect(error).toMatchObject({ status: 403, code: 'readOnly' })
      return false
    }
  }
  const allowed: [string, string, string?][] = [
    ['GET', '/sleeps'],
    ['POST', '/stories/1/mark?baby=2'],
    ['DELETE', '/me'],
    ['PATCH', '/me/lang'],
    ['POST', '/fault'],
    ['POST', '/monitor/cry'],
    ['POST', '/sleeps', '{"cry":true}'],
  ]
  // `cry` has to be exactly `true`, a webhook is refused even for reading, and `stories` must end
  // or be followed by a slash.
  const refused: [string, string, string?][] = [
    ['POST', '/sleeps', '{"cry":1}'],
    ['PATCH', '/me'],
    ['PATCH', '/me/name'],
    ['GET', '/webhook/1'],
    ['POST', '/storiesfake'],
  ]
  expect(allowed.filter((each) => !passes(...each))).toEqual([])
  expect(refused.filter((each) => passes(...each))).toEqual([])
  // The flag belongs to the module, so it has to be turned off again.
  setReadOnly(false)
  expect(passes('POST', '/sleeps')).toBe(true)
})
