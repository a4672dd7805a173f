import { render } from 'preact'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { Description } from './fields'
import { useHero } from './useHero'
import '../look/base.css'
import '../look/tokens.css'

test('what is written about a hero is seen from its first line to its last', async () => {
  const root = document.body.appendChild(document.createElement('div'))
  const Card = () => (
    <Description hero={useHero({ edit: { kind: 'hero', role: 'girl', name: '' }, onSaved: () => {} })} />
  )
  render(<Card />, root)
  const field = root.querySelector('textarea')
  if (!field) throw new Error('There is no field.')
  const { clientHeight: before } = field
  await userEvent.fill(field, 'A tail on top. '.repeat(12))
  await expect.poll(() => field.clientHeight).toBeGreaterThan(before)
  expect(field.scrollHeight).toBe(field.clientHeight)
  render(null, root)
  root.remove()
})
