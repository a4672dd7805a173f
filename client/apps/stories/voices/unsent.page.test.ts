/*
 * Checks the life of an unsent recording against a stubbed `fetch`: it is kept after a failed
 * connection, tied to its owner, sent once when that owner is back, and held back after a final
 * refusal. The stub collects the bodies of sample uploads in `asked`, which is how the tests count
 * tries.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { setToken } from '../../../core/session/token'
import { findFailed, forgetAllTakes, saveTake, sendTakes, unsentTakes } from './unsent'

const tokenOf = (user: string) => `${btoa(`${user}:1`)}.signature`
const take = { audio: new Blob(['Once upon a time'], { type: 'audio/mp4' }), ms: 9_000, fileName: undefined }
let asked: string[] = []
const answerWith = (answer: () => Response) =>
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    // Noted before the answer is made, so a try that fails counts as well.
    if (url.includes('/sample')) asked.push(String(init?.body))
    return answer()
  })

afterEach(async () => {
  await forgetAllTakes()
  asked = []
  setToken(null)
  vi.unstubAllGlobals()
})

it('a recording that can’t be sent waits for its family, and arrives by itself', async () => {
  setToken(tokenOf('ann'))
  answerWith(() => {
    throw new TypeError('Failed to fetch')
  })
  await expect(saveTake('granny', take, 'Once')).rejects.toThrow()
  expect(await findFailed('granny')).toEqual({ take, error: 'err.sendFailed' })

  // Drops the body of the failed first try, so that what follows counts from zero.
  asked = []
  answerWith(() => Response.json({ id: 'granny', sample: true }))
  setToken(tokenOf('ben'))
  await sendTakes()
  expect([asked, await findFailed('granny')]).toEqual([[], undefined])

  setToken(tokenOf('ann'))
  // The second call finds nothing left to send, hence a single body below.
  await sendTakes()
  await sendTakes()
  expect(asked.map((body) => JSON.parse(body))).toMatchObject([
    { data: btoa('Once upon a time'), text: 'Once' },
  ])
  expect(await unsentTakes()).toEqual([])
})

it('a recording that the service can’t make out stays with the reason, and isn’t sent again', async () => {
  setToken(tokenOf('ann'))
  answerWith(() => Response.json({ message: 'Too quiet' }, { status: 422 }))
  await expect(saveTake('granny', take)).rejects.toThrow('Too quiet')
  // The 422 has marked the take with a refusal, so this call skips it and the count stays at 1.
  await sendTakes()
  expect([asked.length, await findFailed('granny')]).toMatchObject([1, { error: 'Too quiet' }])
})
