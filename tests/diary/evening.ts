/** An evening of two parents who keep one diary on two phones, over lines that break. */

import { listOf, recordOf } from '../../client/core/platform/outside'
import { HOUR_MS } from '../../client/core/platform/spans'
import { createService, type Service } from '../../service/service'
import { chanceOf } from '../queue/chance'
import type { Device } from '../queue/frame'
import { type Hardship, hardshipsOf } from './hardships'
import { strayStories, wrongsOf } from './judgement'
import { type Line, lineTo } from './line'
import type { Account } from './losses'
import type { DiaryPhone, Owner } from './phone'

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

export type Zone = (typeof ZONES)[number][0]

/** Where an evening takes place: among browsers, or in Node.js alone. */
export type House = {
  /** The right time, whatever the phones' clocks say; the evening may be another one than today's. */
  now: () => number
  pause: (ms: number) => Promise<void>
  /** Waits for something that takes no time of the evening's. */
  during: <Result>(work: Promise<Result>) => Promise<Result>
  /** Hands a parent a phone, whose requests are answered like this. */
  handOut: (owner: Owner, answer: (request: Request) => Promise<Response>) => Promise<DiaryPhone>
}

export type Plan = {
  seed: number
  zone: Zone
  /** When it begins; some evenings are those before a night in which the clocks change. */
  begin?: number
  hardships: Hardship[]
}

export function planOf(seed: number): Plan {
  const chance = chanceOf(seed + 2)
  const [zone, ...changes] = chance.pick(ZONES)
  const begin = chance.is(0.2) ? Date.parse(chance.pick(changes)) - chance.below(HOUR_MS) : undefined
  return { seed, zone, begin, hardships: hardshipsOf(chance) }
}

/** Answers what went wrong; nothing, if all is well. */
export async function liveThrough({ seed, hardships }: Plan, house: House): Promise<string[]> {
  const chance = chanceOf(seed)
  const { respond, ...others } = createService({
    now: house.now,
    newsPage: hardships.includes('small pages') ? 5 : undefined,
  })
  const service = { ...others, respond: (request: Request) => house.during(respond(request)) }
  const line: Line = {
    ...{ isCalm: false, isDown: false, refuses: hardships.includes('refusals'), refused: [], writes: 0 },
    ...{ chance: chanceOf(seed + 1), pause: house.pause, now: house.now },
  }
  const answer = answersOf(service, line)

  const mother = service.familyApp.openAccount()
  const guest = service.familyApp.openAccount()
  const father = service.familyApp.invite(mother.id)
  const account = service.familyApp.diary(mother.id)
  const other = hardships.includes('other diary') ? service.familyApp.openAccount() : undefined
  const accounts = [mother, father, ...(other ? [other] : [])].map(({ id }) => id)
  const babies = Object.fromEntries(accounts.map((id) => [id, service.familyApp.childrenOf(id)[0]?.id ?? '']))
  for (const { id } of [mother, other ?? father]) await ask(service, id, '/stories', ORDER)

  const handOut = ({ id }: { id: string }, index: number) => {
    const owner = {
      device: chance.pick(DEVICES),
      account: id,
      former: other && index === 0 ? mother.id : undefined,
      guest: guest.id,
      babies,
      mayAddChild: !other && index === 0,
      number: index + 1,
      seed: chance.below(SEEDS),
      hardships,
    }
    return house.handOut(owner, answer)
  }
  const phones = [await handOut(other ?? mother, 0), await handOut(father, 1)]
  for (let turn = 3 + chance.below(5); turn > 0; turn--) {
    if (chance.is(0.15)) account.reset()
    line.isDown = hardships.includes('outages') && chance.is(0.5)
    const awake = chance.is(0.5) ? phones : [chance.pick(phones)]
    await Promise.all(awake.map((phone) => phone.live(chance.below(SEEDS))))
  }

  Object.assign(line, { isCalm: true, isDown: false })
  let isSettled = false
  for (let tries = 0; tries < SETTLING_TRIES && !isSettled; tries++) {
    const { writes } = line
    isSettled = true
    for (const phone of phones) isSettled = (await phone.settle()) && isSettled
    // What one phone has just sent, the other one has yet to hear.
    isSettled &&= line.writes === writes
    // A phone may wait some seconds for something that never answers.
    if (!isSettled) await house.pause(tries * LONGER_EACH_TIME_MS)
  }
  const ends = []
  for (const phone of phones) ends.push(await phone.end())
  const stories: [account: string, ids: string[]][] = []
  for (const id of accounts) stories.push([id, idsIn(await ask(service, id, '/stories'))])
  const profiles: Account['profiles'] = {}
  for (const { account: id } of ends) profiles[id] = recordOf(await ask(service, id, '/me'))
  const messages: string[] = []
  for (const id of accounts) messages.push(...idsIn(await ask(service, id, '/messages')))
  return [
    ...(isSettled ? [] : ['they never come to rest']),
    ...wrongsOf(ends, { diary: account, profiles, messages, refused: line.refused }),
    ...strayStories(ends, stories),
  ]
}

/** Answers the phones over their line, and whoever directs the evening without one. */
function answersOf(service: Service, line: Line) {
  return async (request: Request): Promise<Response> => {
    const { pathname, searchParams } = new URL(request.url)
    const told = (name: string) => searchParams.get(name) ?? ''
    if (pathname === '/session') return new Response(service.familyApp.newToken(told('of')))
    if (pathname === '/way-back') return new Response(await offerWayBack(service, told('of'), told('to')))
    return lineTo(service, line)(request)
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
