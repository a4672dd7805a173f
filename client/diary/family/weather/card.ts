/** The widget's weather: how it is outside, and what the child should wear. */

import { intlLocaleOf } from '../../../../shared/i18n/languages'
import { HOUR_MS } from '../../../core/platform/spans'
import { formatClock, resolveUnits, toFahrenheit } from '../../../core/platform/units'
import { outfitBias } from '../../rules/outfits'
import { instantOf } from '../../rules/records'
import { bestClothes, SIZE_CHARTS, type SizeFit, sizeBasis, sizeChartFor, sizeFit } from '../../rules/sizes'
import { feelsLike, walkSky } from '../../rules/weatherFeel'
import type { OutfitSlot } from '../../tables/garments'
import { diaryText } from '../../texts'
import { cachedList } from '../answers'
import type { FamilyChild } from '../dashboard'
import { type FamilyWork, familyWork } from '../familyWork'
import { babyAgeMonths } from '../growth/percentiles'
import { savedSizeChart, sizeForecastFor } from '../growth/sizeForecast'
import { adviceInput, familyOutfit, type Garment, walkPrefs } from './advice'
import { pushClothesPictures } from './clothesPictures'
import { lastWeather, type StoredWeather } from './readings'

/** The forecast that the card adds, counted from the hour that runs. */
const LATER_HOUR = 3
/**
 * Percent, used where a reading has no humidity.
 */
const USUAL_HUMIDITY = 70

/** What is seen of a child first. */
const SLOTS: readonly OutfitSlot[] = ['outer', 'head', 'feet', 'hands', 'neck', 'body', 'legs', 'socks']

/**
 * The fit is undefined where a garment can't be judged by its size.
 */
type Wardrobe = { clothes: readonly Garment[]; fit: (row: Garment) => SizeFit | undefined; bias: number }

/**
 * Builds the whole card from what it is given plus the walk settings stored on the phone. Texts
 * come out ready to show, in the given language and units, so whoever draws the card needs no
 * formatting of its own.
 */
export function weatherCard(
  reading: StoredWeather,
  baby: FamilyChild,
  lang: string,
  units: unknown,
  now: number,
  { clothes, fit, bias }: Wardrobe,
) {
  const prefs = walkPrefs(baby.id)
  const { o: advice } = adviceInput(walkSky(reading, prefs.dur, now), babyAgeMonths(baby, now), prefs, {
    ...{ bias, clothes, lang },
    fam: familyOutfit(baby),
  })
  // Optional garments are left out. A slot missing from SLOTS would get index -1 and come before
  // all others, so a new slot needs its place in that list.
  const items = advice.wear
    .filter(({ opt }) => !opt)
    .sort((a, b) => SLOTS.indexOf(a.slot) - SLOTS.indexOf(b.slot))
    .map(({ id }) => {
      const own = bestClothes(clothes, id, fit)
      // The family's own garment is named only when it has both a photo and a mask; otherwise the
      // item stands alone.
      return own?.photoId && own.maskId ? { id, own: own.id } : { id }
    })

  const { at, observedAt, expiresAt, hours, w, wind } = reading
  const clock = (instant: number) => formatClock(instant, units, lang)
  // Hours that are over drop out, so index 0 is the hour that runs. At 14:20 the 13:00 entry is
  // gone, 14:00 comes first and index 3 is 17:00. With fewer than four hours left there is no
  // later forecast.
  const later = hours.filter(({ t }) => instantOf(t) + HOUR_MS > now)[LATER_HOUR]
  return {
    c: degreesText(reading.c, units, lang),
    feel: diaryText(lang, 'outfit.feels', { t: degreesText(feelOf(reading), units, lang) }),
    sky: w ?? null,
    skyText: w ? diaryText(lang, `outfit.sky.${w}`) : '',
    wind: windText(wind ?? 0, units, lang),
    later: later
      ? {
          at: instantOf(later.t),
          text: diaryText(lang, 'widget.wxLater', {
            time: clock(instantOf(later.t)),
            t: degreesText(later.c, units, lang),
          }),
        }
      : null,
    at: observedAt ?? at,
    ...(expiresAt != null && { expiresAt, refreshLabel: diaryText(lang, 'widget.wxRefresh') }),
    stale: diaryText(lang, 'widget.wxAt', { time: clock(observedAt ?? at) }),
    items,
  }
}

