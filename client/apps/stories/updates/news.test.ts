/*
 * Seeds, asks and marks the news once for each of three kinds of storage, with the globals stubbed
 * before the import so that the loaded modules find them.
 */
import { expect, it, vi } from 'vitest'
import { TestStorage } from '../../../../tests/phone/nodeShell'

vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
const news = await import('./news')

const NEWEST = news.RELEASE_NOTES.at(-1)
/**
 * A card that cannot be marked as seen would return at every start, so storage that throws must
 * give no guide and no news.
 */
const CLOSED = {
  getItem() {
    throw new Error('Storage is closed')
  },
}

it.each<[string, object, boolean, typeof NEWEST | null, boolean]>([
  ['a new family', new TestStorage(), false, null, false],
  ['a family that knows the last release', new TestStorage(), true, NEWEST, true],
  ['a browser that keeps nothing', CLOSED, true, null, false],
])('tells %s what is new as often as it can remember', (_, storage, isWelcomed, guide, hasNews) => {
  vi.stubGlobal('localStorage', storage)
  news.seedWhatsNew(isWelcomed)
  expect([news.pendingGuide(), news.hasUnseenNews()]).toEqual([guide, hasNews])
  news.markGuideSeen()
  expect(news.pendingGuide()).toBeNull()
})
