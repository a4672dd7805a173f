/*
 * Checks the outfit advice and the weather arithmetic behind it with fixed inputs, so a changed
 * threshold, weight or garment order shows up as a changed result. Outfit cases pass through one
 * helper, which fills in an ordinary walk and flattens the garments into a line of text; the other
 * cases call the rules directly. Nothing is shared between cases, and the moment that counts as
 * now is passed in, so they can run in any order and at any hour.
 */
import { describe, expect, it } from 'vitest'
import { actsForAge, adviseOutfit, altGroupOf, bandOf, type OutfitRequest, outfitBias } from './outfits'
import { feelsLike, heatIndex, isWeatherFresh, walkSky, windChill } from './weatherFeel'

type Wish = Partial<Omit<OutfitRequest, 'sky'>> & Partial<OutfitRequest['sky']> & { feel: number }

/**
 * Chill and heat follow `feel` unless a case sets them, so a case about temperature alone doesn't
 * set off the warnings for wind or damp heat by accident.
 */
function advise({ feel, chill = feel, heat = feel, wet = 'dry', uv = 0, wind = 0, ...rest }: Wish) {
  const sky = { feel, chill, heat, wet, uv, wind }
  const usual = { months: 30, act: 'walk', dur: 'mid', thermo: 'normal', extra: [] } as const
  const { wear, ...advice } = adviseOutfit({ ...usual, ...rest, sky })
  // Optional garments stand in brackets, with the garment they would replace. As the text keeps
  // the order of the list, a change in sorting fails too.
  const worn = wear.map((one) => {
    const mark = one.opt ? `(${one.id}${one.for ? ` for ${one.for}` : ''})` : one.id
    return one.cuffs ? `${mark}+cuffs` : mark
  })
  return { ...advice, wear: worn.join(' ') }
}

describe('a walk outfit', () => {
  it('fits the weather, the child and the way it goes', () => {
    // Lying takes off 3 and an age under 3 months 1, both at full weight in the cold: -3 becomes
    // -7. That is frost, but just within 2 degrees of the band above, so the clothes are those of
    // the warmer band.
    expect(advise({ feel: -3, months: 2, act: 'lie' })).toEqual({
      band: 'frost',
      tf: -7,
      wear: 'helmet fleeceSuit sleepsuit envelopeWinter mittensWarm woolSocks (blanket)',
      take: [],
      warn: [],
      tips: ['neck'],
    })
    expect(advise({ feel: 8 }).wear).toBe(
      'capThin (hatDemi for capThin) longsleeve cardigan pantsLight (tights for pantsLight) windbreaker ' +
        '(overallDemi for windbreaker) socks sneakers (bootsDemi for sneakers)',
    )
    // Closed cuffs remove the mittens, yet from band 8 on a pair comes back as an extra.
    expect(advise({ feel: -15, chill: -28, wind: 9, cuffs: true })).toMatchObject({
      band: 'hard',
      wear: 'helmet thermal wool overallWinter+cuffs (mittensWater) woolSocks bootsWinter',
      warn: ['stayHome'],
      tips: ['neck', 'hatOver'],
    })
    const summer = advise({ feel: 27, heat: 33, uv: 6, months: 5, act: 'lie', dur: 'long' })
    expect(summer).toMatchObject({
      band: 'hot',
      wear: 'sunhat bodyShort',
      take: ['water', 'shade', 'spare', 'net'],
      warn: ['heat', 'sunInfant', 'noCover'],
      tips: ['neck', 'noWater6m'],
    })
    // Above 22 degrees a downward shift keeps only its least weight, 0.3, so lying costs 0.9 and
    // 27 becomes 26.1.
    expect(summer.tf).toBeCloseTo(26.1)
  })

  it('counts a temperature as the child feels it', () => {
    const runner = { act: 'run', thermo: 'warm' } as const
    expect(advise({ feel: 20, ...runner }).tf).toBeCloseTo(22.4)
    // The two shifts of 3 at weight 0.4 would give 27.3, but below 25 in the air the result is
    // capped at 24.
    expect(advise({ feel: 24.9, ...runner })).toMatchObject({ tf: 24, band: 'warm' })
    expect(advise({ feel: 25, ...runner }).band).toBe('hot')
    expect([25, 10, 9.9, -20, -20.1].map(bandOf)).toEqual([0, 3, 4, 8, 9])
  })

  it('respects what the family has and does without', () => {
    // A helmet drops whatever is worn at the neck; choosing a hat instead lets the snood stay.
    expect(advise({ feel: -8, wind: 9, alt: { head: 0 } }).wear).toMatch(/^hatWarm .*snood/)
    const carried = advise({ feel: 0, act: 'carry', months: 10, hide: ['slingCover'] })
    expect(carried.wear).not.toContain('slingCover')
    expect(carried.tips).toContain('underCoat')
    const separate = advise({ feel: 0, act: 'sit', months: 8, alt: { infantBase: 1, legs: 1 } })
    expect(separate.wear).toMatch(/bodyLong .*leggings/)
    expect(separate.wear).not.toContain('sleepsuit')
  })

  it('learns from verdicts, whatever zone and order they come in', () => {
    const day = (verdict: string, index: number) => ({ at: `2026-01-${10 + index}T10:00:00Z`, verdict })
    const biasOf = (...verdicts: string[]) => outfitBias(verdicts.map(day).reverse())
    expect(biasOf('cold', 'cold', 'cold')).toEqual({ bias: -2, votes: 3, of: 3 })
    expect(biasOf('ok', 'cold', 'cold', 'cold')).toEqual({ bias: -2, votes: 3, of: 4 })
    // Each step needs three fresh votes, because the recent ones are cleared after it: -2 after
    // three, -4 after six, and then the limit holds.
    expect(biasOf(...Array<string>(12).fill('cold')).bias).toBe(-4)
    expect(biasOf('hot', 'hot', 'hot', 'reset').bias).toBe(0)
    const cold = ['05', '06', '07'].map((hour) => ({ at: `2026-03-08T${hour}:00:00Z`, verdict: 'cold' }))
    // 22:00 of the day before, though its text is the latest.
    const reset = { at: '2026-03-09T01:00:00+13:00', verdict: 'reset' }
    expect(outfitBias([reset, { at: 'soon', verdict: 'reset' }, ...cold]).bias).toBe(0)
    // 07:30 at +03:00 is 04:30 UTC, before the three colds, so they still count. Sorting by text
    // would put the reset last and give 0.
    expect(outfitBias([{ ...reset, at: '2026-03-08T07:30:00+03:00' }, ...cold]).bias).toBe(-2)
  })
})

