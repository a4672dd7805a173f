/*
 * Checks that `lazyScreen` and `lazyPart` redraw by themselves when their component arrives after
 * a first, empty drawing.
 */
import { type ComponentType, render } from 'preact'
import { afterEach, expect, it } from 'vitest'
import { settled } from '../../tests/settled'
import { lazyPart } from './lazyPart'
import { lazyScreen } from './lazyScreen'

const root = document.body.appendChild(document.createElement('div'))
afterEach(() => render(null, root))

const Story = () => <p>Once upon a time</p>
const screen = lazyScreen(async () => ({ default: Story }))
const part = lazyPart(async () => Story)

// Each wrapper serves one case only: once loaded it stays loaded, and a second case would no
// longer start empty.
it.each<[string, ComponentType, () => Promise<unknown>]>([
  ['screen', screen, screen.warm],
  ['part', part, part.load],
])('shows a %s that arrives right after its place was drawn', async (_, Late, load) => {
  render(<Late />, root)
  await load()
  await settled()
  expect(root.textContent).toBe('Once upon a time')
})
