/*
 * Tests when a finished video is offered, by deciding the moment at which each answer arrives. The
 * mocked fetchActiveVideoJob returns a promise that stays open and puts its resolver into
 * `answers`; `answer` then settles the oldest one. A test can thus place a dismissal, a sign-out
 * or a new signal between a question and its answer. `show` draws into the same root, so calling
 * it again changes the props and keeps the component's state.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { ShareVideoJob } from '../../../../shared/stories/records'
import { settled } from '../../../../tests/settled'
import { loadCurrentCatalogue, translate } from '../../../core/text/catalogue'
import { useNoOffers } from '../../../kit/offers'
import ShareVideoReady, { type ShareVideoReadyProps } from './ShareVideoReady'
import { ackVideoJob, downloadAndShareVideo, fetchActiveVideoJob } from './videos'

// Vitest lifts this above the imports, so the component gets the three mocks too; the rest of the
// module stays real.
vi.mock('./videos', async (importActual) => ({
  ...(await importActual<object>()),
  fetchActiveVideoJob: vi.fn(),
  ackVideoJob: vi.fn(async () => {}),
  downloadAndShareVideo: vi.fn(async () => {}),
}))

const job = (fields: Partial<ShareVideoJob> = {}): ShareVideoJob => ({
  jobId: 'j',
  storyId: 's',
  storyTitle: 'Owl',
  mode: 'full',
  status: 'ready',
  progress: 1,
  url: '/api/video',
  ...fields,
})

let root: HTMLElement
let answers: ((job?: ShareVideoJob) => void)[]

beforeAll(loadCurrentCatalogue)
beforeEach(() => {
  root = document.body.appendChild(document.createElement('div'))
  answers = []
  vi.mocked(fetchActiveVideoJob).mockImplementation(() => new Promise((answer) => answers.push(answer)))
})
afterEach(() => {
  render(null, root)
  root.remove()
  // Clears the recorded calls but keeps the implementations, which the next test still needs for
  // ackVideoJob and downloadAndShareVideo.
  vi.clearAllMocks()
  vi.useRealTimers()
})

const show = (props: Partial<ShareVideoReadyProps> = {}) =>
  render(<ShareVideoReady userId="mira" covered={false} refreshSignal={0} {...props} />, root)
const isOffered = () => root.querySelector('[role=dialog]') !== null
const press = (text: string) =>
  [...root.querySelectorAll('button')].find((button) => button.textContent === text)?.click()
/** The service answers its next question. */
async function answer(found?: ShareVideoJob) {
  await expect.poll(() => answers.length).toBeGreaterThan(0)
  answers.shift()?.(found)
  await settled()
}
const later = () => press(translate('st.share.later'))

test('an answer that was asked for before “later” or a sign-out offers nothing any more', async () => {
  show()
  await answer(job())
  expect(isOffered()).toBe(true)
  // The raised signal asks a second time while the first offer stands. "Later" is pressed before
  // that answer comes, so the answer belongs to a turn that is over and must not bring the offer
  // back.
  show({ refreshSignal: 1 })
  await settled()
  later()
  await answer(job())
  expect(isOffered()).toBe(false)
  expect(ackVideoJob).toHaveBeenCalledExactlyOnceWith('s', 'j')

  show({ refreshSignal: 2 })
  await settled()
  show({ userId: undefined, refreshSignal: 2 })
  await settled()
  await answer(job())
  expect(isOffered()).toBe(false)
})

test('a video that is being made is asked for until it is ready, and a failed sending can be repeated', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  vi.mocked(downloadAndShareVideo).mockRejectedValueOnce(new Error('cut off'))
  show()
  await answer(job({ status: 'rendering' }))
  // Exactly one polling period of the component, so one more question is asked.
  vi.advanceTimersByTime(6_000)
  await answer(job())
  expect(isOffered()).toBe(true)

  press(translate('st.share.sendVideo'))
  await expect.poll(() => root.querySelector('[role=alert]')).not.toBeNull()
  // The acknowledgement comes after a successful sending, so a failure leaves the offer standing
  // for the second press.
  expect(ackVideoJob).not.toHaveBeenCalled()
  press(translate('st.share.sendVideo'))
  await expect.poll(isOffered).toBe(false)
  expect(ackVideoJob).toHaveBeenCalledOnce()
})

test('an offer that was answered on another phone is taken back; a bad line takes none back', async () => {
  show()
  await answer(job())
  show({ refreshSignal: 1 })
  // An empty answer may just mean a bad connection, so the offer stays; the job marked as notified
  // further down is what removes it.
  await answer(undefined)
  expect(isOffered()).toBe(true)
  show({ refreshSignal: 2 })
  await answer(job({ notified: true }))
  expect(isOffered()).toBe(false)
})

test('a finished video waits until the child has given the phone back', async () => {
  // Holding offers back stops the drawing but not the first question. The answer is kept
  // meanwhile, so the card appears on release without asking again.
  const Locked = ({ isOn }: { isOn: boolean }) => {
    useNoOffers(isOn)
    return <ShareVideoReady userId="mira" covered={false} refreshSignal={0} />
  }
  render(<Locked isOn />, root)
  await answer(job())
  expect(isOffered()).toBe(false)
  render(<Locked isOn={false} />, root)
  await expect.poll(isOffered).toBe(true)
})

// Each row breaks one of the three conditions for an offer: not yet notified, a url, and the
// status "ready".
test.each<[what: string, job: ShareVideoJob]>([
  ['was offered already', job({ notified: true })],
  ['has no file', job({ url: undefined })],
  ['went wrong', job({ status: 'error' })],
])('a video that %s is not offered', async (_, found) => {
  show()
  await answer(found)
  expect(isOffered()).toBe(false)
})
