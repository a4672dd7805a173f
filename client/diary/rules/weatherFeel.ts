/** How warm the weather feels, now and over a walk. */

import { HOUR_MS, MINUTE_MS } from '../../core/platform/spans'

export const SKIES = ['clear', 'clouds', 'fog', 'rain', 'snow'] as const
type Sky = (typeof SKIES)[number]

type WeatherValues = {
  c: number
  w?: Sky | null
  wind?: number | null
  rh?: number | null
  uv?: number | null
}

/** `t` is when the hour begins, `p` how probable rain or snow is, from 0 to 1. */
export type WeatherHour = WeatherValues & { t: string; p?: number | null }

/** Temperatures in °C, wind in m/s, humidity in %. */
export type WeatherReading = WeatherValues & {
  hours?: WeatherHour[]
  /** In ms; the reading must not be used from then on. */
  expiresAt?: number | null
  source?: string | null
}

export const WALK_DURATIONS = ['short', 'mid', 'long'] as const
export type WalkDuration = (typeof WALK_DURATIONS)[number]

const WALK_MINUTES: Readonly<Record<WalkDuration, number>> = { short: 30, mid: 90, long: 150 }

/** The hardest that a walk may bring. */
export type WalkWeather = {
  feel: number
  chill: number
  heat: number
  wet: 'rain' | 'snow' | 'dry'
  uv: number
  wind: number
}

const KMH_PER_MS = 3.6
const CALM_KMH = 4.8

/** Warmer air than `limit` is taken as it is. */
export function windChill(temp: number, wind: number, limit = 10): number {
  const kmh = wind * KMH_PER_MS
  if (temp > limit || kmh <= CALM_KMH) return temp
  const blow = kmh ** 0.16
  return Math.min(temp, 13.12 + 0.6215 * temp - 11.37 * blow + 0.3965 * temp * blow)
}

/** The heat index of the US National Weather Service, which counts in °F. */
export function heatIndex(temp: number, rh: number): number {
  const t = (temp * 9) / 5 + 32
  const simple = 0.5 * (t + 61 + (t - 68) * 1.2 + rh * 0.094)
  const index = (simple + t) / 2 < 80 ? simple : rothfusz(t, rh)
  return ((index - 32) * 5) / 9
}

function rothfusz(t: number, rh: number): number {
  const index =
    -42.379 +
    2.04901523 * t +
    10.14333127 * rh -
    0.22475541 * t * rh -
    0.00683783 * t ** 2 -
    0.05481717 * rh ** 2 +
    0.00122874 * t ** 2 * rh +
    0.00085282 * t * rh ** 2 -
    0.00000199 * t ** 2 * rh ** 2
  if (rh < 13 && t >= 80 && t <= 112) return index - ((13 - rh) / 4) * Math.sqrt((17 - Math.abs(t - 95)) / 17)
  if (rh > 85 && t >= 80 && t <= 87) return index + ((rh - 85) / 10) * ((87 - t) / 5)
  return index
}

const CHILLY = 15

export const feelsLike = (temp: number, wind: number, rh: number): number =>
  temp <= CHILLY ? windChill(temp, wind, CHILLY) : Math.max(temp, heatIndex(temp, rh))

const LIKELY_WET = 0.1

export function walkSky(
  reading: WeatherReading,
  duration: WalkDuration,
  now: number = Date.now(),
): WalkWeather {
  const end = now + WALK_MINUTES[duration] * MINUTE_MS
  const hours = (reading.hours ?? []).filter(({ t, c }) => {
    const start = Date.parse(t)
    return Number.isFinite(c) && start + HOUR_MS > now && start < end
  })
  const points = [{ ...reading, p: 0 }, ...hours].map(({ c, w, p, ...air }) => {
    const wind = air.wind ?? 0
    const rh = air.rh ?? 70
    return {
      feel: feelsLike(c, wind, rh),
      chill: windChill(c, wind),
      heat: heatIndex(c, rh),
      isSnow: w === 'snow',
      isRain: w === 'rain' || (w !== 'snow' && (p ?? 0) >= LIKELY_WET),
      uv: air.uv ?? 0,
      wind,
    }
  })
  const dry = points.some(({ isSnow }) => isSnow) ? 'snow' : 'dry'
  return {
    feel: Math.min(...points.map(({ feel }) => feel)),
    chill: Math.min(...points.map(({ chill }) => chill)),
    heat: Math.max(...points.map(({ heat }) => heat)),
    wet: points.some(({ isRain }) => isRain) ? 'rain' : dry,
    uv: Math.max(...points.map(({ uv }) => uv)),
    wind: Math.max(...points.map(({ wind }) => wind)),
  }
}

/** This source tells until when a reading holds; without that it can't be trusted. */
const DATED_SOURCE = 'weatherapi'

export function isWeatherFresh({ source, expiresAt }: WeatherReading, now: number): boolean {
  if (expiresAt == null) return source !== DATED_SOURCE
  return Number.isFinite(expiresAt) && now < expiresAt
}