/**
 * A missing wind counts as calm.
 */
export const feelOf = ({ c, wind, rh }: StoredWeather): number =>
  feelsLike(c, wind ?? 0, rh ?? USUAL_HUMIDITY)

/** Nothing without a reading of the weather. */
export async function widgetOutfit(
  baby: FamilyChild,
  lang: string,
  units: unknown,
  now: number,
  work: FamilyWork = familyWork(),
) {
  const reading = lastWeather(now)
  if (!reading) return undefined
  const child = encodeURIComponent(baby.id)
  const [clothes, verdicts, heights] = await work.step(() =>
    Promise.all([
      cachedList<Garment>(`/clothes?baby=${child}`, now),
      cachedList<Parameters<typeof outfitBias>[0][number]>(`/walk-feels?baby=${child}`, now),
      cachedList<Parameters<typeof sizeForecastFor>[1][number]>(`/weights?limit=200&baby=${child}`, now),
    ]),
  )
  // A size chart that was chosen and saved wins over the one derived from the child's vaccine
  // calendar.
  const chart = savedSizeChart() ?? sizeChartFor(baby.vaccineCalendar)
  // A child without a recorded sex is forecast as 'm'.
  const forecast = sizeForecastFor({ ...baby, sex: baby.sex ?? 'm' }, heights, chart)
  // Judges only garments sized by height, and only with a known size and a forecast; anything else
  // stays undecided rather than unfitting.
  const fit = ({ item, sizeMm }: Garment) =>
    forecast && item && sizeMm && sizeBasis(item) === 'height'
      ? sizeFit(sizeMm, forecast, SIZE_CHARTS[chart])
      : undefined
  const card = weatherCard(reading, baby, lang, units, now, { clothes, fit, bias: outfitBias(verdicts).bias })
  // The pictures depend on the items chosen for the card, so they follow it, and the card is
  // returned only once this step is done.
  await pushClothesPictures(baby.id, card, clothes, work)
  return card
}

/**
 * The temperature unit also decides the wind's: Fahrenheit brings miles per hour.
 */
const isFahrenheit = (units: unknown) => resolveUnits(units).temp === 'f'

/**
 * Celsius carries a plus sign above zero, Fahrenheit doesn't: 3.4 becomes +3° or 38°.
 */
export function degreesText(celsius: number, units: unknown, lang: string): string {
  // Converted before it is rounded: 3.4 °C is 38.12 °F and shows 38, while rounding first would
  // give 37.
  const shown = isFahrenheit(units) ? toFahrenheit(celsius) : celsius
  const formatter = new Intl.NumberFormat(intlLocaleOf(lang), {
    maximumFractionDigits: 0,
    signDisplay: isFahrenheit(units) ? 'auto' : 'exceptZero',
  })
  // Neither -0 nor what is no number.
  return `${formatter.format(Math.round(shown) || 0)}°`
}

/** Where the wind of a forecast is told in metres a second. */
const METRE_LANGUAGES = ['ru', 'uk', 'kk', 'uz', 'fi', 'sv', 'no', 'da']
/**
 * Each factor turns metres per second into its unit: 5 becomes 11 mph, 5 m/s or 18 km/h after
 * rounding.
 */
const SPEEDS = {
  mph: { unit: 'mile-per-hour', factor: 2.23694 },
  ms: { unit: 'meter-per-second', factor: 1 },
  kmh: { unit: 'kilometer-per-hour', factor: 3.6 },
} as const

/**
 * The language picks between metres per second and kilometres per hour only when the units aren't
 * Fahrenheit. Spaces become non-breaking, so that number and unit stay on one line.
 */
export function windText(metresPerSecond: number, units: unknown, lang: string): string {
  const metric = METRE_LANGUAGES.includes(lang) ? 'ms' : 'kmh'
  const { unit, factor } = SPEEDS[isFahrenheit(units) ? 'mph' : metric]
  const options = { style: 'unit', unit, unitDisplay: 'short', maximumFractionDigits: 0 } as const
  return new Intl.NumberFormat(intlLocaleOf(lang), options)
    .format(metresPerSecond * factor)
    .replace(/\s/g, '\u00a0')
}
