/*
 * Runs the inline scripts of index.html against small fake page globals and checks what they leave
 * behind: added elements, root attributes, the theme colour and redirects. Each call of run builds
 * fresh recorders, so no case sees the traces of another. The last table checks linkedPage
 * directly, without the page.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { linkedPage } from './links'

const page = readFileSync('index.html', 'utf8')
/**
 * Scripts are told apart by position alone, and the third is skipped, so reordering them in the
 * page breaks these names. Only tags without attributes match, and a missing script becomes an
 * empty string.
 */
const [links = '', engine = '', , theme = '', analytics = ''] = [
  ...page.matchAll(/<script>([\s\S]*?)<\/script>/g),
].map(([, text]) => text ?? '')

type World = {
  search?: string
  userAgent?: string
  isNative?: boolean
  storage?: Record<string, string>
  hour?: number
  hostname?: string
  prefersDark?: boolean
}

/** Runs a script of the page in a page that only has what the script touches. */
function run(script: string, world: World = {}) {
  const root: Record<string, string> = {}
  const added: Record<string, unknown>[] = []
  const colour: Record<string, string> = {}
  const went: string[] = []
  const window = {
    Capacitor: world.isNative ? { isNativePlatform: () => true } : undefined,
    URLSearchParams,
    matchMedia: () => ({ matches: world.prefersDark === true }),
    stop() {},
  }
  const document = {
    documentElement: {
      setAttribute: (name: string, value: string) => Object.assign(root, { [name]: value }),
    },
    // Attributes land on the element itself, so that a test can read name and content as plain
    // properties.
    createElement: () => ({
      setAttribute(name: string, value: string) {
        Object.assign(this, { [name]: value })
      },
    }),
    head: { appendChild: (element: Record<string, unknown>) => added.push(element) },
    querySelector: () => ({
      setAttribute: (_: string, value: string) => Object.assign(colour, { value }),
    }),
  }
  // Stands in for Date with nothing but the hour, noon unless the case sets one; a script that
  // calls another Date method would throw.
  class Clock {
    getHours = () => world.hour ?? 12
  }
  const scope = {
    window,
    document,
    matchMedia: window.matchMedia,
    location: {
      search: world.search ?? '',
      hostname: world.hostname ?? '',
      replace: (address: string) => went.push(address),
    },
    navigator: { userAgent: world.userAgent ?? '' },
    localStorage: { getItem: (key: string) => world.storage?.[key] ?? null },
    Date: Clock,
  }
  // The keys become parameter names and the values their arguments, in the same order, so inside
  // the script they hide the real globals. A name missing from scope would still resolve to Node's
  // own global, if there is one.
  new Function(...Object.keys(scope), script)(...Object.values(scope))
  return { root, added, colour: colour.value, went }
}

// Parameter names have to match whole: song and shared begin like s and share but bring no rules.
it.each([
  ['?s=abc', true],
  ['?x=1&preview', true],
  ['?song=abc', false],
  ['?shared=1', false],
])('keeps %s out of search engines and away from other pages: %s', (search, isPrivate) => {
  const rules = run(links, { search }).added.map(({ name, content }) => `${name}: ${content}`)
  expect(rules).toEqual(isPrivate ? ['robots: noindex, nofollow', 'referrer: strict-origin'] : [])
})

// Only the app on Chrome below 111 is sent away: 110 goes, 111 stays, and so does Chrome 90 in a
// plain browser.
it.each([
  ['Chrome/110.0', true, ['/webview.html']],
  ['Chrome/111.0', true, []],
  ['Chrome/90.0', false, []],
  ['Version/17 Safari', true, []],
])('tells %s in the app (%s) where to go: %j', (userAgent, isNative, went) => {
  expect(run(engine, { userAgent, isNative }).went).toEqual(went)
})

// Night includes its first hour and excludes its last: by default 21 and 5 are dark, 6 is light;
// with 7-20 stored, 7 is dark and 20 light. A stored rose theme wins even at 23, and the system
// setting gives dark at noon.
it.each<[World, string]>([
  [{ hour: 20 }, 'light #f6efe2'],
  [{ hour: 21 }, 'dark #14132b'],
  [{ hour: 5 }, 'dark #14132b'],
  [{ hour: 6 }, 'light #f6efe2'],
  [{ hour: 7, storage: { 'nuvika.nightHours': '7-20' } }, 'dark #14132b'],
  [{ hour: 20, storage: { 'nuvika.nightHours': '7-20' } }, 'light #f6efe2'],
  [{ hour: 8, storage: { 'nuvika.nightHours': '8-08' } }, 'light #f6efe2'],
  [{ hour: 23, storage: { 'nuvika.nightHours': '24-6' } }, 'dark #14132b'],
  [{ hour: 23, storage: { 'nuvika.theme': 'rose' } }, 'light #fff0f4'],
  [{ hour: 12, storage: { 'nuvika.themeAuto': 'system' }, prefersDark: true }, 'dark #14132b'],
])('shows %j the colours %s before anything is drawn', (world, look) => {
  const { root, colour } = run(theme, world)
  expect(`${root['data-theme']} ${colour}`).toBe(look)
})

it.each([
  ['', 'stories.test', 1],
  ['?utm_source=a&gclid=b', 'stories.test', 1],
  ['?share=a', 'stories.test', 0],
  ['', 'api.stories.test', 0],
])('counts a visit to %j on %s: %i', (search, hostname, count) => {
  // The file is read raw, without the build that fills in these placeholders, so the test fills
  // them itself.
  const script = analytics
    .replace('%VITE_SITE_HOST%', 'stories.test')
    .replace('%VITE_ANALYTICS_SCRIPT%', 'https://count.test/a.js')
  expect(run(script, { search, hostname }).added).toHaveLength(count)
  // With every placeholder blank, even a visit that would count adds no script.
  expect(run(analytics.replace(/%\w+%/g, ''), { search, hostname }).added).toEqual([])
})

// An empty share is passed over and s decides; preview alone opens with an empty token.
it.each([
  ['?share=a&s=b', { kind: 'share', token: 'a' }],
  ['?share=&s=b', { kind: 'story', token: 'b' }],
  ['?voice=c', { kind: 'voice', token: 'c' }],
  ['?preview', { kind: 'preview', token: '' }],
  ['?settings=1', undefined],
])('opens %s as %j', (search, page) => {
  expect(linkedPage(search)).toEqual(page)
})
