/*
 * Runs the language switch against the real browser history with a mocked reload, so that the
 * order of leaving overlays and reloading can be seen.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { settled } from '../../../tests/settled'
import { switchLanguage } from './switchLanguage'

const address = location.href

afterEach(() => {
  localStorage.clear()
  history.replaceState(null, '', address)
})

test('a new language closes what is open, then opens the page on its settings', async () => {
  // The top entry's depth of 2 sends the switch two entries back.
  history.pushState({ overlay: 'settings', depth: 1 }, '')
  history.pushState({ overlay: 'settings', nested: 'languages', depth: 2 }, '')
  const reload = vi.fn()
  switchLanguage('de', history, reload)
  expect(reload).not.toHaveBeenCalled()
  await settled()
  expect(reload).toHaveBeenCalledOnce()
  expect([localStorage.getItem('nuvika.lang'), history.state]).toEqual(['de', null])
  expect(new URL(location.href).searchParams.get('settings')).toBe('1')
})
