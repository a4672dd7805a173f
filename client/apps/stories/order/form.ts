/** What a parent has chosen and typed for a story of their own. */

import type { Language } from '../../../../shared/i18n/languages'
import { isRecord } from '../../../core/platform/outside'
import type { KidRole } from '../content/vocabulary'
import type { OrderStart, Tries } from './props'

export type OrderForm = {
  /** Cast ids, in the order in which they were chosen. */
  heroes: string[]
  place: string | null
  minutes: number
  /** The teller, or the hero whose recorded voice reads. */
  voice: string
  style: string
  /** An idea of one's own, or the label of a worry. */
  wish: string
  /** The label of a topic. */
  theme: string
  lang: Language
  /** The story that is continued. */
  serial: string | null
  world: OrderStart['world'] | null
  kidName: string
  kidRole: KidRole
  /** The heroes of the continued tale who stay at home. */
  taleOff: string[]
}

/** A form that was left, with what its orders have done so far. */
export type KeptForm = {
  form: OrderForm
  tries: Tries
  /** Whom the form knew: who is there later was made for it. */
  known?: string[]
  /** Why there is no story. */
  error?: string
}

const TEXTS = ['voice', 'style', 'wish', 'theme', 'lang', 'kidName', 'kidRole'] as const

export const isForm = (stored: unknown): stored is OrderForm =>
  isRecord(stored) &&
  TEXTS.every((field) => typeof stored[field] === 'string') &&
  Array.isArray(stored.heroes) &&
  Array.isArray(stored.taleOff)

export const isKeptForm = (stored: unknown): stored is KeptForm =>
  isRecord(stored) && isForm(stored.form) && isRecord(stored.tries)

/** Whether two forms ask for the very same story. */
export const isSameForm = (one: OrderForm, other: OrderForm): boolean => printOf(one) === printOf(other)

const printOf = (form: OrderForm) => JSON.stringify(Object.entries(form).sort())
