import { render } from 'preact'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { settled } from '../../../../tests/settled'
import { setToken } from '../../../core/session/token'
import { loadCurrentCatalogue, type TextKey, translate } from '../../../core/text/catalogue'
import ShareStorySheet from './ShareSheet'
import ShareVideoReady from './ShareVideoReady'

const JOB = { jobId: 'j', storyId: 's', storyTitle: 'Owl', mode: 'teaser', status: 'ready', progress: 100 }
const OWL = { id: 's', title: 'Owl', minutes: 4, age: 4, lang: 'en', segments: [] }
const root = document.body.appendChild(document.createElement('div'))
const share = vi.fn(async () => {})
let asked: string[]
/** The service answers what takes it long: a film, or a new link. */
let arrivals: ((answer: Response) => void)[]

beforeAll(async () => {
  await loadCurrentCatalogue()
  Object.assign(navigator, { canShare: () => true, share })
})
beforeEach(() => {
  asked = []
  setToken(`${btoa('ann:1')}.signature`)
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const call = `${init?.method ?? 'GET'} ${url.split('/').at(-1)}`
    asked.push(call)
    if (call === 'GET active') return Response.json({ job: { ...JOB, url: '/api/film' } })
    if (['GET film', 'POST share'].includes(call))
      return new Promise<Response>((resolve) => arrivals.push(resolve))
    return Response.json({})
  })
})
afterEach(() => {
  render(null, root)
  setToken(null)
  share.mockClear()
  vi.unstubAllGlobals()
})

const offer = (covered = false) =>
  render(<ShareVideoReady userId="ann" covered={covered} refreshSignal={0} />, root)
const sheet = (initialTab: 'link' | 'video') =>
  render(<ShareStorySheet story={OWL} initialTab={initialTab} onClose={() => {}} />, root)
const close = () => render(null, root)
const film = () => new Response('film')
const link = () => Response.json({ url: 'https://stories.test/?s=owl' })

type Way = { what: string; open: () => void; leave: () => void; send: TextKey; answer: () => Response }
const WAYS: Way[] = [
  {
    what: 'an offered video',
    open: offer,
    leave: () => offer(true),
    send: 'st.share.sendVideo',
    answer: film,
  },
  {
    ...{ what: 'a video of a sheet', open: () => sheet('video'), leave: close },
    ...{ send: 'st.share.sendVideo', answer: film },
  },
  { what: 'a link', open: () => sheet('link'), leave: close, send: 'st.share.sendLink', answer: link },
]

test.each(WAYS)('$what that comes late raises nothing over what is open by then', async (way) => {
  const find = () =>
    [...root.querySelectorAll('button')].find(
      (one) => one.textContent === translate(way.send) && !one.closest('[hidden]') && !one.disabled,
    )
  for (const leaves of [true, false]) {
    arrivals = []
    way.open()
    await expect.poll(find).toBeDefined()
    find()?.click()
    await expect.poll(() => arrivals).toHaveLength(1)
    if (leaves) way.leave()
    await settled()
    arrivals[0]?.(way.answer())
    await settled()
    if (leaves) expect([share.mock.calls, asked.includes('POST ack')]).toEqual([[], false])
    else await expect.poll(() => share.mock.calls.length).toBe(1)
  }
})
