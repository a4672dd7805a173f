/*
 * Runs the share sheet against a service that is played by a mocked fetch. Each test fills
 * `answers` with replies, and `open` installs the mock, draws the sheet and waits for it to
 * settle. The replies are looked up at each request, so a test can change `answers` halfway and
 * the next poll sees the change. After each test the sheet is taken down, and storage, timers and
 * mocks are put back.
 */
import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { ShareVideoJob, Story } from '../../../../shared/stories/records'
import { pass, settled } from '../../../../tests/settled'
import { setToken } from '../../../core/session/token'
import { loadCurrentCatalogue, type TextKey, translate } from '../../../core/text/catalogue'
import ShareStorySheet, { type ShareStorySheetProps } from './ShareSheet'

const VOICE = { id: 'voice', status: 'ready', mode: 'narrator', reader: 'v', parts: {} } as const
const OWL: Story = {
  id: 'owl',
  title: 'Owl',
  minutes: 4,
  age: 4,
  lang: 'en',
  segments: [{ text: 'Who?' }],
  audio: [VOICE],
}
const LINK = 'https://stories.test/?s=owl'

const job = (fields: Partial<ShareVideoJob> = {}): ShareVideoJob => ({
  jobId: 'j',
  storyId: 'owl',
  storyTitle: 'Owl',
  mode: 'teaser',
  status: 'rendering',
  progress: 50,
  ...fields,
})

const root = document.body.appendChild(document.createElement('div'))
/** What the service answers, by method and path. */
let answers: Record<string, unknown>
const asked: string[] = []

beforeAll(loadCurrentCatalogue)
beforeEach(() => setToken('family'))
afterEach(() => {
  render(null, root)
  localStorage.clear()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

async function open(props: Partial<ShareStorySheetProps> = {}) {
  asked.length = 0
  vi.spyOn(window, 'fetch').mockImplementation(async (request, init) => {
    const { pathname } = new URL(request instanceof Request ? request.url : request, location.href)
    // The key is the method and the path without its prefix: a GET of /api/stories/owl/share is
    // looked up as "GET owl/share".
    const call = `${init?.method ?? 'GET'} ${pathname.replace('/api/stories/', '')}`
    asked.push(call)
    const answer = answers[call]
    // A request without an entry gets a 404, which is how a test lets the service lose something.
    return answer === undefined ? Response.json({ message: 'Gone' }, { status: 404 }) : Response.json(answer)
  })
  render(<ShareStorySheet story={OWL} onClose={() => {}} {...props} />, root)
  await settled()
}
/**
 * The sheet keeps both tabs in the page at once, so buttons inside the hidden one are passed over.
 */
const find = (key: TextKey) =>
  [...root.querySelectorAll('button')].find(
    (one) => one.textContent === translate(key) && !one.closest('[hidden]'),
  )
async function press(key: TextKey) {
  // Waits until the button exists and is enabled, since a click on a disabled one would do
  // nothing.
  await expect.poll(() => find(key)?.disabled).toBe(false)
  find(key)?.click()
  await settled()
}
const shows = (text: string) => expect.poll(() => root.textContent).toContain(text)

test('a link that the browser won’t copy is never called copied, and stands there to be taken by hand', async () => {
  answers = { 'GET owl/share': {}, 'POST owl/share': { url: LINK } }
  // Refuses the first way of copying; writeText is mocked to succeed, so that the second press has
  // a way that works.
  const clipboard = vi
    .spyOn(navigator.clipboard, 'write')
    .mockRejectedValue(new DOMException('', 'NotAllowedError'))
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  await open()
  await press('st.share.copy')
  await shows(translate('err.shareFailed'))
  expect(clipboard).toHaveBeenCalledOnce()
  expect(root.textContent).not.toContain(translate('st.share.copied'))
  const field = root.querySelector('input')
  expect(field?.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)).toBe(LINK)

  // The second press copies by writeText, and the field goes away. The single POST counted below
  // shows that the link from the first press was used again.
  await press('st.share.copy')
  await shows(translate('st.share.copied'))
  expect(writeText).toHaveBeenCalledExactlyOnceWith(LINK)
  expect(root.querySelector('input')).toBeNull()
  expect(asked.filter((call) => call === 'POST owl/share')).toHaveLength(1)
})

test('a video is followed without going back, and one that the service has lost is forgotten', async () => {
  // With these timers faked, the polls run just when `pass` moves the time on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  answers = { 'GET share-video/active': { job: job() }, 'GET owl/share-video/j': job({ progress: 30 }) }
  await open({ initialTab: 'video' })
  await shows(translate('st.share.makingVideo', { n: 50 }))
  await pass(1_200)
  await expect.poll(() => asked).toContain('GET owl/share-video/j')
  await settled()
  // The poll answered 30 after an earlier 50, and the shown progress must not go back.
  expect(root.textContent).toContain(translate('st.share.makingVideo', { n: 50 }))
  expect(localStorage.getItem('stories.shareVideo.owl.teaser')).toBe('j')

  // From here each request gets a 404, so the next poll finds the job gone: its stored id must be
  // removed and the button must work again.
  answers = {}
  await pass(1_200)
  await expect.poll(() => find('st.share.makeVideo')?.disabled).toBe(false)
  expect(localStorage.getItem('stories.shareVideo.owl.teaser')).toBeNull()
})

test('another story’s video comes first, until it is done or has failed', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  // The request to make Owl's video is answered with a job for Fox, so the sheet has to name that
  // story and offer the way to it.
  const other = job({ jobId: 'k', storyId: 'fox', storyTitle: 'Fox' })
  const onJumpToStory = vi.fn()
  answers = { 'GET share-video/active': {}, 'POST owl/share-video': other }
  await open({ initialTab: 'video', onJumpToStory })
  await press('st.share.makeVideo')
  await shows('Fox')
  await press('st.share.otherGo')
  expect(onJumpToStory).toHaveBeenCalledExactlyOnceWith('fox', 'teaser')

  // A job that ended in an error no longer stands in the way, and the next poll has to free the
  // button.
  answers = { 'GET share-video/active': { job: { ...other, status: 'error' } } }
  await pass(2_500)
  await expect.poll(() => find('st.share.makeVideo')?.disabled).toBe(false)
})
