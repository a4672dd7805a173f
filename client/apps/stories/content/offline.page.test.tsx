import { render } from 'preact'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AudioTrack, Story } from '../../../../shared/stories/records'
import { settled } from '../../../../tests/settled'
import { safeKeys } from '../../../core/platform/storage'
import { keepFile } from '../../../core/storage/keepFile'
import { changeArt, clearArt, fullyCachedStoryIds, readArt, touchStorySeen } from '../media/artCache'
import { storyAssetKeys } from './assetKeys'
import { type AssetUrls, useStoryAssets } from './assets'
import { clearStoryCache } from './copies'
import { autoSaveOwnStory, fetchStoryOrSaved, removeAllSaved, removeSaved, saveStoryOffline } from './offline'
import { savedEntry } from './saved'

/** The narrations that the native player keeps. */
const voices = new Set<string>()
vi.mock('../media/narrationFiles', () => ({
  audioKey: (id: string, version?: string) => (version ? `${id}-${version}` : id),
  saveAudioOffline: async (id: string, version?: string) => voices.add(version ? `${id}-${version}` : id),
  dropSavedAudio: async (key: string) => voices.delete(key),
}))
vi.mock('../../../core/platform/app', async (importOriginal) => ({
  ...(await importOriginal<typeof import('../../../core/platform/app')>()),
  isNative: () => true,
}))

/** Files that can't be had. */
const broken = new Set<string>()

beforeEach(async () => {
  localStorage.clear()
  localStorage.setItem('stories.videoQuality', 'sd')
  voices.clear()
  broken.clear()
  await new Promise((resolve) => {
    indexedDB.deleteDatabase('stories-art').onsuccess = resolve
  })
  vi.stubGlobal('fetch', async (url: string) => {
    const path = new URL(url, location.href).pathname
    if ([...broken].some((part) => path.includes(part))) return new Response(null, { status: 404 })
    return new Response(path)
  })
})
afterEach(() => vi.unstubAllGlobals())

const track = (v: string): AudioTrack => ({
  id: 'voice',
  v,
  status: 'ready',
  mode: 'narrator',
  reader: 'narrator-f',
  parts: {},
})
const story = (id: string, scenes: Story['scenes'], more: Partial<Story> = {}): Story => ({
  id,
  title: id,
  minutes: 3,
  age: 4,
  lang: 'en',
  segments: [{ text: 'Once.' }],
  scenes,
  ...more,
})

test('what a story needs depends on how it is shown', () => {
  const moving = story(
    'owl',
    [
      {
        at: 0,
        art: 'lake',
        imgHd: true,
        anim: true,
        spots: [
          { film: 'wave', sfx: 'splash', box: [0, 0, 1] },
          { film: 'fern', back: 'fern-back', box: [0, 0, 1] },
          { film: 'lake', box: [0, 0, 1] },
          { id: 'frog', box: [0, 0, 0.2] },
        ],
        taps: [{ id: 'bell', box: [0, 0, 0.2] }],
      },
    ],
    { sounds: [{ at: 0, id: 'wind' }], words: [{ at: 0, word: 'bell', id: 'bell' }] },
  )

  expect(storyAssetKeys(moving, { hd: true })).toEqual([
    'lake:hd',
    'lake:anim',
    'lake:spot:wave',
    'lake:spot:fern',
    'lake:spot:fern-back',
    'sfx:wind',
    'sfx:bell',
    'sfx:splash',
    'sfx:frog',
  ])
  expect(storyAssetKeys(moving, { still: true })).toEqual(['lake', 'sfx:wind', 'sfx:bell'])
  expect(storyAssetKeys(moving, { textOnly: true })).toEqual(['sfx:wind', 'sfx:bell'])
  expect(storyAssetKeys(moving, { textOnly: true, play: true })).toEqual([
    'lake',
    'lake:spot:wave',
    'sfx:wind',
    'sfx:bell',
    'sfx:splash',
    'sfx:frog',
  ])
})

