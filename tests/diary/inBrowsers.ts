/** An evening in a browser: two of its pages stand for the phones, and the app runs in frames of theirs. */

import type { Browser, Page } from 'playwright'
import { pause } from '../../client/core/platform/jobs'
import { listen } from '../../service/mount'
import { type House, liveThrough, planOf, type Zone } from './evening'
import type { DiaryPhone } from './phone'

/** Answers what went wrong; nothing, if all is well. */
export async function liveThroughInBrowser(browser: Browser, pages: Record<string, string>, seed: number) {
  const plan = planOf(seed)
  const { zone, begin } = plan
  const aheadMs = begin ? begin - Date.now() : 0
  const home = await homeIn(zone, browser)
  const closings: (() => Promise<void>)[] = []
  const house: House = {
    now: () => Date.now() + aheadMs,
    pause,
    during: (work) => work,
    async handOut(owner, answer) {
      const page = home.pages[owner.number - 1]
      if (!page) throw new Error('No such phone')
      const server = await listen({ respond: withPages(pages, answer) })
      closings.push(server.close)
      await page.goto(server.url)
      await page.evaluate(([by, ahead]) => Reflect.get(window, 'take')(by, ahead), [owner, aheadMs] as const)
      return {
        live: (turn) => on(page, 'live', turn),
        settle: () => on(page, 'settle'),
        end: () => on(page, 'end'),
      }
    },
  }
  try {
    return await liveThrough(plan, house)
  } finally {
    home.isFree = true
    for (const close of closings) await close()
  }
}

/** Lets a phone do something. */
function on<Name extends keyof DiaryPhone>(
  page: Page,
  name: Name,
  ...words: Parameters<DiaryPhone[Name]>
): Promise<Awaited<ReturnType<DiaryPhone[Name]>>> {
  const act = ([what, told]: [string, unknown[]]) => Reflect.get(Reflect.get(window, 'phone'), what)(...told)
  return page.evaluate<Awaited<ReturnType<DiaryPhone[Name]>>, [string, unknown[]]>(act, [name, words])
}

const withPages =
  (pages: Record<string, string>, answer: (request: Request) => Promise<Response>) =>
  async (request: Request) => {
    const { pathname } = new URL(request.url)
    const page = pages[pathname]
    if (page === undefined) return answer(request)
    const type = pathname.endsWith('.js') ? 'text/javascript' : 'text/html'
    return new Response(page, { headers: { 'Content-Type': type, 'Cache-Control': 'max-age=3600' } })
  }

type Home = { zone: Zone; pages: Page[]; isFree: boolean }
const homes = new WeakMap<Browser, Home[]>()

/**
 * Two pages where the clocks go like this. A browser takes longer to open them than an evening lasts, so they are used
 * again: each evening has an address of its own.
 */
async function homeIn(zone: Zone, browser: Browser): Promise<Home> {
  const own = homes.get(browser) ?? []
  homes.set(browser, own)
  const known = own.find((home) => home.isFree && home.zone === zone)
  if (known) {
    known.isFree = false
    return known
  }
  const context = await browser.newContext({ timezoneId: zone })
  // The whole evening has a limit.
  context.setDefaultTimeout(0)
  const home = { zone, pages: [await context.newPage(), await context.newPage()], isFree: false }
  own.push(home)
  return home
}
