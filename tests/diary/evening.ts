/** An evening of two parents who keep one diary on two phones, over lines that break. */

import type { Browser, Page } from 'playwright'
import { pause } from '../../client/core/platform/jobs'
import { listOf, recordOf } from '../../client/core/platform/outside'
import { HOUR_MS } from '../../client/core/platform/spans'
import { listen } from '../../service/mount'
import { createService, type Service } from '../../service/service'
import { type Chance, chanceOf } from '../queue/chance'
import type { Device } from '../queue/frame'
import type { DiaryPhone } from './evenings'
import { strayStories, wrongsOf } from './judgement'

const DEVICES: readonly Device[] = ['web', 'ios', 'android']
const SETTLING_TRIES = 20
const LONGER_EACH_TIME_MS = 50
const SEEDS = 2 ** 31
/** Where clocks change, and when they did it last. */
const ZONES = [
  ['Europe/Berlin', '2026-03-29T01:00Z', '2026-10-25T01:00Z'],
  ['America/New_York', '2026-03-08T07:00Z', '2026-11-01T06:00Z'],
  ['Pacific/Auckland', '2026-04-04T14:00Z', '2026-09-26T14:00Z'],
] as const
const ORDER = { age: 4, minutes: 5, heroes: [], mode: 'roles', reader: 'narrator-f', lang: 'en' }

export async function liveThrough(browser: Browser, pages: Record<string, string>, seed: number) {
  const chance = chanceOf(seed)
  const [zone, ...changes] = chance.pick(ZONES)
  /** Some evenings are those before such a night. */
  const change = chance.is(0.3) ? Date.parse(chance.pick(changes)) - chance.below(HOUR_MS) : undefined
  const aheadMs = change ? change - Date.now() : 0
  const service = createService({ now: () => Date.now() + aheadMs })
  const line = { isCalm: false, aheadMs }
  const server = await listen({
    ...service,
    respond: onBadLine(service, pages, line, chanceOf(seed + 1)),
  })
  const home = await homeIn(zone, browser)
  try {
    const mother = service.familyApp.openAccount()
    const guest = service.familyApp.openAccount()
    const father = service.familyApp.invite(mother.id)
    const account = service.familyApp.diary(mother.id)
    /** The mother may have lost the way into the diary, and begun another one. */
    const other = chance.is(0.4) ? service.familyApp.openAccount() : undefined
    const accounts = [mother, father, ...(other ? [other] : [])].map(({ id }) => id)
    const babies = Object.fromEntries(
      accounts.map((id) => [id, service.familyApp.childrenOf(id)[0]?.id ?? '']),
    )
    for (const { id } of [mother, other ?? father]) await ask(service, id, '/stories', ORDER)
    const phones = await Promise.all(
      [other ?? mother, father].map(async ({ id }, index) => {
        const page = home.pages[index]
        await page?.goto(server.url.replace('127.0.0.1', `${index === 0 ? 'mother' : 'father'}.localhost`))
        await on(page, 'take', {
          device: chance.pick(DEVICES),
          account: id,
          former: other && index === 0 ? mother.id : undefined,
          guest: guest.id,
          babies,
          aheadMs,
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
      // A phone may wait some seconds for something that never answers.
      if (!isSettled) await pause(tries * LONGER_EACH_TIME_MS)
    }
    const ends = [await on(phones[0], 'end'), await on(phones[1], 'end')]
    const stories: [account: string, ids: string[]][] = []
    for (const id of accounts) stories.push([id, idsIn(await ask(service, id, '/stories'))])
    const children = service.familyApp.childrenOf(mother.id).map(({ id }) => id)
    return [
      ...(isSettled ? [] : ['they never come to rest']),
      ...wrongsOf(ends, account, children),
      ...strayStories(ends, stories),
    ]
  } finally {
    home.isFree = true
    await server.close()
  }
}

/** Speaks to the service as a phone of this account would. */
async function ask(service: Service, account: string, path: string, body?: object): Promise<unknown> {
  const headers = {
    Authorization: `Bearer ${service.familyApp.newToken(account)}`,
    'Content-Type': 'application/json',
  }
  const method = body ? 'POST' : 'GET'
  const url = `http://service.test/api${path}`
  const answer = await service.respond(new Request(url, { method, headers, body: JSON.stringify(body) }))
  return answer.json()
}

const idsIn = (answer: unknown) => listOf(answer).map((one) => String(recordOf(one).id))

/** The developers write how to get back to the earlier diary; answers the id of their message. */
async function offerWayBack(service: Service, account: string, userId: string): Promise<string> {
  const recovery = { userId, epoch: 1, expiresAt: '2100-01-01T00:00:00Z' }
  service.developers.write({ text: 'Found it', cards: { recovery } }, account)
  return idsIn(await ask(service, account, '/messages?cards=1&recovery=1')).at(-1) ?? ''
}

type Home = { zone: string; pages: Page[]; isFree: boolean }
const homes = new WeakMap<Browser, Home[]>()

/**
 * Two pages where the clocks go like this. A browser takes longer to open them than an evening lasts, so they are used
 * again: each evening has an address of its own.
 */
async function homeIn(zone: string, browser: Browser): Promise<Home> {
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
  line: { isCalm: boolean; aheadMs: number },
  chance: Chance,
) {
  return async (request: Request): Promise<Response> => {
    const { pathname, searchParams } = new URL(request.url)
    const told = (name: string) => searchParams.get(name) ?? ''
    if (pathname === '/session') return new Response(service.familyApp.newToken(told('of')))
    if (pathname === '/way-back') return new Response(await offerWayBack(service, told('of'), told('to')))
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
    const answer = await service.respond(request)
    answer.headers.set('Date', new Date(Date.now() + line.aheadMs).toUTCString())
    return answer
  }
}