/** Draws a component that uses the story's files, and waits until it has all of them, or none. */
async function open(id: string, keys: string[], isEnough: (urls: AssetUrls | null) => boolean) {
  let urls: AssetUrls | null = {}
  const root = document.createElement('div')
  const Page = () => {
    urls = useStoryAssets(id, keys)
    return null
  }
  render(<Page />, root)
  await expect.poll(() => isEnough(urls)).toBe(true)
  return { urls, close: () => render(null, root) }
}

test('an opened story keeps its files, and counts as whole once all of them came', async () => {
  const keys = ['lake', 'sfx:wind']
  broken.add('wind')
  const first = await open('owl', keys, (urls) => Boolean(urls?.lake))
  first.close()
  expect(await fullyCachedStoryIds()).toEqual(new Set())

  broken.clear()
  const second = await open('owl', keys, (urls) => Object.keys(urls ?? {}).length === 2)
  await expect.poll(fullyCachedStoryIds).toEqual(new Set(['owl']))
  second.close()

  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  const third = await open('owl', keys, (urls) => Object.keys(urls ?? {}).length === 2)
  third.close()
})

test('a story saved in one size shows its pictures where the other one is wanted', async () => {
  const moving = story('owl', [{ at: 0, art: 'lake', imgHd: true, anim: true, animHd: true }])
  await saveStoryOffline(moving, track('1'))
  broken.add('lake')
  const wanted = storyAssetKeys(moving, { hd: true })
  const opened = await open('owl', wanted, (urls) => Object.keys(urls ?? {}).length === 2)
  expect(Object.keys(opened.urls ?? {}).sort()).toEqual(['lake', 'lake:anim'])
  opened.close()
})

test('the story that was opened longest ago makes room, but a saved story keeps its pictures', async () => {
  const keep = (key: string, owner: string) =>
    keepFile(new Blob(['x']), (blob) => changeArt(key, () => ({ blob, story: owner })))
  await touchStorySeen('old', 1)
  await keep('shared', 'old')
  await keep('own', 'old')
  await saveStoryOffline(story('saved', [{ at: 0, art: 'shared' }]), track('1'))
  for (let index = 0; index < 40; index++) await touchStorySeen(`s${index}`, 10 + index)
  expect(await readArt('own')).toBeUndefined()
  expect(await readArt('shared')).toMatchObject({ story: 'old', pins: ['saved'] })

  await removeSaved('saved')
  expect(await readArt('shared')).toBeUndefined()
})

test('stories that were opened while the clock ran ahead grow old like all others', async () => {
  for (let index = 0; index < 40; index++) await touchStorySeen(`ahead${index}`, 1_000_000)
  await touchStorySeen('today', 10)
  await keepFile(new Blob(['x']), (blob) => changeArt('lake', () => ({ blob, story: 'today' })))
  for (let index = 0; index < 40; index++) await touchStorySeen(`later${index}`, 20 + index)
  expect(await readArt('lake')).toBeUndefined()
})

test('a newer narration replaces the saved one', async () => {
  const owl = story('owl', [])
  await saveStoryOffline(owl, track('1'))
  await saveStoryOffline(owl, track('2'))
  expect([...voices]).toEqual(['voice-2'])
  expect(savedEntry('owl')).toMatchObject({ audio: 'voice', key: 'voice-2' })
})

test('a story that can’t be saved whole leaves nothing behind', async () => {
  broken.add('moon')
  await expect(
    saveStoryOffline(
      story('owl', [
        { at: 0, art: 'lake' },
        { at: 1, art: 'moon' },
      ]),
      track('1'),
    ),
  ).rejects.toThrow()
  expect([savedEntry('owl'), voices.size]).toEqual([null, 0])
  await expect.poll(() => readArt('lake')).toBeUndefined()
})

