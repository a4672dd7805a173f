/*
 * Draws the tile and the end card of a world into a real page and checks what a press changes. One
 * test holds the service's answer open to see the toggle before and after a failure. The other
 * goes through local storage, so each test begins with it cleared, and a second draw shows what
 * the press left behind.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { LibraryStory, WorldRef } from '../../../../shared/stories/records'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import { listenerOf } from './listener'
import { StoryTile } from './StoryTile'
import { WorldEndCard } from './WorldEndCard'

const world: WorldRef = {
  id: 'fern',
  title: 'Fern',
  faces: ['a', 'b', 'c', 'd'],
  fresh: '2026-03-09T10:00:00Z',
  versions: [],
}

let root: HTMLElement
beforeAll(loadCurrentCatalogue)
beforeEach(() => {
  localStorage.clear()
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  render(null, root)
  root.remove()
})

test('waiting for the next story shows at once, and is taken back when the service did not hear of it', async () => {
  // The promise below runs its function at once, so this holds the real reject before the card is
  // drawn.
  let fail = (_: Error) => {}
  const answer = new Promise<void>((_, reject) => {
    fail = reject
  })
  const onWait = vi.fn(() => answer)
  render(<WorldEndCard w={world} onOpen={() => {}} onWait={onWait} />, root)
  const toggle = () => root.querySelector<HTMLElement>('[aria-pressed]')
  toggle()?.click()
  // The answer is still open here, so the pressed state can't come from the service.
  await expect.poll(() => toggle()?.ariaPressed).toBe('true')
  expect(onWait).toHaveBeenCalledWith(true)
  fail(new Error('Offline'))
  await expect.poll(() => toggle()?.ariaPressed).toBe('false')
})

test('a tile opens the part that wasn’t heard yet, and its world is new no more', () => {
  // The stored id is an old one: the alias turns 'first' into 'one', so one part of two counts as
  // heard and the press plays 'two'.
  localStorage.setItem('stories.heard', '["first"]')
  const parts = ['one', 'two'].map((id) => ({ id, title: id, minutes: 3 }))
  const story: LibraryStory = { id: 'one', title: 'One', minutes: 3, age: 4, series: { parts }, world }
  const onPlay = vi.fn()
  // Builds the listener anew each time, so the second draw doesn't reuse the one that took the
  // press.
  const draw = () => {
    const listener = listenerOf({ aliases: { first: 'one' } }, onPlay)
    render(<StoryTile story={story} listener={listener} line="" size={36} hasProgress />, root)
  }
  draw()
  expect(root.textContent).toContain(translate('st.realm.fresh'))
  expect(root.textContent).toContain(translate('st.lib.heard', { k: 1, n: 2 }))
  root.querySelector('button')?.click()
  expect(onPlay).toHaveBeenCalledWith('two')
  draw()
  expect(root.textContent).not.toContain(translate('st.realm.fresh'))
})