describe('the weather', () => {
  it('feels colder in the wind and warmer when it is damp', () => {
    expect(windChill(-10, 5)).toBeCloseTo(-17.45, 2)
    // 1.33 m/s is 4.79 km/h, just under the 4.8 from which the wind chill formula applies.
    expect(windChill(-10, 1.33)).toBe(-10)
    expect(windChill(12, 5)).toBe(12)
    expect(feelsLike(12, 5, 70)).toBeCloseTo(10.08, 2)
    expect(heatIndex(30, 70)).toBeCloseTo(35.04, 2)
    expect(heatIndex(25, 70)).toBeCloseTo(25.38, 2)
  })

  it('looks at each hour that the walk touches, and at readings that still hold', () => {
    const now = Date.parse('2026-01-10T10:59:00Z')
    const hour = (t: string, c: number) => ({ t, c, w: 'clouds' as const, p: 0.1 })
    const sky = (...hours: ReturnType<typeof hour>[]) => walkSky({ c: 20, w: 'clear', hours }, 'short', now)
    expect(sky(hour('2026-01-10T10:00:00Z', 5))).toMatchObject({ feel: 5, wet: 'rain', uv: 0 })
    // The first hour ends exactly at now and the second begins once a short walk is over, so
    // neither is touched; with no usable hour the current reading of 20 stands.
    const outside = [hour('2026-01-10T09:59:00Z', 5), hour('2026-01-10T11:29:00Z', 5), hour('soon', 5)]
    expect(sky(...outside)).toMatchObject({ feel: 20, wet: 'dry' })

    const reading = { c: 20, w: 'clear' } as const
    expect(isWeatherFresh({ ...reading, source: 'weatherapi' }, now)).toBe(false)
    expect(isWeatherFresh(reading, now)).toBe(true)
    // A reading is already stale at the very moment it expires.
    expect(isWeatherFresh({ ...reading, expiresAt: now }, now)).toBe(false)
  })
})

it('lets a baby that came early be carried, and wear wool, before the day on which it was due', () => {
  // Ages below zero are valid here, so a lower bound of 0 in place of negative infinity would
  // leave such a baby with no way to go out.
  expect(actsForAge(-1.3)).toEqual(['lie', 'carry'])
  expect(altGroupOf('fleeceSuit', -1.3, 'carry')?.group).toBe('mid')
})
