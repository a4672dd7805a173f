/*
 * Checks how a height picks a size on a country's chart, whether a garment fits, which one is put
 * on, and which keys count as wear on the scale. Heights run through the real charts, while the
 * choice of a garment takes its fit from a stub, apart from the fit rule.
 */
import { describe, expect, it } from 'vitest'
import {
  bestClothes,
  isTareKey,
  SIZE_CHARTS,
  sizeBasis,
  sizeChartFor,
  sizeFit,
  sizeIndex,
  TARE_DEFAULTS,
} from './sizes'

const { cm } = SIZE_CHARTS

describe('clothing sizes', () => {
  it('follow the height on the chart of the country', () => {
    // A step includes its own limit: 800 still gives 80, and 801 goes on to 86. 1300 is beyond the
    // last step, 1220, and keeps it.
    const labels = [790, 800, 801, 1300].map((mm) => cm[sizeIndex(cm, mm)]?.label)
    expect(labels).toEqual(['80', '80', '86', '122'])
    expect(SIZE_CHARTS.uk[6]).toEqual({ label: '18–24 m', toMm: 920 })
    expect(['kr', 'de', 'constructor', undefined].map(sizeChartFor)).toEqual(['jp', 'cm', 'cm', 'cm'])
    expect(['footmuff', 'legwarmers', 'diaper:3'].map(sizeBasis)).toEqual(['label', 'height', 'label'])
  })

  it('tell whether a garment fits, and until when', () => {
    const next = new Date('2026-05-01')
    const later = new Date('2026-11-01')
    const steps = [{ label: '80' }, { label: '86', from: next }, { label: '92', from: later }]
    const fitOf = (sizeMm: number, heightMm = 790) => sizeFit(sizeMm, { heightMm, steps }, cm)
    // 780 and 790 both fall in step 80, so only the comparison in millimetres tells that the
    // garment is too small.
    expect(fitOf(780)).toEqual({ kind: 'small' })
    expect(fitOf(800)).toEqual({ kind: 'fits', until: next })
    expect(fitOf(920)).toEqual({ kind: 'grow', from: later })
    // The family wears a step more than the height says.
    expect(fitOf(780, 730)).toEqual({ kind: 'fits', until: next })
  })

  it('choose the newest that fits before one whose size nobody knows', () => {
    const row = (id: string, kind: 'fits' | 'small' | 'grow' | undefined, at: string, sizeMm = 800) => ({
      id,
      item: 'wool',
      kind,
      at,
      sizeMm,
    })
    const wardrobe = [
      row('unsized', undefined, '2026-03-09T12:00:00Z'),
      // Later than the next one, though its text comes before.
      row('newest', 'fits', '2026-03-08T23:30:00Z'),
      row('older', 'fits', '2026-03-09T01:00:00+03:00'),
      row('big', 'grow', '2026-03-09T12:00:00Z', 920),
      row('bigger', 'grow', '2026-03-09T12:00:00Z', 980),
    ]
    const best = (rows: typeof wardrobe) =>
      bestClothes(rows, 'wool', ({ kind }) => (kind ? { kind } : undefined))?.id
    expect(best(wardrobe)).toBe('newest')
    expect(best(wardrobe.filter(({ kind }) => kind !== 'fits'))).toBe('unsized')
    // The bigger one comes first here, so the size has to decide and not the order of the rows.
    expect(best(wardrobe.slice(3).reverse())).toBe('big')
    expect(best([row('small', 'small', '2026-03-09T12:00:00Z')])).toBeUndefined()
  })
})

it('knows what a child can wear on the scale', () => {
  const own = '0f8fad5b-d9cb-469f-a165-70867728950e'
  const keys = ['diaper:3', 'cocoonZip', `own:${own}`, `own:${own.toUpperCase()}`, 'constructor', 'adult']
  // `cocoonZip` has no default weight yet is a valid key, and an own id counts only in lower case.
  expect(keys.map(isTareKey)).toEqual([true, true, true, false, false, false])
  expect(TARE_DEFAULTS.get('envelopeWinter')).toBe(700)
})
