/** Clothing sizes: which a child wears now and next, and whether a garment of the family's own fits. */

import { OUTFIT_SLOT_OF } from '../tables/garments'
import { inOrder, type Time } from './records'

/** A size as it is printed on a garment, and the tallest child it is for. */
type SizeStep = { label: string; toMm: number }
export type SizeChart = readonly SizeStep[]

const chart = (steps: string): SizeChart =>
  steps
    .trim()
    .split(/,\s+/)
    .map((step) => {
      const gap = step.lastIndexOf(' ')
      return { label: step.slice(0, gap), toMm: Number(step.slice(gap)) }
    })

export const SIZE_CHARTS = {
  cm: chart(`
    50 500, 56 560, 62 620, 68 680, 74 740, 80 800, 86 860, 92 920, 98 980, 104 1040, 110 1100,
    116 1160, 122 1220`),
  us: chart(`
    NB 546, 3M 610, 6M 686, 9M 724, 12M 762, 18M 813, 24M 864, 2T 927, 3T 991, 4T 1054, 5T 1118,
    6 1194, 7 1270`),
  uk: chart(`
    Newborn 560, 0–3 m 620, 3–6 m 680, 6–9 m 740, 9–12 m 800, 12–18 m 860, 18–24 m 920, 2–3 y 980,
    3–4 y 1040, 4–5 y 1100, 5–6 y 1160, 6–7 y 1220`),
  au: chart(`
    0000 560, 000 620, 00 680, 0 760, 1 840, 2 920, 3 980, 4 1040, 5 1100, 6 1160, 7 1220`),
  cn: chart(`
    52 520, 59 590, 66 660, 73 730, 80 800, 90 900, 100 1000, 110 1100, 120 1200, 130 1300`),
  jp: chart(`
    50 550, 60 650, 70 750, 80 850, 90 950, 95 1000, 100 1050, 110 1150, 120 1250`),
}
type ChartName = keyof typeof SIZE_CHARTS

export const SIZE_CHART_COUNTRIES: ReadonlyMap<string, ChartName> = new Map(
  Object.entries({
    us: 'us',
    ca: 'us',
    mx: 'us',
    br: 'us',
    co: 'us',
    pe: 'us',
    cl: 'us',
    cu: 'us',
    ar: 'us',
    ph: 'us',
    gb: 'uk',
    ie: 'uk',
    au: 'au',
    nz: 'au',
    cn: 'cn',
    jp: 'jp',
    kr: 'jp',
  } as const),
)

/** The sizes of garments that a family can note. */
export const CLOTHES_SIZE_MM = { min: 300, max: 1500 }
/** How many steps a child may wear above or below the size of its height. */
export const SIZE_OFFSET_RANGE = { min: -1, max: 2 }

export const sizeChartFor = (country?: string | null): ChartName =>
  SIZE_CHART_COUNTRIES.get(country ?? '') ?? 'cm'

/** Where a height stands in a chart; who has outgrown it wears its last size. */
export function sizeIndex(sizes: SizeChart, mm: number): number {
  const index = sizes.findIndex(({ toMm }) => toMm >= mm)
  return index < 0 ? sizes.length - 1 : index
}

export const HEIGHT_SIZED_SLOTS = ['body', 'legs', 'outer']
export const LABEL_SIZED_ITEMS = ['footmuff', 'blanket', 'slingCover']

export const sizeBasis = (item: string): 'height' | 'label' =>
  HEIGHT_SIZED_SLOTS.includes(OUTFIT_SLOT_OF.get(item) ?? '') && !LABEL_SIZED_ITEMS.includes(item)
    ? 'height'
    : 'label'

/** The size to wear now, and from which day the child is expected to need each further one. */
type Forecast = { heightMm: number; steps: readonly { label: string; from?: Date | null }[] }

export type SizeFit =
  { kind: 'small' } | { kind: 'fits'; until?: Date | null } | { kind: 'grow'; from?: Date | null }

export function sizeFit(sizeMm: number, { heightMm, steps }: Forecast, sizes: SizeChart): SizeFit {
  const ofHeight = sizeIndex(sizes, heightMm)
  const worn = sizes.findIndex(({ label }) => label === steps[0]?.label)
  const current = worn < 0 ? ofHeight : worn
  const ahead = sizeIndex(sizes, sizeMm) - current
  if (ahead < 0 || (current === ofHeight && sizeMm < heightMm)) return { kind: 'small' }
  return ahead === 0 ? { kind: 'fits', until: steps[1]?.from } : { kind: 'grow', from: steps[ahead]?.from }
}

type Clothes = { id?: string; item?: string; at?: Time; sizeMm?: number | null }

/** The family's garment to put on: one that fits, one whose size nobody knows, or the next to grow into. */
export function bestClothes<Row extends Clothes>(
  rows: readonly Row[],
  item: string,
  fitOf: (row: Row) => SizeFit | undefined,
): Row | undefined {
  const garments = rows.filter((row) => row.item === item).map((row) => ({ row, kind: fitOf(row)?.kind }))
  const ofKind = (kind?: SizeFit['kind']) => garments.filter((one) => one.kind === kind).map(({ row }) => row)
  const newest = (some: Row[]) => inOrder(some, ({ at }) => at).at(-1) ?? some[0]
  const [smallest] = ofKind('grow').sort((a, b) => (a.sizeMm ?? 0) - (b.sizeMm ?? 0))
  return newest(ofKind('fits')) ?? newest(ofKind()) ?? smallest
}

/** What a child may wear on the scale, in grams. */
export const TARE_DEFAULTS: ReadonlyMap<string, number> = new Map(
  Object.entries({
    'diaper:0': 12,
    'diaper:1': 14,
    'diaper:2': 17,
    'diaper:3': 20,
    'diaper:4': 23,
    'diaper:5': 26,
    'diaper:6': 29,
    'pants:3': 21,
    'pants:4': 24,
    'pants:5': 27,
    'pants:6': 30,
    bodyShort: 35,
    bodyLong: 45,
    sleepsuit: 80,
    rompers: 35,
    cardigan: 30,
    socks: 8,
    capThin: 12,
    swaddle: 150,
    envelopeDemi: 400,
    envelopeWinter: 700,
    overallWinter: 600,
  }),
)
export const TARE_GRAMS_MAX = 3000

/** Every family weighs its own. */
const WEIGHED_BY_FAMILY = 'cocoonZip'
const OWN_TARE = /^own:[0-9a-f-]{36}$/

export const isOwnTareKey = (key: string) => OWN_TARE.test(key)
export const isTareKey = (key: string) =>
  TARE_DEFAULTS.has(key) || key === WEIGHED_BY_FAMILY || isOwnTareKey(key)
