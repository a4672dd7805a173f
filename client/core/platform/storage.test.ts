import { expect, test, vi } from 'vitest'
import { TestStorage } from '../../../tests/phone/nodeShell'
import { pageStore } from './storage'

test('what had no room is kept as soon as there is some, but not over what another page has written since', () => {
  vi.stubGlobal('localStorage', new TestStorage())
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('No room', 'QuotaExceededError')
  })
  for (const key of ['late', 'others']) expect(pageStore.setItem(key, 'mine')).toBe(false)
  full.mockRestore()
  localStorage.setItem('others', 'theirs')
  pageStore.setItem('something', 'small')
  expect([localStorage.getItem('late'), localStorage.getItem('others')]).toEqual(['mine', 'theirs'])
  expect(pageStore.getItem('others')).toBe('mine')
})
