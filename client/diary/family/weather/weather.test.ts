/*
 * Checks the path from stored readings to what a parent sees: which weather is used, how degrees
 * and wind are written, what clothes are advised, and when a walk is asked about. The tests talk
 * to the code through storage keys, so they write a key and then call the reader. The weather is
 * remembered between calls, so a changed key counts only after weatherChanges.notify().
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { TestStorage } from '../../../../tests/phone/nodeShell'
import { HOUR_MS } from '../../../core/platform/spans'

// Static imports would be evaluated before this stub, so the modules that use storage are imported
// dynamically below it.
vi.stubGlobal('localStorage', new TestStorage())
const { safeGet, safeSet, safeRemove } = await import('../../../core/platform/storage')
const { adviceInput, walkPrefs } = await import('./advice')
const { degreesText, weatherCard, windText } = await import('./card')
const { currentWeather, lastWeather, weatherChanges } = await import('./readings')
const { askWalkFeel, outfitSeenRecently } = await import('./walkFeel')

/**
 * The real time, because readWeather compares a reading with Date.now() even when the caller
 * passes another time.
 */
const now = Date.now()
const store = (key: string, value: unknown) => safeSet(key, JSON.stringify(value))
const calm = { feel: 12, chill: 12, heat: 12, wet: 'dry', uv: 0, wind: 0 } as const

beforeEach(() => {
  store('nuvika.weather.now', { c: 3, at: now, w: 'rain' })
  // The first entry has no numeric id and is dropped, which makes place 7 the first of the list.
  store('nuvika.places', [{ id: 'Oslo' }, { id: 7, name: 'Omsk', cc: 'ru', lat: 55, lon: 73 }])
  store('nuvika.weather.place.7', { c: -9, at: now })
  safeSet('nuvika.weather.on', '1')
  weatherChanges.notify()
})

describe('the weather', () => {
  it('is that of the phone, or of the first place, or nobody wants it', () => {
    const degrees = (mode: string) => {
      safeSet('nuvika.weather.on', mode)
      weatherChanges.notify()
      return currentWeather()?.c
    }
    expect(['1', 'nogeo', 'off', 'later'].map(degrees)).toEqual([3, -9, undefined, undefined])
    // The reading of place 7 is still stored, but without the list nothing leads to it.
    safeRemove('nuvika.places')
    expect(degrees('nogeo')).toBeUndefined()
  })

  it('is shown when it is old, but not used; what must not be used any more is removed', () => {
    // Gives the degrees to be used, the degrees to be shown, and whether the reading is still
    // stored.
    const read = (stored: object) => {
      store('nuvika.weather.now', { c: 3, ...stored })
      weatherChanges.notify()
      return [currentWeather(now)?.c, lastWeather(now)?.c, safeGet('nuvika.weather.now') !== null]
    }
    expect(read({ at: now - 3 * HOUR_MS + 60_000 })).toEqual([3, 3, true])
    // The age must be less than three hours, so exactly three is already too old to use.
    expect(read({ at: now - 3 * HOUR_MS })).toEqual([undefined, 3, true])
    expect(read({ at: now, source: 'weatherapi' })).toEqual([undefined, undefined, false])
    expect(read({ at: now, expiresAt: now - 1 })).toEqual([undefined, undefined, false])
    // A reading that doesn't fit the schema is passed over before the step that removes stale
    // ones, so it stays.
    expect(read({ at: 'today' })).toEqual([undefined, undefined, true])
  })

  it.each([
    [5, 'metric', '+5°'],
    [-0.4, 'metric', '0°'],
    [-12, 'metric', '-12°'],
    [20, 'us', '68°'],
    [Number.NaN, 'metric', '0°'],
  ])('%s °C in units %s is %s', (celsius, units, text) => {
    expect(degreesText(celsius, units, 'en')).toBe(text)
  })

  it.each([
    ['fi', 'metric', '5\u00a0m/s'],
    ['de', 'metric', '18\u00a0km/h'],
    ['en', 'us', '11\u00a0mph'],
  ])('in %s with units %s a wind blows at %s', (lang, units, text) => {
    expect(windText(5, units, lang)).toBe(text)
  })
})