const refuse = () => {
  throw new DOMException('Full', 'QuotaExceededError')
}
test.each([
  ['page storage', () => vi.spyOn(Storage.prototype, 'setItem')],
  ['the database of the pictures', () => vi.spyOn(IDBObjectStore.prototype, 'put')],
])('a full device says so, and is left as it was: %s', async (_, spyOn) => {
  const spy = spyOn().mockImplementation(refuse)
  const outcome = await saveStoryOffline(story('owl', [{ at: 0, art: 'lake' }]), track('1')).catch(String)
  spy.mockRestore()
  expect(outcome).toContain('QuotaExceededError')
  expect([savedEntry('owl'), voices.size]).toEqual([null, 0])
})

test('a full device still shows the pictures of an open story', async () => {
  const keep = IDBObjectStore.prototype.put
  const spy = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
    this: IDBObjectStore,
    ...record
  ) {
    return this.name === 'art' ? refuse() : keep.apply(this, record)
  })
  const opened = await open('owl', ['lake', 'moon'], (urls) => Object.keys(urls ?? {}).length === 2)
  opened.close()
  spy.mockRestore()
  expect(await fullyCachedStoryIds()).toEqual(new Set())
})

test('a story that is taken off the device while it is saved stays off', async () => {
  const saving = saveStoryOffline(story('owl', [{ at: 0, art: 'lake' }]), track('1'))
  await removeSaved('owl')
  await expect(saving).rejects.toThrow()
  expect([savedEntry('owl'), voices.size]).toEqual([null, 0])
  expect(await readArt('lake')).toBeUndefined()
})

test('nothing of a story that is on its way comes to a device whose family has left', async () => {
  const scenes = [{ at: 0, art: 'lake' }]
  const own = story('own', undefined, { mine: true, audio: [track('1')] })
  const answers: (() => void)[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    await new Promise<void>((resolve) => answers.push(resolve))
    return url.includes('/own') ? Response.json({ ...own, scenes }) : new Response('a picture')
  })
  const fetching = autoSaveOwnStory(own)
  const saving = saveStoryOffline(story('owl', scenes), track('1')).catch(String)
  const opening = open('fox', ['moon'], (urls) => Boolean(urls?.moon))
  await expect.poll(() => answers.length).toBe(3)

  clearStoryCache()
  await removeAllSaved()
  await clearArt()
  const put = vi.spyOn(IDBObjectStore.prototype, 'put')
  for (const answer of answers) answer()
  expect([await fetching, await saving]).toEqual([false, expect.stringContaining('Abort')])
  const opened = await opening
  await settled()
  opened.close()
  expect([put.mock.calls, safeKeys('stories.sav'), voices.size]).toEqual([[], [], 0])
  put.mockRestore()
})

test('a phone without room for one more own story fetches nothing for it', async () => {
  const asked = vi.fn()
  vi.stubGlobal('fetch', asked)
  for (let size = 4_000_000, index = 0; size > 100_000; index++) {
    try {
      localStorage.setItem(`filler${index}`, 'x'.repeat(size))
    } catch {
      size /= 2
    }
  }
  const own = story('own', undefined, { mine: true, audio: [track('1')] })
  await expect(autoSaveOwnStory(own)).rejects.toThrow('No space left')
  expect([asked.mock.calls.length, voices.size]).toEqual([0, 0])
})

test('own stories are saved by themselves, until a parent takes one off the device', async () => {
  const own = story('own', [], { mine: true, audio: [track('1')] })
  expect(await autoSaveOwnStory({ ...own, drawing: true })).toBe(false)
  expect(await Promise.all([autoSaveOwnStory(own), autoSaveOwnStory(own)])).toEqual([true, true])
  expect(await autoSaveOwnStory(own)).toBe(false)
  await removeSaved('own')
  expect(await autoSaveOwnStory(own)).toBe(false)
  await removeAllSaved()
  expect(await autoSaveOwnStory(own)).toBe(true)
})

test('a saved story opens without a network, and when the service has lost it', async () => {
  const owl = story('owl', [])
  await saveStoryOffline(owl, track('1'))
  vi.stubGlobal('fetch', async () => Response.json({ message: 'Gone' }, { status: 404 }))
  expect(await fetchStoryOrSaved('owl')).toEqual(owl)
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  expect(await fetchStoryOrSaved('owl')).toEqual(owl)
})
