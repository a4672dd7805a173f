import { mkdir, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { getByLabelSelector, getByRoleSelector, getByTextSelector } from 'ivya'
import { build } from 'vite'
import { literally } from './screens.mjs'
import { startWebKit } from './webkit.mjs'
import { openDoor } from './webkitDoor.mjs'

/** @typedef {import('playwright').Page} Page */
/** @typedef {import('playwright').Locator} Locator */

const WAIT_MS = 90_000
const LOOK_AGAIN_MS = 60
const RESIZED_MS = 150
/** Room for the frame that the browser draws around a page. */
const FRAME_PX = 200
/** What WebDriver calls the keys that write nothing. @type {Record<string, string>} */
const KEYS = { End: '\uE010' }

/** @type {Promise<string> | undefined} */
let hand

/**
 * A page of WebKit, with as much of Playwright's page as the ways to the screens use. The scripts run in it before its
 * own, each with what it is given.
 * @param {string} url
 * @param {{ width: number, height: number }} size
 * @param {[(input: any) => void, unknown][]} scripts
 */
export async function openWebKitPage(url, size, ...scripts) {
  const longest = Math.max(size.width, size.height) + FRAME_PX
  const webkit = await startWebKit({ width: longest, height: longest }, 2)
  const first = scripts.map(([run, input]) => `(${run})(${JSON.stringify(input)})`)
  hand ??= packHand()
  const door = await openDoor(url, [await hand, ...first].join('\n'))
  let viewport = size

  /** What a script answers in the page. @param {Function | string} script @param {unknown[]} inputs */
  async function ask(script, ...inputs) {
    const { value, error } = await webkit.send('/execute/async', {
      script: `const [inputs, done] = arguments
        new Promise((answer) => answer((${script})(...inputs)))
          .then((value) => done({ value }), (error) => done({ error: String(error) }))`,
      args: [inputs],
    })
    if (error) throw new Error(error)
    return value
  }

  /** @param {string} type @param {object[]} actions */
  const act = (type, ...actions) => webkit.send('/actions', { actions: [{ type, id: type, actions }] })
  const mouse = {
    move: (/** @type {number} */ x, /** @type {number} */ y) =>
      act('pointer', { type: 'pointerMove', duration: 0, x: Math.round(x), y: Math.round(y) }),
    down: () => act('pointer', { type: 'pointerDown', button: 0 }),
    up: () => act('pointer', { type: 'pointerUp', button: 0 }),
    async click(/** @type {number} */ x, /** @type {number} */ y) {
      await mouse.move(x, y)
      await mouse.down()
      await mouse.up()
    },
  }

  /** @param {string} selector @returns {Locator} */
  function locate(selector) {
    const inside = (/** @type {string} */ next) => locate(selector ? `${selector} >> ${next}` : next)
    const seen = (/** @type {string} */ job, /** @type {unknown[]} */ ...inputs) =>
      ask(`hand.${job}`, selector, ...inputs)
    const isThere = () => until(selector, () => seen('isThere'))
    /** Where it can be touched, once it stands still. */
    async function spot() {
      let last = { x: -1, y: -1 }
      return until(selector, async () => {
        const now = await seen('spotOf', last)
        last = now ?? last
        return now?.isFree && now
      })
    }
    /** @type {Partial<Locator>} */
    const locator = {
      toString: () => selector,
      locator: (next) => inside(String(next)),
      getByRole: (role, options) => inside(getByRoleSelector(role, options)),
      getByText: (text, options) => inside(getByTextSelector(text, options)),
      getByLabel: (text, options) => inside(getByLabelSelector(text, options)),
      first: () => inside('nth=0'),
      last: () => inside('nth=-1'),
      or: (other) => inside(`internal:or=${JSON.stringify(String(other))}`),
      isVisible: () => seen('isVisible'),
      waitFor: ({ state = 'visible' } = {}) =>
        until(selector, () => seen(state === 'visible' ? 'isVisible' : 'isThere')),
      async boundingBox() {
        await isThere()
        return seen('run', `${(/** @type {Element} */ element) => element.getBoundingClientRect().toJSON()}`)
      },
      async evaluate(/** @type {unknown} */ script) {
        await isThere()
        return seen('run', `${script}`)
      },
      async click() {
        const { x, y } = await spot()
        await mouse.click(x, y)
      },
      async hover() {
        const { x, y } = await spot()
        await mouse.move(x, y)
      },
      async fill(text) {
        await isThere()
        await seen('write', text)
      },
      async press(key) {
        await isThere()
        await seen('focus')
        const value = KEYS[key] ?? key
        await act('key', { type: 'keyDown', value }, { type: 'keyUp', value })
      },
      async setInputFiles(files) {
        await isThere()
        const chosen = [files].flat().flatMap((file) => (typeof file === 'string' ? [] : [file]))
        await seen(
          'choose',
          chosen.map(({ name, mimeType, buffer }) => ({ name, type: mimeType, bytes: [...buffer] })),
        )
      },
    }
    return /** @type {Locator} */ (locator)
  }

  /** @param {{ width: number, height: number }} wanted */
  async function setViewportSize({ width, height }) {
    let bar = 0
    await until(`a window of ${width} × ${height}`, async () => {
      // The pointer stands in the middle of the screen, and only the window beneath it has the focus.
      const [x, y] = [(longest - width) / 2, (longest - height - bar) / 2]
      await webkit.send('/window/rect', { x, y, width, height: height + bar })
      await wait(RESIZED_MS)
      const page = await ask('() => ({ width: innerWidth, height: innerHeight, outerWidth, outerHeight })')
      // The window is told its new size before its page.
      if (page.width === page.outerWidth) bar = page.outerHeight - page.height
      return page.width === width && page.height === height
    })
    viewport = { width, height }
  }

  const page = {
    ...locate(''),
    mouse,
    url: () => `${door.url}/`,
    goto: (/** @type {string} */ address) => webkit.send('/url', { url: new URL(address, door.url).href }),
    reload: () => webkit.send('/refresh', {}),
    evaluate: ask,
    waitForFunction: (/** @type {Function} */ script) => until(`${script}`, () => ask(script)),
    waitForTimeout: wait,
    viewportSize: () => viewport,
    setViewportSize,
    // Whatever stands in a frame is there soon after it.
    frameLocator: (/** @type {string} */ selector) => ({ getByRole: () => locate(selector) }),
    request: { post: (/** @type {string} */ address) => fetch(address, { method: 'POST', body: '{}' }) },
    clock: { setFixedTime: (/** @type {number} */ time) => ask(stopClock, time) },
    async route(
      /** @type {string | RegExp} */ pattern,
      /** @type {import('./webkitDoor.mjs').Way['handle']} */ handle,
    ) {
      const known = typeof pattern === 'string' ? patternOf(pattern) : pattern
      door.ways.push({ isFor: (address) => known.test(address), handle })
    },
    async screenshot(/** @type {{ path: string }} */ { path }) {
      await mkdir(dirname(path), { recursive: true })
      await writeFile(path, Buffer.from(await webkit.shot(), 'base64'))
    },
    context: () => ({
      async close() {
        await webkit.close()
        door.close()
      },
    }),
  }
  await setViewportSize(size)
  await page.goto('/')
  return /** @type {Page} */ (/** @type {unknown} */ (page))
}

/** Runs in the page. @param {number} time */
function stopClock(time) {
  const OwnDate = Date
  window.Date = new Proxy(OwnDate, {
    construct: (_, parts) => Reflect.construct(OwnDate, parts.length > 0 ? parts : [time]),
    get: (_, name) => (name === 'now' ? () => time : Reflect.get(OwnDate, name)),
  })
}

/** Packs the page's side into one script. */
async function packHand() {
  const entry = fileURLToPath(new URL('webkitHand.mjs', import.meta.url))
  const built = await build({
    configFile: false,
    publicDir: false,
    logLevel: 'error',
    build: { write: false, lib: { entry, formats: ['iife'], name: 'hand' } },
  })
  const [bundle] = /** @type {import('vite').Rolldown.RolldownOutput[]} */ (built)
  return bundle?.output[0].code.replaceAll('</script', '<\\/script') ?? ''
}

/** An address as Playwright writes it, with stars for anything. @param {string} glob */
const patternOf = (glob) =>
  new RegExp(`^${literally(glob).replaceAll('\\*\\*', '.*').replaceAll('\\*', '[^/]*')}$`)

/** Asks again until there is an answer. @param {string} what @param {() => Promise<any>} ask */
async function until(what, ask) {
  const end = Date.now() + WAIT_MS
  for (;;) {
    // A page that is being left answers nothing.
    const answer = await ask().catch(() => undefined)
    if (answer) return answer
    if (Date.now() > end) throw new Error(`Not found: ${what}`)
    await wait(LOOK_AGAIN_MS)
  }
}
