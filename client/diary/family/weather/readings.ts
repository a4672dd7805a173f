/** The weather where the family is, as the screen that fetches it has left it on the phone. */

import * as z from 'zod/mini'
import { listOf, parseJson } from '../../../core/platform/outside'
import { HOUR_MS } from '../../../core/platform/spans'
import { readChoice, safeGet, safeRemove } from '../../../core/platform/storage'
import { createNotifier } from '../../../core/platform/store'
import { isWeatherFresh, SKIES } from '../../rules/weatherFeel'
import { onFamilyLeft } from '../familyWork'

const CURRENT_MS = 3 * HOUR_MS
const MOST_PLACES = 5

const MODES = ['1', 'off', 'nogeo'] as const
/** By the phone's own place, not at all, or by the first place of the family's list. */
type WeatherMode = (typeof MODES)[number]

const place = z.object({ id: z.number(), name: z.string(), cc: z.string(), lat: z.number(), lon: z.number() })
type Place = z.infer<typeof place>

/** What of a reading can be done without must not cost the rest of it. */
const lenient = <Schema extends z.core.$ZodType>(schema: Schema) => z.catch(z.nullish(schema), null)
const values = {
  /** °C */
  c: z.number(),
  w: lenient(z.enum(SKIES)),
  wind: lenient(z.number()),
  rh: lenient(z.number()),
  uv: lenient(z.number()),
}
const hour = z.object({ ...values, t: z.string(), p: lenient(z.number()) })
const reading = z.object({
  ...values,
  at: z.number(),
  observedAt: lenient(z.number()),
  expiresAt: z.nullish(z.number()),
  source: lenient(z.string()),
  hours: lenient(z.array(lenient(hour))),
})
type Hour = z.infer<typeof hour>
export type StoredWeather = Omit<z.infer<typeof reading>, 'hours'> & { hours: Hour[] }

export const readPlaces = (): Place[] =>
  listOf(parseJson(safeGet('nuvika.places')))
    .flatMap((stored) => z.safeParse(place, stored).data ?? [])
    .slice(0, MOST_PLACES)

/** Nothing for a reading that nobody may use any more; it is removed. */
function readWeather(key: string): StoredWeather | undefined {
  const { data } = z.safeParse(reading, parseJson(safeGet(key)))
  if (!data) return undefined
  if (!isWeatherFresh({ ...data, hours: [] }, Date.now())) {
    safeRemove(key)
    return undefined
  }
  return { ...data, hours: (data.hours ?? []).flatMap((one) => one ?? []) }
}

export const readPlaceWeather = (placeId: number) => readWeather(`nuvika.weather.place.${placeId}`)
export const deviceWeather = () => readWeather('nuvika.weather.now')
export const weatherMode = (): WeatherMode | undefined => readChoice('nuvika.weather.on', MODES)

export function pickWeather(
  mode: WeatherMode | undefined,
  device: StoredWeather | undefined,
  [firstPlace]: readonly (StoredWeather | undefined)[],
  now: number,
  maxAgeMs = CURRENT_MS,
): StoredWeather | undefined {
  const found = { '1': device, nogeo: firstPlace, off: undefined }[mode ?? 'off']
  return found && isWeatherFresh({ ...found }, now) && now - found.at < maxAgeMs ? found : undefined
}

// ---- What is known in this run of the app ----

/** To be told by whoever writes the weather or the places. */
export const weatherChanges = createNotifier()

type Known = { mode?: WeatherMode; device?: StoredWeather; places: (StoredWeather | undefined)[] }
let known: Known | undefined
weatherChanges.on(() => {
  known = undefined
})
// The places are the family's own.
onFamilyLeft(weatherChanges.notify)

function knownWeather(): Known {
  known ??= {
    mode: weatherMode(),
    device: deviceWeather(),
    places: readPlaces()
      .slice(0, 1)
      .map(({ id }) => readPlaceWeather(id)),
  }
  return known
}

export function currentWeather(now = Date.now(), maxAgeMs = CURRENT_MS): StoredWeather | undefined {
  const { mode, device, places } = knownWeather()
  return pickWeather(mode, device, places, now, maxAgeMs)
}

/** However old it is: the widget shows it with its time. */
export const lastWeather = (now = Date.now()) => currentWeather(now, Number.POSITIVE_INFINITY)
