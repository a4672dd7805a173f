import { render } from 'preact'
import { afterEach, expect, test, vi } from 'vitest'
import type { CastMember } from '../../../../shared/stories/records'
import { settled } from '../../../../tests/settled'
import { setToken } from '../../../core/session/token'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import { fakeEngine } from './engine/fakeEngine'
import { useRecording } from './recording'
import { openSession } from './session'

const root = document.body.appendChild(document.createElement('div'))
afterEach(() => {
  render(null, root)
  vi.restoreAllMocks()
})

const find = (name: string) =>
  [...document.querySelectorAll('button')].find((one) => (one.ariaLabel ?? one.textContent)?.endsWith(name))
async function press(name: string) {
  await expect.poll(() => find(name)).toBeDefined()
  find(name)?.click()
  await settled()
}

test('a voice that arrives after its recorder was left takes no other role', async () => {
  await loadCurrentCatalogue()
  setToken('family')
  const granny: CastMember = { id: 'granny', kind: 'hero', role: 'grandma', name: 'Granny' }
  let arrive: ((answer: Response) => void) | undefined
  vi.spyOn(window, 'fetch').mockImplementation((request) => {
    const { pathname } = new URL(request instanceof Request ? request.url : request, location.href)
    if (!pathname.endsWith('/sample')) return Promise.resolve(new Response(null, { status: 204 }))
    return new Promise((resolve) => {
      arrive = resolve
    })
  })
  const chooseCasting = vi.fn()
  const opening = { id: 'owl', source: 'home', isOfDay: false, isNextPlanned: () => false }
  const session = { ...openSession({ ...opening, open: fakeEngine().open }), chooseCasting }
  const onKept = vi.fn()
  let start = (_slot: string) => {}
  function Book() {
    const recording = useRecording(session, [granny], onKept)
    start = recording.start
    return <>{recording.screen}</>
  }
  render(<Book />, root)

  start('narrator')
  await press('Granny')
  await press(translate('a11y.next'))
  document.querySelector<HTMLInputElement>('input[type=checkbox]')?.click()
  const picker = document.querySelector<HTMLInputElement>('input[type=file]') ?? expect.fail()
  const chosen = new DataTransfer()
  chosen.items.add(new File(['Good night'], 'granny.ogg'))
  picker.files = chosen.files
  picker.dispatchEvent(new Event('change'))
  await press(translate('act.save'))
  await press(translate('a11y.back'))

  start('fox')
  await expect.poll(() => find(translate('a11y.next'))).toBeDefined()
  // It is kept on the device before it is sent.
  await expect.poll(() => arrive).toBeDefined()
  arrive?.(Response.json({ ...granny, sample: true }))
  await expect.poll(() => onKept).toHaveBeenCalledOnce()
  await settled()
  expect(chooseCasting).not.toHaveBeenCalled()
  expect(find(translate('a11y.next'))).toBeDefined()
  session.close()
})
