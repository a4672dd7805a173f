/*
 * Checks the parts of sharing that need no page: whose messages are obeyed, the loading order of a
 * story's files, and what a browser is offered for getting the app. Origins and browsers are
 * passed in as arguments, so the tests don't depend on `location` or `navigator`.
 */
import { expect, it } from 'vitest'
import { isTrustedHost } from './hosts'
import { installLink, isIosSafari } from './install'
import { orderShareMedia } from './orderShareMedia'
import type { SharedStory } from './sharedStory'

const OWN = 'https://stories.example'
const CONSOLE = 'https://console.example'

it.each([
  [OWN, true],
  [CONSOLE, true],
  ['http://localhost', true],
  ['http://localhost:5173', true],
  ['http://127.0.0.1:8080', true],
  ['http://[::1]:3000', true],
  ['https://localhost', false],
  ['http://localhost.example.com', false],
  ['http://localhost:80.example.com', false],
  ['http://console.example', false],
  ['https://console.example.com', false],
  ['null', false],
  ['', false],
])('the preview obeys %j: %j', (origin, isObeyed) => {
  expect(isTrustedHost(origin, OWN, CONSOLE)).toBe(isObeyed)
})

it('without a console, no other site steers the preview', () => {
  expect([isTrustedHost('', OWN, ''), isTrustedHost(CONSOLE, OWN, '')]).toEqual([false, false])
})

const story: SharedStory['story'] = {
  id: 'owl',
  title: 'The owl',
  minutes: 3,
  age: 3,
  lang: 'en',
  art: 'cover',
  segments: [],
  faces: [{ portrait: 'face', name: 'Owl' }],
  scenes: [
    {
      at: 0,
      art: 'pond',
      spots: [{ film: 'frog', back: 'frogBack', sfx: 'quack', box: [0, 0, 1] }],
      taps: [{ id: 'bell', box: [0, 0, 1] }],
    },
  ],
}
/**
 * The order is mixed on purpose. `audio:b` stands before `audio:a`, yet the voices put `a` first;
 * `audio:c` has no voice and `sfx:wind` no scene, so only the final sweep finds them. `pond` has
 * no fine version, which tests the fallback.
 */
const keys = [
  ...['cover', 'cover:hd', 'cover:anim', 'cover:animHd', 'pond', 'pond:anim', 'pond:spot:frog'],
  ...['pond:spot:frogBack', 'sfx:quack', 'sfx:bell', 'sfx:wind', 'face', 'audio:b', 'audio:a', 'audio:c'],
]
const shared: SharedStory = {
  story,
  lang: 'en',
  langs: [],
  files: Object.fromEntries(keys.map((key) => [key, `/${key}`])),
  voices: ['a', 'b'].map((id) => ({ id, mode: 'narrator' })),
}
/**
 * The same in both qualities, as none of these keys has a finer file beside it.
 */
const REST = [
  'pond:anim',
  'pond:spot:frog',
  'pond:spot:frogBack',
  'sfx:quack',
  'sfx:bell',
  'face',
  'sfx:wind',
]

it.each([
  ['fine', true, ['cover:hd', 'cover:animHd', 'pond', ...REST]],
  ['small', false, ['cover', 'cover:anim', 'pond', ...REST]],
])('loads the %s files of a shared story in the order in which they are needed', (_size, hd, media) => {
  expect(orderShareMedia(shared, hd)).toEqual({ media, audio: ['audio:a', 'audio:b', 'audio:c'] })
})

/**
 * It contains `Safari` and none of the names of other browsers, so the cases below can spoil one
 * condition at a time.
 */
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Version/18.0 Mobile Safari/604.1'

it.each([
  ['Safari on an iPhone', { userAgent: IPHONE }, true],
  ['a page on its home screen', { userAgent: IPHONE, standalone: true }, false],
  ['a messenger on an iPhone', { userAgent: `${IPHONE} Instagram 300.0` }, false],
  ['Android', { userAgent: 'Mozilla/5.0 (Linux; Android 15) Chrome/130 Mobile Safari/537.36' }, false],
])('%s offers the app by itself: %j → %j', (_where, browser, doesIt) => {
  expect(isIosSafari(browser)).toBe(doesIt)
  // Each of these browsers must get some link, even if its store has none and the download page
  // steps in.
  expect(installLink(browser)).not.toBe('')
})
