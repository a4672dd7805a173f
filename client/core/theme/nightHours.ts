import { safeGet } from '../platform/storage'

/** The hours in which `auto` is dark, from the first one to the one that ends them. */
export type NightHours = readonly [from: number, to: number]

export const NIGHT_HOURS_KEY = 'nuvika.nightHours'
const USUAL_NIGHT: NightHours = [21, 6]

let parsed: { text: string | null; hours: NightHours } | undefined

export function readNightHours(): NightHours {
  const text = safeGet(NIGHT_HOURS_KEY)
  if (parsed?.text !== text) parsed = { text, hours: parse(text) }
  return parsed.hours
}

function parse(text: string | null): NightHours {
  const [, from, to] = /^(\d{1,2})-(\d{1,2})$/.exec(text ?? '') ?? []
  const hours: NightHours = [Number(from ?? Number.NaN), Number(to ?? Number.NaN)]
  return areNightHours(hours) ? hours : USUAL_NIGHT
}

export const areNightHours = ([from, to]: NightHours) => isHour(from) && isHour(to) && from !== to

const isHour = (value: number) => Number.isInteger(value) && value >= 0 && value <= 23

export const isUsualNight = ([from, to]: NightHours) => from === USUAL_NIGHT[0] && to === USUAL_NIGHT[1]

/** A night whose end lies before its beginning runs past midnight. */
export function isNightHour(hour: number, [from, to]: NightHours): boolean {
  if (from > to) return hour >= from || hour < to
  return hour >= from && hour < to
}
