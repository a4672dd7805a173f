/** Every word of a story has to be painted, on one page and on no other. Layout alone doesn't tell that. */

import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { hasWebKit } from '../scripts/browser.mjs'
import { KNOWN_FAMILY, launchBrowser } from '../scripts/phone.mjs'
import { startWebKit } from '../scripts/webkit.mjs'
import { libraryStory } from '../service/library'
import { listen } from '../service/mount'
import { timesOf } from '../service/musicBox'
import { createService } from '../service/service'
import { hearVoice } from './voice'

const STORY = 'pickle-en'
const TITLE = 'The hook with the pickle'
/** Opened by a link. Its pictures move, beside which WebKit may leave words out. */
const LIVELY_STORY = 'hedgehog-en'

/** A busy machine paints a page some frames after it was laid out. What was forgotten stays away for longer. */
const PAINTED_MS = 5_000

/** As much of a browser as both engines offer alike. */
type Window = {
  open: (url: string) => Promise<unknown>
  /** Runs a function in the page. */
  run: <Result, Argument>(
    script: (argument: Argument) => Result | Promise<Result>,
    argument?: Argument,
  ) => Promise<Result>
  /** What is painted, as PNG in base64. */
  shot: () => Promise<string>
  resize: (width: number, height: number) => Promise<unknown>
  close: () => Promise<unknown>
}

async function openWebKit(): Promise<Window> {
  const { send, shot, close } = await startWebKit()
  return {
    open: (url) => send('/url', { url }),
    run: (script, argument) =>
      send('/execute/async', {
        script: `Promise.resolve((${script})(arguments[0])).then(arguments[1])`,
        args: [argument ?? null],
      }),
    shot,
    resize: (width, height) => send('/window/rect', { width, height }),
    close,
  }
}

async function openChromium(): Promise<Window> {
  const browser = await launchBrowser()
  const page = await browser.newPage()
  return {
    open: (url) => page.goto(url),
    run: (script, argument) => page.evaluate(`(${script})(${JSON.stringify(argument)})`),
    shot: async () => (await page.screenshot()).toString('base64'),
    resize: (width, height) => page.setViewportSize({ width, height }),
    close: () => browser.close(),
  }
}

describe.each([
  { engine: 'WebKit', isHere: hasWebKit(), start: openWebKit },
  { engine: 'Chromium', isHere: true, start: openChromium },
])('in $engine', ({ isHere, start }) => {
  if (!isHere) {
    test.skip('each page shows its own words: left out, as it isn’t installed')
    return
  }
  let server: Awaited<ReturnType<typeof listen>>
  let window: Window

  beforeAll(async () => {
    server = await listen(createService(), { root: process.env.FENWYN_DIST ?? 'dist' })
    window = await start()
  })
  afterAll(async () => {
    await window?.close()
    await server?.close()
  })

  const press = (name: string) =>
    expect.poll(() => window.run(pressButton, name), { message: name }).toBe(true)

  /** The words in view, all of which are painted as soon as the page has been turned. */
  const readPage = async () => {
    await window.run(turnIsOver)
    const words = await window.run(wordsInView)
    expect(words).not.toEqual([])
    const unpainted = async () => window.run(wordsWithoutInk, { words, picture: await window.shot() })
    await expect.poll(unpainted, { timeout: PAINTED_MS }).toEqual([])
    return words
  }

  const openStory = async (settings: Record<string, string>, story = STORY) => {
    await window.open(`${server.url}/robots.txt`)
    await window.run(keepOnly, { ...KNOWN_FAMILY, ...settings })
    await window.open(story === STORY ? server.url : `${server.url}/?s=${story}`)
    if (story === STORY) await press(TITLE)
    await press('Read')
    await expect.poll(() => window.run(isLaidOut)).toBe(true)
  }

  test.each<[held: string, id: string, width: number, height: number, settings: Record<string, string>]>([
    ['upright', LIVELY_STORY, 390, 844, {}],
    [
      'on its side, with large letters and without pictures',
      STORY,
      844,
      390,
      { 'stories.big': '1', 'stories.viewMode': 'text' },
    ],
  ])('each page shows its own words: %s', async (_, id, width, height, settings) => {
    const story = await libraryStory(id)
    await window.resize(width, height)
    await openStory(settings, id)
    let read = ''
    for (let page = 1; page > 0; page = await window.run(pageNumber)) {
      for (const { text } of await readPage()) read += text
      await press('Next page')
      await expect.poll(() => window.run(pageNumber)).not.toBe(page)
    }
    expect(read).toBe(story?.segments.map(({ text }) => text.replaceAll(/\s/g, '')).join(''))
  })

  test('the voice turns to pages that are painted', async () => {
    const story = await libraryStory(STORY)
    const { marks } = timesOf(story?.segments ?? [])
    await window.resize(844, 390)
    await openStory({})
    await window.run(hearVoice)
    // WebKit on Linux may refuse a voice at first. Whoever taps again hears it.
    const listen = async () => {
      const at = await window.run(voiceAt)
      if (at === 0) await window.run(pressButton, 'Listen')
      return at
    }
    await expect.poll(listen, { interval: 2_000 }).toBeGreaterThan(0)
    for (let turn = 0; turn < 3; turn += 1) {
      const words = await readPage()
      const next = (words.at(-1)?.line ?? 0) + 1
      await window.run(moveVoice, (marks[next] ?? 0) / 1000)
      await expect.poll(async () => (await window.run(wordsInView)).map(({ line }) => line)).toContain(next)
    }
    await readPage()
  })
})

