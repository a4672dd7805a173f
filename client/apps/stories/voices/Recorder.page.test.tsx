/*
 * Runs the recorder in a real page with a silent audio stream in place of the microphone. Each
 * test opens it, agrees, starts, and then moves the clock by hand instead of waiting. They check
 * the shortest length of a take, what counts once the page is hidden, and that the microphone is
 * released.
 */
import { render } from 'preact'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import { Recorder } from './Recorder'
import type { Take } from './take'

/** A microphone that needs no permission: the sound of a silent room. */
const microphone = () => new AudioContext().createMediaStreamDestination().stream
/**
 * One live track is enough for the microphone to count as on.
 */
const isOn = (stream: MediaStream) => stream.getTracks().some(({ readyState }) => readyState === 'live')

let root: HTMLElement
const onSave = vi.fn(async (_take: Take, _text: string | null) => {})
/**
 * Icon buttons are found by their label, others by their text. A missing button throws, which
 * expect.poll takes as "not yet" and tries again.
 */
const button = (key: Parameters<typeof translate>[0]) => {
  const name = translate(key)
  return (
    [...root.querySelectorAll('button')].find((one) => (one.ariaLabel ?? one.textContent) === name) ??
    expect.fail(`no button ${name}`)
  )
}
const press = (key: Parameters<typeof translate>[0]) => button(key).click()
const alert = () => root.querySelector('[role=alert]')?.textContent

/**
 * Returns once start is pressed, not once recording runs, so the tests poll for the stop button.
 * The click on the input gives the consent without which start stays disabled.
 */
async function open(stream: MediaStream | Promise<MediaStream>) {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => stream)
  render(<Recorder name="Nina" onSave={onSave} />, root)
  root.querySelector('input')?.click()
  await expect.poll(() => button('st.rec.start').disabled).toBe(false)
  press('st.rec.start')
}

beforeEach(async () => {
  await loadCurrentCatalogue()
  // Only Date is faked: it stands still until a test sets it, while the timers behind expect.poll
  // keep running.
  vi.useFakeTimers({ toFake: ['Date'] })
  root = document.body.appendChild(document.createElement('div'))
})
afterEach(() => {
  render(null, root)
  root.remove()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it.each([
  ['7.9 s are too short', 7_900, false],
  ['8 s are a take', 8_000, true],
])('%s', async (_, ms, isTaken) => {
  const stream = microphone()
  await open(stream)
  await expect.poll(() => button('st.rec.stop')).toBeTruthy()
  vi.setSystemTime(Date.now() + ms)
  press('st.rec.stop')
  // The microphone must go off for a take that is too short as well.
  await expect.poll(() => isOn(stream)).toBe(false)
  if (!isTaken) return expect.poll(alert).toBe(translate('st.rec.short'))
  await expect.poll(() => root.textContent).toContain('0:08')
  press('act.save')
  await expect
    .poll(() => onSave.mock.lastCall)
    .toEqual([expect.objectContaining({ audio: expect.any(Blob) }), translate('st.rec.text')])
})

it('counts only what was said when the page goes away', async () => {
  await open(microphone())
  await expect.poll(() => button('st.rec.stop')).toBeTruthy()
  vi.setSystemTime(Date.now() + 5_000)
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  // Were the hidden time counted, this would be a take of 605 s; only the first 5 s count, which
  // is too short.
  vi.setSystemTime(Date.now() + 600_000)
  await expect.poll(alert).toBe(translate('st.rec.short'))
})

it('leaves no microphone on when somebody leaves while the system asks', async () => {
  const stream = microphone()
  let allow = (_: MediaStream) => {}
  await open(
    new Promise((resolve) => {
      allow = resolve
    }),
  )
  render(null, root)
  // Permission comes after the recorder is gone, so the stream has to be stopped on arrival.
  allow(stream)
  await expect.poll(() => isOn(stream)).toBe(false)
})
