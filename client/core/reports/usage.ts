import { localDayKey } from '../platform/localDay'
import { DAY_MS } from '../platform/spans'
import { safeGet, safeSet } from '../platform/storage'
import { adsEvent } from './ads'
import { funnelDaily, funnelEvent, funnelOnce } from './funnel'

const LAST_VISIT = 'stories.dailyDay'
const FIRST_VISIT = 'stories.dailyFirst'
const COMEBACKS = 'stories.dailyBack'
const WELCOME_DONE = 'stories.welDone'

const COMEBACK_DAYS = [1, 7, 14, 30]

/** The story of the day was opened: counts the day, and how long after the first one it comes. */
export function dailyVisit(): void {
  const today = localDayKey()
  if (safeGet(LAST_VISIT) === today) return
  safeSet(LAST_VISIT, today)
  funnelEvent('st-daily')

  const first = safeGet(FIRST_VISIT)
  if (!first) {
    safeSet(FIRST_VISIT, today)
    funnelEvent('st-daily-first')
    return
  }
  const days = Math.round((Date.parse(today) - Date.parse(first)) / DAY_MS)
  const counted = (safeGet(COMEBACKS) ?? '').split(',').filter(Boolean)
  const reached = COMEBACK_DAYS.filter((mark) => days >= mark && !counted.includes(String(mark)))
  for (const mark of reached) funnelEvent(`st-back-d${mark}`)
  if (reached.length > 0) safeSet(COMEBACKS, [...counted, ...reached].join(','))
}

export function launchEvent(): void {
  funnelDaily('st-launch')
  funnelOnce('st-app-first')
}

/** A step of the welcome: `start`, `cover`, `kid`, `likes`, `skip`, `skip-kid`, `skip-likes` or `done`. */
export function welcomeEvent(step: string): void {
  funnelOnce(`st-wel-${step}`)
  if (step !== 'done') return
  safeSet(WELCOME_DONE, '1')
  adsEvent('welcome_done')
}

/** What a family does first once the welcome is over: `open`, `listen` or `end`. */
export function firstActionEvent(action: string): void {
  if (safeGet(WELCOME_DONE) !== null) funnelOnce(`st-first-${action}`)
}

/** A step of ordering a story: `open`, `ready` or `end`. */
export const orderEvent = (step: string) => funnelEvent(`st-order-${step}`)

/** A step of recording a voice: `open` or `fail`. */
export const voiceEvent = (step: string) => funnelEvent(`st-voice-${step}`)
