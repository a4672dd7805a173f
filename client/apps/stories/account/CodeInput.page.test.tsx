/*
 * Checks the code field with real typing, a made-up paste and made-up composition events. A small
 * form keeps the value as a parent would and collects each completed code. So a test can compare
 * three things that may differ for a moment: the text in the real field, the characters in the
 * drawn places, and the codes reported.
 */
import { render } from 'preact'
import { useState } from 'preact/hooks'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { CodeInput } from './CodeInput'

let root: HTMLElement
let completed: string[]

function Form() {
  const [code, setCode] = useState('')
  return <CodeInput value={code} onChange={setCode} onComplete={(all) => completed.push(all)} label="Code" />
}

beforeEach(() => {
  completed = []
  root = document.body.appendChild(document.createElement('div'))
  render(<Form />, root)
})
afterEach(() => {
  render(null, root)
  root.remove()
})

const field = () => root.querySelector('input') ?? expect.fail('no field')
/**
 * Empty places add nothing, so a half-typed code reads as "472".
 */
const places = () => [...root.querySelectorAll('i')].map((place) => place.textContent).join('')

/** A keyboard that puts characters together writes them more than once, and takes none back while it does. */
function compose(text: string) {
  field().value = text
  field().dispatchEvent(new InputEvent('input', { bubbles: true, isComposing: true }))
}

test('a typed code completes once, and what is one too many doesn’t count', async () => {
  // The dash is dropped and the k becomes a capital, which leaves six characters. A seventh is cut
  // off again, and as the code stays the same it isn't reported twice.
  await userEvent.type(field(), '47-29к1')
  expect([places(), completed]).toEqual(['4729K1', ['4729K1']])
  await userEvent.type(field(), '5')
  expect([field().value, completed.length]).toEqual(['4729K1', 1])
  await userEvent.type(field(), '{Backspace}8')
  expect(completed).toEqual(['4729K1', '4729K8'])
})

test('a pasted link completes at once, in place of what was there', async () => {
  await userEvent.type(field(), '47')
  const clipboardData = new DataTransfer()
  clipboardData.setData('text', 'https://example.com/transfer/ab2c3d')
  field().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  expect(completed).toEqual(['AB2C3D'])
  await expect.poll(places).toBe('AB2C3D')
})

test('digits that a keyboard still puts together stay in its hands, and complete the code all the same', async () => {
  for (const text of ['４', '４７', '４７２']) compose(text)
  await expect.poll(places).toBe('472')
  expect(field().value).toBe('４７２')
  compose('４７２９１５')
  // The six digits completed the code while still being composed; the end of the composition
  // brings the same code and only puts plain digits into the field.
  field().dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }))
  await expect.poll(places).toBe('472915')
  expect([field().value, completed]).toEqual(['472915', ['472915']])
})
