/** What a baby's own past says about how long something takes: the same time of day and the last days weigh most. */

import { DAY_MS, HOUR_MS } from '../../core/platform/spans'
import { zoneOffsetMs } from './zoneTime'

const LONGEST_AGE_MS = 14 * DAY_MS
const AGE_WEIGHT_MS = 7 * DAY_MS
const HOUR_WEIGHT = 8
const PRIOR_WEIGHT = 0.5
const LEAST_SAMPLES = 3

export type Sample = {
  /** When it began. */
  at: number
  ms: number
}
/** The typical length, and the range that most lengths lie in. */
export type Estimate = { ms: number; lo: number; hi: number }

/** How hours of the day are told: from a midnight of whoever asks, in their zone. */
export type DayClock = {
  /** Without it, all hours of the day count alike. */
  origin?: number | null
  tz?: string | null
}

type Options = DayClock & {
  /** What is usual for any baby. */
  prior?: number | null
  /** How long it has taken so far. */
  elapsed?: number
}

/** None while there are too few samples, and nothing usual to start from. */
export function intervalEstimate(
  samples: readonly Sample[],
  at: number,
  { prior, elapsed = 0, origin, tz }: Options = {},
): Estimate | null {
  const weightOf = (sample: Sample) => {
    const hours = origin == null ? 0 : hoursApart(sample.at, at, tz)
    return Math.exp((sample.at - at) / AGE_WEIGHT_MS - hours ** 2 / HOUR_WEIGHT)
  }
  const values = samples
    .filter((sample) => sample.at <= at && sample.at >= at - LONGEST_AGE_MS && sample.ms > elapsed)
    .map((sample) => ({ ms: sample.ms, weight: weightOf(sample) }))
  if (prior && prior > elapsed) values.push({ ms: prior, weight: PRIOR_WEIGHT })
  else if (values.length < LEAST_SAMPLES) return null

  values.sort((a, b) => a.ms - b.ms)
  const total = values.reduce((sum, { weight }) => sum + weight, 0)
  if (!(total > 0)) return null
  const quantile = (share: number) => {
    let sum = 0
    const reached = values.find(({ weight }) => {
      sum += weight
      return sum >= total * share
    })
    return (reached ?? values.at(-1))?.ms ?? 0
  }
  return { ms: quantile(0.5), lo: quantile(0.15), hi: quantile(0.85) }
}

/** The value in the middle, or between the two there; 0 without any. */
export function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b)
  const [lower = 0, upper = 0] = [sorted[(sorted.length - 1) >> 1], sorted[sorted.length >> 1]]
  return (lower + upper) / 2
}

/** Hours since the origin's time of day, from 0 up to 24. */
export function hourOfDay(instant: number, origin: number, zone?: string | null): number {
  const passed = instant + zoneOffsetMs(instant, zone) - (origin + zoneOffsetMs(origin, zone))
  return (((passed % DAY_MS) + DAY_MS) % DAY_MS) / HOUR_MS
}

/** How far apart two moments are on a clock's face, the short way round. */
export function hoursApart(a: number, b: number, zone?: string | null): number {
  const hours = hourOfDay(a, b, zone)
  return Math.min(hours, 24 - hours)
}