/* What runs in the page. */

type Word = { line: number; text: string; x: number; y: number; width: number; height: number }

function keepOnly(items: Record<string, string>) {
  localStorage.clear()
  for (const [key, value] of Object.entries(items)) localStorage.setItem(key, value)
}

function pressButton(name: string) {
  const nameOf = (button: HTMLElement) => button.ariaLabel ?? button.textContent ?? ''
  const buttons = [...document.querySelectorAll('button')].filter(
    (button) => !button.disabled && !button.closest('[inert]'),
  )
  // The book lies over the screen that it was opened from, and comes after it.
  const button =
    buttons.findLast((one) => nameOf(one) === name) ?? buttons.findLast((one) => nameOf(one).includes(name))
  button?.click()
  return button !== undefined
}

/** The voice has come, which moves the lines, and only the pages around this one are still laid out. */
const isLaidOut = () => {
  const segments = [...document.querySelectorAll('[data-segment]')]
  return segments.some((segment) => segment.querySelector(':scope > button')) && segments.length < 12
}

/** Another look would be too late: it may have the page painted anew, and hide what was missing. */
async function turnIsOver() {
  const moving = document.querySelector('main:has([data-segment])')?.getAnimations({ subtree: true }) ?? []
  const turns = moving.filter((one) => !(one instanceof CSSAnimation || one instanceof CSSTransition))
  await Promise.allSettled(turns.map(({ finished }) => finished))
  for (let frame = 0; frame < 3; frame += 1) await new Promise(requestAnimationFrame)
}

/** 0 after the last page. */
const pageNumber = () =>
  document.querySelector('[data-segment]')
    ? Number.parseInt(document.querySelector('input[type=range]')?.getAttribute('aria-valuetext') ?? '', 10)
    : 0

const voiceAt = () => window.reader.at()
const moveVoice = (seconds: number) => void window.reader.jump(seconds)

/** The words of the story that nothing cuts off, in their order. */
function wordsInView(): Word[] {
  return [...document.querySelectorAll<HTMLElement>('[data-segment] p')].flatMap((line) => {
    const view = { left: 0, top: 0, right: innerWidth, bottom: innerHeight }
    for (let around = line.parentElement; around; around = around.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(around)
      const { left, top, right, bottom } = around.getBoundingClientRect()
      if (overflowX !== 'visible') {
        view.left = Math.max(view.left, left)
        view.right = Math.min(view.right, right)
      }
      if (overflowY !== 'visible') {
        view.top = Math.max(view.top, top)
        view.bottom = Math.min(view.bottom, bottom)
      }
    }
    const words: Word[] = []
    const texts = document.createTreeWalker(line, NodeFilter.SHOW_TEXT)
    const range = document.createRange()
    while (texts.nextNode()) {
      const text = texts.currentNode
      for (const found of text.textContent?.matchAll(/\S+/g) ?? []) {
        range.setStart(text, found.index)
        range.setEnd(text, found.index + found[0].length)
        const [box] = range.getClientRects()
        if (!box) continue
        const { x, y, width, height } = box
        const [middle, centre] = [x + width / 2, y + height / 2]
        if (middle < view.left || middle > view.right || centre < view.top || centre > view.bottom) continue
        const segment = line.closest<HTMLElement>('[data-segment]')
        words.push({ line: Number(segment?.dataset.segment), text: found[0], x, y, width, height })
      }
    }
    return words
  })
}

/** Those whose place in the picture is all of one colour. */
async function wordsWithoutInk({ words, picture }: { words: Word[]; picture: string }): Promise<string[]> {
  const image = new Image()
  image.src = `data:image/png;base64,${picture}`
  await image.decode()
  const canvas = document.createElement('canvas')
  canvas.width = image.width
  canvas.height = image.height
  const context = canvas.getContext('2d', { willReadFrequently: true })
  context?.drawImage(image, 0, 0)
  const scale = image.width / innerWidth
  const hasInk = ({ x, y, width, height }: Word) => {
    const box = [x, y, width, height].map((length) => Math.round(length * scale)) as [
      number,
      number,
      number,
      number,
    ]
    const greens = context?.getImageData(...box).data.filter((_, index) => index % 4 === 1) ?? []
    return Math.max(...greens) - Math.min(...greens) > 40
  }
  return words.filter((word) => !hasInk(word)).map(({ text }) => text)
}
