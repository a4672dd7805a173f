import { afterEach, expect, test, vi } from 'vitest'
import { setToken } from '../session/token'
import { forgetPhotoUrls, photoUrl } from './photos'

afterEach(() => {
  forgetPhotoUrls()
  vi.unstubAllGlobals()
})

/** Answers with these types in turn; a number is a refusal. */
function serve(...answers: (string | number)[]) {
  const real = fetch
  const asked = vi.fn(async (url: string, _init: RequestInit) => {
    if (url.startsWith('blob:')) return real(url)
    const answer = answers.shift()
    if (typeof answer === 'number') return new Response('', { status: answer })
    return new Response('<script>', { headers: { 'Content-Type': answer ?? 'image/png' } })
  })
  vi.stubGlobal('fetch', asked)
  return asked
}

const typeAt = async (url: string) => (await (await fetch(url)).blob()).type

test('what could run as a part of the page is nothing but bytes', async () => {
  serve('image/jpeg', 'video/mp4', 'text/html', 'image/svg+xml')
  const types = []
  for (const id of ['a', 'b', 'c', 'd']) types.push(await typeAt(await photoUrl(id)))
  expect(types).toEqual(['image/jpeg', 'video/mp4', 'application/octet-stream', 'application/octet-stream'])
})

test('a photo is fetched once, unless that failed, and forgotten when somebody else signs in', async () => {
  setToken('family.1')
  const asked = serve(404)
  await expect(photoUrl('a')).rejects.toMatchObject({ status: 404 })
  const url = await photoUrl('a')
  expect(await photoUrl('a', '/elsewhere')).toBe(url)
  expect(asked).toHaveBeenCalledTimes(2)
  setToken('family.2')
  await expect.poll(() => typeAt(url).catch(() => 'gone')).toBe('gone')
  await photoUrl('a')
  expect(asked.mock.lastCall?.[1].headers).toEqual({ Authorization: 'Bearer family.2' })
})
