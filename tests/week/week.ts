/** Lives through the family's week on a pretend phone, and tells moment by moment what the phone did. */

import type { Page } from 'playwright'
import { createService, type Service } from '../../service/service'
import { openOwnPage } from '../ownPage'
import { createPhone, type Phone } from '../phone/phone'
import { familyWeek, type Moment, type Week, type Write } from './family'

export const WEEKS = [
  { zone: 'Europe/Berlin', from: '2027-03-25' },
  { zone: 'Europe/Berlin', from: '2027-10-28' },
  // Neither has whole hours; one of them changes its clocks.
  { zone: 'Asia/Kolkata', from: '2027-03-25' },
  { zone: 'Pacific/Chatham', from: '2027-04-01' },
  { zone: 'Pacific/Chatham', from: '2027-09-23' },
] as const satisfies Week[]

/** How long a parent looks at the app before the phone is put away. */
const LOOK_MS = 3_000
/** A phone to which nobody has said anything for so long has heard everything. */
const QUIET_MS = 1_200

export type Told = Moment & {
  /** What rang since the moment before, each with its time. */
  rang: string[]
  /** What waits to ring, soonest first. */
  waits: string[]
  lock: string[]
  widget: Record<string, unknown>
}

/** The page without screens, in a browser with a pretend phone around it. */
export async function openWeek(
  platform: 'ios' | 'android',
  zone = 'Europe/Berlin',
  service = createService(),
) {
  const { url, browser, close } = await openOwnPage('week', service)
  const context = await browser.newContext({ timezoneId: zone, locale: 'en-GB' })
  const phone = createPhone(platform)
  await phone.wrap(context)
  const complaints: string[] = []
  return {
    phone,
    context,
    complaints,
    /** With the diary of an account, or with one that lives on the phone alone. */
    async openPage(account = '') {
      const page = await context.newPage()
      page.on('console', (message) => {
        // What a line does to a request is no fault of the page.
        const isOfPage = message.type() === 'error' && !message.text().startsWith('Failed to load resource')
        if (isOfPage) complaints.push(message.text())
      })
      page.on('pageerror', (error) => complaints.push(String(error)))
      await page.goto(`${url}/?account=${account}`)
      return page
    },
    close,
  }
}

export type LivedWeek = { week: Told[]; phone: Phone; complaints: string[] }

export async function liveWeek(
  platform: 'ios' | 'android',
  { zone, from }: Week = WEEKS[0],
  tell = (_: Told) => {},
): Promise<LivedWeek> {
  // The pretend phone and the service are there, too.
  process.env.TZ = zone
  let now = 0
  const service = withClock(createService({ now: () => now }), () => now)
  const { familyApp, faults } = service
  const account = familyApp.openAccount({ children: [], shared: true })
  const other = familyApp.invite(account.id)
  const { phone, context, complaints, openPage, close } = await openWeek(platform, zone, service)
  phone.notices.now = () => now
  let page: Page | undefined
  const week: Told[] = []
  try {
    for (const moment of familyWeek({ zone, from })) {
      now = new Date(moment.at).getTime()
      const heard = phone.notices.rang.length
      await context.clock.setFixedTime(now)
      if (moment.isKilled) {
        await page?.close()
        page = undefined
      }
      moment.taps?.(phone)
      for (const write of moment.others ?? []) await writeElsewhere(service, other.token, write)
      if (moment.isSilent) faults.set({ kind: 'blocked' })
      if (moment.opens || moment.writes || moment.isPaused !== undefined || moment.leaves) {
        page ??= await openPage(account.token)
        const living = live(page, moment)
        if (moment.isSilent) await Promise.race([living.catch(() => {}), pause(LOOK_MS)])
        else await living
        if (!moment.isSilent) await untilQuiet(phone)
      }
      const told = { ...moment, ...tellOf(phone, heard) }
      week.push(told)
      tell(told)
      faults.reset()
    }
    return { week, phone, complaints }
  } finally {
    await close()
  }
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

async function untilQuiet({ calls }: Phone) {
  let heard: number
  do {
    heard = calls.length
    await pause(QUIET_MS)
  } while (calls.length > heard)
}

/** Answers tell the family's time: phones compare their clocks with it. */
const withClock = (service: Service, now: () => number): Service => ({
  ...service,
  async respond(request) {
    const answer = await service.respond(request)
    answer.headers.set('Date', new Date(now()).toUTCString())
    return answer
  },
})

async function writeElsewhere(service: Service, token: string, [method, path, body]: Write) {
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const request = new Request(`http://service/api${path}`, { method, headers, body: JSON.stringify(body) })
  const answer = await service.respond(request)
  if (!answer.ok) throw new Error(`${method} ${path}: ${answer.status}`)
}

const live = (page: Page, { settings = {}, writes = [], isPaused, opens, leaves }: Moment) =>
  page.evaluate(
    async ([values, written, pauses, childId, isLeaving]) => {
      window.week.settings(values)
      for (const write of written) await window.week.write(...write)
      if (pauses !== undefined) await window.week.pause(pauses)
      if (childId) await window.week.open(childId)
      if (isLeaving) await window.week.leave()
    },
    [settings, writes, isPaused, opens, leaves] as const,
  )

/** In the zone of the family: `TZ` is set to it. */
export const timeOf = (at: number | string) =>
  new Date(at)
    .toLocaleString('en-GB', {
      ...{ weekday: 'short', day: 'numeric', month: 'short' },
      ...{ hour: '2-digit', minute: '2-digit' },
    })
    .replaceAll(',', '')

function tellOf(phone: Phone, heard: number): Omit<Told, keyof Moment> {
  const { notices, widget } = phone
  const waits = notices.waiting().map(({ notice, rings }) => `${timeOf(rings)} ${line(notice)}`)
  const rang = notices.rang.slice(heard).map(({ notice, at }) => `${timeOf(at)} ${line(notice)}`)
  const lock = [...widget.live].map(([kind, { title, subtitle, body }]) =>
    [`${kind}:`, title, subtitle ?? body].filter(Boolean).join(' ').replaceAll('\n', ', '),
  )
  return { rang, waits, lock, widget: widget.snapshot() ?? {} }
}

const line = ({ title, body }: { title: string; body: string }) => [title, body].filter(Boolean).join(': ')
