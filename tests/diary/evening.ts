/** An evening of two parents who keep one diary on two phones, over lines that break. */

import type { Browser, Page } from 'playwright'
import { listen } from '../../service/mount'
import { createService, type Service } from '../../service/service'
import { type Chance, chanceOf } from '../queue/chance'
import type { Device } from '../queue/frame'
import type { DiaryPhone } from './evenings'
import { wrongsOf } from './judgement'

const DEVICES: readonly Device[] = ['web', 'ios', 'android']
const SETTLING_TRIES = 20
const SEEDS = 2 ** 31
/** The clocks of these change in the nights of spring and autumn. */
const ZONES = ['Europe/Berlin', 'America/New_York', 'Pacific/Auckland']

export async function liveThrough(browser: Browser, pages: Record<string, string>, seed: number) {
  const chance = chanceOf(seed)
  const service = createService()
  const line = { isCalm: false }
  const server = await listen({
    ...service,
    respond: onBadLine(service, pages, line, chanceOf(seed + 1)),
  })
  const context = await browser.newContext({ timezoneId: chance.pick(ZONES) })
  try {
    const mother = service.familyApp.openAccount()
    const guest = service.familyApp.openAccount()
    const father = service.familyApp.invite(mother.id)
    const account = service.familyApp.diary(mother.id)
    const babyId = service.familyApp.childrenOf(mother.id)[0]?.id ?? ''
    const phones = await Promise.all(
      [mother, father].map(async ({ id }, index) => {
        const page = await context.newPage()
        await page.goto(server.url.replace('127.0.0.1', `${index === 0 ? 'mother' : 'father'}.localhost`))
        await on(page, 'take', {
          device: chance.pick(DEVICES),
          account: id,
          guest: guest.id,
          babyId,
          number: index + 1,
          seed: chance.below(SEEDS),
        })
        return page
      }),
    )
    for (let turn = 3 + chance.below(5); turn > 0; turn--) {
      if (chance.is(0.15)) account.reset()
      const awake = chance.is(0.5) ? phones : [chance.pick(phones)]
      await Promise.all(awake.map((phone) => on(phone, 'live', chance.below(SEEDS))))
    }

    line.isCalm = true
    let isSettled = false
    for (let tries = 0; tries < SETTLING_TRIES && !isSettled; tries++) {
      const settled = [await on(phones[0], 'settle'), await on(phones[1], 'settle')]
      isSettled = settled.every(Boolean)
    }
    const ends = [await on(phones[0], 'end'), await on(phones[1], 'end')]
    return [...(isSettled ? [] : ['they never come to rest']), ...wrongsOf(ends, account)]
  } finally {
    await context.close()
    await server.close()
  }
}

/** Lets a phone do something. */
function on<Name extends keyof DiaryPhone>(
  page: Page | undefined,
  name: Name,
  ...words: Parameters<DiaryPhone[Name]>
): Promise<Awaited<ReturnType<DiaryPhone[Name]>>> {
  if (!page) throw new Error('No such phone')
  const act = ([what, told]: [string, unknown[]]) => Reflect.get(Reflect.get(window, 'phone'), what)(...told)
  return page.evaluate<Awaited<ReturnType<DiaryPhone[Name]>>, [string, unknown[]]>(act, [name, words])
}

const TROUBLES = ['drop', 'lost', 'cut', 'html503', 'html404', 'html200', 'json503', 'slow'] as const
const SLOW_MS = 30

function onBadLine(
  service: Service,
  pages: Record<string, string>,
  line: { isCalm: boolean },
  chance: Chance,
) {
  return async (request: Request): Promise<Response> => {
    const { pathname, searchParams } = new URL(request.url)
    if (pathname === '/session') return new Response(service.familyApp.newToken(searchParams.get('of') ?? ''))
    const page = pages[pathname]
    if (page !== undefined) {
      const type = pathname.endsWith('.js') ? 'text/javascript' : 'text/html'
      return new Response(page, { headers: { 'Content-Type': type, 'Cache-Control': 'max-age=3600' } })
    }
    if (!pathname.startsWith('/api/')) return new Response(null, { status: 404 })
    if (!line.isCalm && chance.is(0.3)) {
      const path = pathname.slice(4)
      service.faults.set({ kind: chance.pick(TROUBLES), path, method: request.method, times: 1, ms: SLOW_MS })
    }
    return service.respond(request)
  }
}
