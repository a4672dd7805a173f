import { beforeEach, expect, it } from 'vitest'
import { HOUR_MS } from '../../../core/platform/spans'
import { isCalmView, reloadViewMode, setViewMode } from '../media/viewMode'
import { isSlowPromptRecent, readDimDelay, reloadAutoNext, setAutoNext } from './preferences'

beforeEach(() => localStorage.clear())

it('falls back to what is usual when the storage holds something else', () => {
  localStorage.setItem('stories.dim', '45')
  localStorage.setItem('stories.viewMode', 'none')
  localStorage.setItem('stories.slowPrompt', 'yesterday')
  reloadViewMode()
  expect(readDimDelay()).toBe(0)
  expect(document.documentElement.dataset.view).toBe('full')
  expect(isSlowPromptRecent()).toBe(false)
})

it('asks about a slow network once a day', () => {
  localStorage.setItem('stories.slowPrompt', String(100 * HOUR_MS))
  expect(isSlowPromptRecent(123 * HOUR_MS)).toBe(true)
  expect(isSlowPromptRecent(125 * HOUR_MS)).toBe(false)
})

it('tells the whole page how much may move', () => {
  setViewMode('still')
  expect(document.documentElement.dataset.view).toBe('still')
  expect(isCalmView()).toBe(true)
  setAutoNext('kid', false)
  expect(localStorage.getItem('stories.autoNext.kid')).toBe('0')
  localStorage.clear()
  reloadViewMode()
  reloadAutoNext()
  expect(document.documentElement.dataset.view).toBe('full')
})