describe('what to wear', () => {
  const advise = (
    months: number,
    clothes: { id: string; item: string; hands?: boolean }[] = [],
    lang = 'ru',
  ) => adviceInput(calm, months, walkPrefs('mia'), { clothes, lang })

  it('goes by what the child of that age can do', () => {
    // At 10 months running becomes sitting; the unknown "ages" and "moon" give way to "mid" and to
    // nothing.
    store('nuvika.outfit.mia', { act: 'run', dur: 'ages', extra: ['nap', 'moon'] })
    expect(advise(10)).toMatchObject({
      act: 'sit',
      extra: ['nap'],
      hands: 'cuffs',
      i: { dur: 'mid', cuffs: true },
    })
    expect(advise(30)).toMatchObject({ act: 'run', hands: 'mittens' })
  })

  it('follows what the family owns, unless it owns both', () => {
    const dickey = { id: 'a', item: 'dickey' }
    expect(advise(30, [dickey]).i.alt).toEqual({ neck: 1 })
    expect(advise(30, [dickey, { id: 'b', item: 'snood' }]).i.alt).toBeUndefined()
    expect(advise(30, [{ id: 'c', item: 'tights' }], 'en').i.alt).toEqual({ legs: 0 })
    expect(advise(30, [{ id: 'd', item: 'overallDemi', hands: true }]).i.cuffs).toEqual(['overallDemi'])
  })

  it('shows a garment of the family’s own where there is a picture of it', () => {
    const weather = currentWeather()
    if (!weather) throw new Error('no weather')
    // Only the hat has both a photo and a mask; the socks lack the mask and stay a drawing.
    const clothes = [
      { id: 'hat', item: 'hatDemi', photoId: 'photo', maskId: 'mask' },
      { id: 'socks', item: 'socks', photoId: 'photo' },
    ]
    const baby = { id: 'leo', birthDate: new Date(now - 900 * 24 * HOUR_MS).toISOString().slice(0, 10) }
    // The hours start 1.5 hours ago, so that now falls in the middle of the second one.
    const hours = Array.from({ length: 6 }, (_, hour) => ({
      ...{ c: hour, w: null, wind: null, rh: null, uv: null, p: null },
      t: new Date(now + (hour - 1.5) * HOUR_MS).toISOString(),
    }))
    const card = weatherCard({ ...weather, hours }, baby, 'en', 'metric', now, {
      ...{ clothes, bias: 0 },
      fit: () => undefined,
    })
    expect(card.items).toContainEqual({ id: 'hatDemi', own: 'hat' })
    expect(card.items).toContainEqual({ id: 'socks' })
    // The first hour is over; the fourth that isn't has 4 °C.
    expect(card.later?.at).toBe(now + 2.5 * HOUR_MS)
  })
})

it('asks how warm a walk was only when somebody had looked up what to wear', () => {
  const walk = { id: 'walk', at: new Date(now - HOUR_MS).toISOString() }
  askWalkFeel(walk, 'mia', now)
  expect(safeGet('nuvika.walkFeel.ask')).toBeNull()
  // Until this key is set, Number(null) gives 0, which doesn't count as seen.
  safeSet('nuvika.outfit.seenAt', String(now - 2 * HOUR_MS))
  askWalkFeel(walk, 'mia', now)
  expect(JSON.parse(safeGet('nuvika.walkFeel.ask') ?? '')).toMatchObject({
    walkId: 'walk',
    durMin: 60,
    feel: 3,
  })
  // By then the outfit was seen 32 hours ago, more than the one day allowed.
  expect(outfitSeenRecently(now + 30 * HOUR_MS)).toBe(false)
})
