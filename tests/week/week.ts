/** Lives through the family's week on a pretend phone, and tells moment by moment what the phone did. */

import type { Page } from 'playwright'
import { createService } from '../../service/service'
import { openOwnPage } from '../ownPage'
import { createPhone, type Phone } from '../phone/phone'
import { familyWeek, type Moment } from './family'

const ZONE = 'Europe/Berlin'

export type Told = Moment & {
  /** What rang since the moment before, each with its time. */
  rang: string[]
  /** What waits to ring, soonest first. */
  waits: string[]
  lock: string[]
  widget: Record<string, unknown>
}

/** The page without screens, in a browser in Berlin with a pretend phone around it. */
export async function openWeek(platform: 'ios' | 'android') {
  const { url, browser, close } = await openOwnPage('week', createService())
  const context = await browser.newContext({ timezoneId: ZONE, locale: 'en-GB' })
  const phone = createPhone(platform)
  await phone.wrap(context)
  const complaints: string[] = []
  return {
    phone,
    context,
    complaints,
    async openPage() {
      const page = await context.newPage()
      page.on('console', (message) => message.type() === 'error' && complaints.push(message.text()))
      page.on('pageerror', (error) => complaints.push(String(error)))
      await page.goto(url)
      return page
    },
    close,
  }
}

export async function liveWeek(platform: 'ios' | 'android', tell = (_: Told) => {}) {
  // The pretend phone is in Berlin, too.
  process.env.TZ = ZONE
  const { phone, context, complaints, openPage, close } = await openWeek(platform)
  let page: Page | undefined
  const week: Told[] = []
  try {
    for (const moment of familyWeek()) {
      const now = new Date(moment.at).getTime()
      const heard = phone.notices.rang.length
      phone.notices.now = () => now
      await context.clock.setFixedTime(now)
      if (moment.isKilled) {
        await page?.close()
        page = undefined
      }
      moment.taps?.(phone)
      if (moment.opens || moment.writes || moment.leaves) {
        page ??= await openPage()
        await live(page, moment)
      }
      const told = { ...moment, ...tellOf(phone, heard) }
      week.push(told)
      tell(told)
    }
    return { week, phone, complaints }
  } finally {
    await close()
  }
}

const live = (page: Page, { settings = {}, writes = [], opens, leaves }: Moment) =>
  page.evaluate(
    async ([values, written, childId, isLeaving]) => {
      window.week.settings(values)
      for (const write of written) await window.week.write(...write)
      if (childId) await window.week.open(childId)
      if (isLeaving) await window.week.leave()
    },
    [settings, writes, opens, leaves] as const,
  )

const clock = new Intl.DateTimeFormat('en-GB', {
  weekday: 'short',
  day: 'numeric',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
  timeZone: ZONE,
})
export const timeOf = (at: number | string) => clock.format(new Date(at)).replaceAll(',', '')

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
