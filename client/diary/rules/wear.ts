/** Medical aids that a child wears: a helmet all day, an eye patch for some hours. */

import { WEEK_MS } from '../../core/platform/spans'
import { diaryText } from '../texts'
import { inOrder, type Time } from './records'

export const WEAR_FORMS = ['all', 'hours'] as const
/** Worn all day, a family records the breaks; worn for some hours, it records those. */
export type WearForm = (typeof WEAR_FORMS)[number]

export const WEAR_FORM_DEFAULTS = {
  harness: 'all',
  pillow: 'all',
  helmet: 'all',
  patch: 'hours',
  glasses: 'hours',
  aids: 'hours',
  oxygen: 'all',
} as const satisfies Record<string, WearForm>
type WearThing = keyof typeof WEAR_FORM_DEFAULTS

/** No mark is longer. */
export const WEAR_MARK_MAX_MS = WEEK_MS

export type WornItem = {
  /** One of the things that the diary knows, or the family's own name for another. */
  item: string
  form: WearForm
  goalH?: number | null
  since?: Time
  until?: Time
}
type Worn = readonly WornItem[] | null | undefined

type WearMark = { id?: string; at?: Time; name?: string | null; durationMs?: number | null }

export const isWearThing = (item: string): item is WearThing => Object.hasOwn(WEAR_FORM_DEFAULTS, item)

export const activeWear = <Item extends { until?: unknown }>(
  worn: readonly Item[] | null | undefined,
): Item[] => (worn ?? []).filter(({ until }) => !until)

/** The mark that goes on, if the item's newest one does. */
export function openWear<Mark extends WearMark>(marks: readonly Mark[], item: string): Mark | undefined {
  const newest = inOrder(
    marks.filter(({ name }) => name === item),
    ({ at }) => at,
  ).at(-1)
  return newest && newest.durationMs == null ? newest : undefined
}

export const wearThingLabel = (lang: string, item: string): string =>
  isWearThing(item) ? diaryText(lang, `wear.thing.${item}`) : item

export function wearForm(item: string, worn: Worn): WearForm {
  const own = worn?.find((entry) => entry.item === item)
  return own?.form ?? (isWearThing(item) ? WEAR_FORM_DEFAULTS[item] : 'hours')
}

export const wearMarkLabel = (lang: string, item: string, worn: Worn): string =>
  `${wearThingLabel(lang, item)} · ${diaryText(lang, wearForm(item, worn) === 'all' ? 'wear.break' : 'wear.worn')}`
