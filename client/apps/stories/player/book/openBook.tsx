/** A book in a test, with a narration that the test plays by hand. */

import '../../look/tokens.css'
import '../../look/base.css'
import { render } from 'preact'
import { useState } from 'preact/hooks'
import { expect, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Story } from '../../../../../shared/stories/records'
import { pass } from '../../../../../tests/settled'
import { loadCurrentCatalogue, type TextKey, translate } from '../../../../core/text/catalogue'
import { BookView } from './BookView'
import type { BookProps } from './props'

const SENTENCE = 'The pond was still, and one by one the lamps in the reeds went out. '

/** Twelve paragraphs, four to a scene, of which the fifth is too long for one page. */
export const STORY: Story = {
  id: 'reeds',
  title: 'The lamps in the reeds',
  minutes: 4,
  age: 4,
  lang: 'en',
  cast: [{ id: 'heron', kind: 'hero', name: 'Heron (grey)' }],
  segments: Array.from({ length: 12 }, (_, index) => ({
    text: SENTENCE.repeat(index === 4 ? 12 : 2).trim(),
  })),
  scenes: [{ at: 0 }, { at: 4 }, { at: 8 }],
}

/** What a page needs until it can be read. */
const MOMENT_MS = 50

export type OpenedBook = Awaited<ReturnType<typeof openBook>>

export async function openBook(given: Partial<BookProps> = {}, size: [number, number] = [390, 844]) {
  await loadCurrentCatalogue()
  await page.viewport(...size)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'] })
  const root = document.body.appendChild(document.createElement('div'))
  let change = (_: Partial<BookProps>) => {}
  const calls = { onToggle: vi.fn(), onFrom: vi.fn(), onKid: vi.fn(), onClose: vi.fn() }
  const narration = { marks: true, ready: true, status: 'ready', line: 0, part: 0, lineMs: 4_000 } as const

  function Host() {
    const [inputs, setInputs] = useState(given)
    change = (next) => setInputs((now) => ({ ...now, ...next }))
    return <BookView s={STORY} voices={[]} {...narration} {...calls} {...inputs} />
  }
  render(<Host />, root)
  await pass(MOMENT_MS)

  const find = (label: string) => {
    const inReach = [...document.querySelectorAll('button')].filter((one) => !one.closest('[inert]'))
    const nameOf = (one: HTMLElement) => one.ariaLabel ?? one.textContent ?? ''
    return inReach.find((one) => nameOf(one) === label) ?? inReach.find((one) => nameOf(one).includes(label))
  }
  return {
    ...calls,
    async change(next: Partial<BookProps>) {
      change(next)
      await pass(MOMENT_MS)
    },
    has: (key: TextKey) => find(translate(key)) !== undefined,
    /** Presses a button once it is there. */
    async press(key: TextKey) {
      await expect.poll(() => find(translate(key)), { message: translate(key) }).toBeDefined()
      find(translate(key))?.click()
      await pass(MOMENT_MS)
    },
    button: (key: TextKey) => find(translate(key)) ?? expect.fail(`no button "${translate(key)}"`),
    /** The page in view and their number, as the slider tells them. */
    folio: () =>
      document.querySelector<HTMLInputElement>('input[type=range]')?.getAttribute('aria-valuetext'),
    /** The paragraphs in view. */
    shown: () =>
      [...document.querySelectorAll<HTMLElement>('[data-segment]:not([inert])')].map((one) =>
        Number(one.dataset.segment),
      ),
    text: () => root.textContent ?? '',
    close() {
      render(null, root)
      root.remove()
      vi.useRealTimers()
    },
  }
}
