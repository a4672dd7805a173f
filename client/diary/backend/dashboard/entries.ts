/** What the dashboard looks at: a child's entries, each store read once, and when it is asked for. */

import type { Kind } from '../../../core/storage/diary'
import { isoOf } from '../../rules/records'
import type { Baby } from '../baby'
import type { Diary } from '../draft'
import { rowsOfBaby } from '../rows'
import { dated } from './dated'

/** Forecasts rest on the entries of these days. */
export const FORECAST_MS = 1_209_600_000

export type Moment = {
  now: number
  /** When today began for whoever asks; nothing when they don't tell. */
  today: number | undefined
}

export type Entries = Awaited<ReturnType<typeof entriesOf>>

export async function entriesOf(diary: Diary, baby: Baby) {
  const byAt = async <K extends Kind>(kind: K) => dated(await rowsOfBaby(diary, kind, baby), ({ at }) => at)
  const [
    feedings,
    diapers,
    weights,
    marks,
    portions,
    solids,
    health,
    pumpings,
    vaccinations,
    visits,
    sleeps,
  ] = await Promise.all([
    byAt('feedings'),
    byAt('diapers'),
    byAt('weights'),
    byAt('marks'),
    byAt('portions'),
    byAt('solids'),
    byAt('health'),
    byAt('pumpings'),
    rowsOfBaby(diary, 'vaccinations', baby),
    rowsOfBaby(diary, 'visits', baby),
    diary.all('sleeps'),
  ])
  const ownSleeps = sleeps.filter(({ babyId }) => babyId === baby.id)
  return {
    ...{ feedings, diapers, weights, marks, portions, solids, health, pumpings, vaccinations, visits },
    sleeps: dated(ownSleeps, ({ startedAt }) => startedAt),
    /** The ids of all children that sleep now. */
    asleep: new Set(sleeps.filter(({ endedAt }) => !endedAt).map(({ babyId }) => babyId)),
  }
}

/** A guess as it is told: both of its times, or none. */
export function guessText({ at, guess }: { at: number; guess: number }) {
  const [atText, guessText] = [isoOf(at), isoOf(guess)]
  return atText && guessText ? { at: atText, guess: guessText } : null
}
