/** What the family wants to be reminded of, as its settings hold it. */

import { parseJson, recordOf } from '../../../core/platform/outside'
import { safeGet } from '../../../core/platform/storage'
import { type GrowthCheckPrefs, readGrowthCheckPrefs } from '../growth/checks'

/** For the feeding that a reminder counts from: its time, and when the next one was first expected. */
export type FeedPins = Readonly<Record<string, { last: number; at: number }>>
/** For the nap that a bedtime counts from: its end, and the bedtime that was first expected. */
export type BedPins = Readonly<Record<string, { woke: number; bed: number }>>
type ClothesSoon = { item: string; size: string; until: string }

export type NotifySettings = {
  feedIntervalMin: number | null
  snoozeUntil: number | null
  reminders: GrowthCheckPrefs
  monthly: boolean
  /** By the id of an entry, until when nobody wants to be asked whether it still runs. */
  askSnooze: Readonly<Record<string, number>>
  clothes: boolean
  clothesSoon: ClothesSoon | null
  feedLeadMin: number | null
  feedNight: boolean
  feedPin: FeedPins
  bedLeadMin: number | null
  bedNight: boolean
  bedPin: BedPins
  diaperMin: number | null
  diaperNight: boolean
}

export const FEED_PINS = 'nuvika.notify.feedPin'
export const BED_PINS = 'nuvika.notify.bedPin'

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value)

function numberIn(key: string, isSound: (value: number) => boolean): number | null {
  const text = safeGet(key)
  const value = text?.trim() ? Number(text) : Number.NaN
  return Number.isFinite(value) && isSound(value) ? value : null
}
const positiveIn = (key: string) => numberIn(key, (value) => value > 0)
const leadIn = (key: string) => numberIn(key, (value) => value >= 0)
const isOn = (key: string) => safeGet(key) === 'on'

/** The sound entries of a stored record. */
function entriesIn<Value>(key: string, read: (value: unknown) => Value | undefined): Record<string, Value> {
  const stored = Object.entries(recordOf(parseJson(safeGet(key))))
  return Object.fromEntries(
    stored.flatMap(([id, value]) => {
      const sound = read(value)
      return sound === undefined ? [] : [[id, sound]]
    }),
  )
}

function clothesSoon(): ClothesSoon | null {
  const { item, size, until } = recordOf(parseJson(safeGet('nuvika.clothesSoon')))
  const isSound = typeof item === 'string' && typeof size === 'string' && typeof until === 'string'
  return isSound && !Number.isNaN(Date.parse(until)) ? { item, size, until } : null
}

export const readNotifySettings = (): NotifySettings => ({
  feedIntervalMin: positiveIn('nuvika.notify.feed'),
  snoozeUntil: positiveIn('nuvika.notify.snooze'),
  reminders: readGrowthCheckPrefs(),
  monthly: isOn('nuvika.notify.month'),
  askSnooze: entriesIn('nuvika.askSnooze', (until) => (isNumber(until) ? until : undefined)),
  clothes: safeGet('nuvika.notify.clothes') !== 'off',
  clothesSoon: clothesSoon(),
  feedLeadMin: leadIn('nuvika.notify.feedLead'),
  feedNight: isOn('nuvika.notify.feedNight'),
  feedPin: entriesIn(FEED_PINS, (pin) => {
    const { last, at } = recordOf(pin)
    return isNumber(last) && isNumber(at) ? { last, at } : undefined
  }),
  bedLeadMin: leadIn('nuvika.notify.bed'),
  bedNight: isOn('nuvika.notify.bedNight'),
  bedPin: entriesIn(BED_PINS, (pin) => {
    const { woke, bed } = recordOf(pin)
    return isNumber(woke) && isNumber(bed) ? { woke, bed } : undefined
  }),
  diaperMin: positiveIn('nuvika.notify.diaper'),
  diaperNight: isOn('nuvika.notify.diaperNight'),
})
