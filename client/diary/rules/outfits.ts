/** What a child should wear for a walk, what to take along and what to mind. Guidance for a parent who decides. */

import { clamp } from '../../core/platform/numbers'
import {
  CUFF_ITEMS,
  garmentsFor,
  isWalker,
  OUTFIT_ALT_GROUPS,
  OUTFIT_ALTERNATIVES,
  OUTFIT_ORDER,
  OUTFIT_SLOT_OF,
  type OutfitGroup,
  type OutfitItem,
  type OutfitSlot,
  WALK_ACTS,
  WALK_EXTRAS,
  type Walk,
  type WalkAct,
  type WalkExtra,
  walkMode,
} from '../tables/garments'
import { inOrder, type Time } from './records'
import type { WalkDuration, WalkWeather } from './weatherFeel'

/** How a child feels temperature. */
export const THERMO_KINDS = ['cold', 'normal', 'warm'] as const

export const TEMP_BANDS = [
  'hot',
  'warm',
  'mild',
  'cool',
  'fresh',
  'chill',
  'cold',
  'frost',
  'hard',
  'severe',
] as const
/** The lowest temperature of each band, in °C. */
export const BAND_FLOORS = [25, 20, 15, 10, 5, 0, -5, -10, -20, Number.NEGATIVE_INFINITY]

export const TAKE_ITEMS = [
  'water',
  'sunscreen',
  'shade',
  'rainCover',
  'umbrella',
  'spare',
  'net',
  'reflector',
] as const
export const WALK_WARNINGS = [
  'stayHome',
  'infantCold',
  'napCold',
  'heat',
  'sunInfant',
  'carSeat',
  'noCover',
] as const
export const WALK_TIPS = ['neck', 'indoor', 'ice', 'forest', 'noWater6m', 'hatOver', 'underCoat'] as const

export type OutfitRequest = {
  sky: WalkWeather
  /** The child's age, with its fraction. */
  months: number
  act: WalkAct
  dur: WalkDuration
  thermo: (typeof THERMO_KINDS)[number]
  extra: readonly WalkExtra[]
  /** What the family's own verdicts after walks have taught, in °C. */
  bias?: number
  /** Sleeves that close over the hands: all that can, or the child's own garments. */
  cuffs?: true | readonly OutfitItem[]
  /** Which of the garments that serve the same the family prefers. */
  alt?: Partial<Record<OutfitGroup, number>>
  hide?: readonly OutfitItem[]
}

type Worn = {
  id: OutfitItem
  slot: OutfitSlot
  /** An extra that one may do without. */
  opt?: true
  /** The garment that this extra would replace. */
  for?: OutfitItem
  /** Its sleeves are closed over the hands, in place of mittens. */
  cuffs?: true
}

export type OutfitAdvice = {
  band: (typeof TEMP_BANDS)[number]
  /** The temperature as this child feels it, in °C. */
  tf: number
  wear: Worn[]
  take: (typeof TAKE_ITEMS)[number][]
  warn: (typeof WALK_WARNINGS)[number][]
  tips: (typeof WALK_TIPS)[number][]
}

export function defaultAct(months: number): WalkAct {
  if (months < 6) return 'lie'
  return months < 12 ? 'sit' : 'walk'
}

/** A child that came early is less than 0 months old until the day on which it was due. */
const FROM_BIRTH = Number.NEGATIVE_INFINITY

const ACT_AGES: Readonly<Record<WalkAct, [from: number, until: number]>> = {
  lie: [FROM_BIRTH, 24],
  sit: [6, 48],
  carry: [FROM_BIRTH, 36],
  walk: [10, Number.POSITIVE_INFINITY],
  run: [24, Number.POSITIVE_INFINITY],
}

export const actsForAge = (months: number): WalkAct[] =>
  WALK_ACTS.filter((act) => {
    const [from, until] = ACT_AGES[act]
    return from <= months && months < until
  })

export const walkExtrasFor = (months: number, { feel }: Pick<WalkWeather, 'feel'>): WalkExtra[] =>
  WALK_EXTRAS.filter((extra) => {
    if (extra === 'puddles') return months >= 10
    if (extra === 'water') return feel >= 15
    return extra !== 'ice' || feel <= 3
  })

const ACT_SHIFT: Readonly<Record<WalkAct, number>> = { lie: -3, sit: -3, carry: 2, walk: 0, run: 3 }
const THERMO_SHIFT = { cold: -3, normal: 0, warm: 3 } as const
const HOT = 25

/** The warmer it is, the less all this matters. */
function feltTemp({ sky: { feel }, months, act, dur, thermo, bias = 0 }: OutfitRequest): number {
  const shifts = [ACT_SHIFT[act], months < 3 ? -1 : 0, THERMO_SHIFT[thermo], thermo === 'normal' ? bias : 0]
  if (feel < 14) shifts.push({ short: 1, mid: 0, long: -2 }[dur])
  const downWeight = clamp((24 - feel) / 15, 0.3, 1)
  const upWeight = clamp((22 - feel) / 12, 0.4, 1)
  const felt = shifts.reduce((sum, shift) => sum + shift * (shift < 0 ? downWeight : upWeight), feel)
  return feel < HOT ? Math.min(felt, HOT - 1) : felt
}

export const bandOf = (temp: number): number => BAND_FLOORS.findIndex((floor) => temp >= floor)

const INFANT_MONTHS = 12

/** Which garments serve the same as this one for this child. */
export function altGroupOf(id: OutfitItem, months: number, act: WalkAct) {
  if (months < INFANT_MONTHS && (id === 'tights' || id === 'leggings')) {
    const options: OutfitItem[] = ['sleepsuit', id]
    return { group: 'infantBase' as const, options, index: 1 }
  }
  for (const group of OUTFIT_ALT_GROUPS) {
    const {
      options: rows,
      from = FROM_BIRTH,
      until = Number.POSITIVE_INFINITY,
      acts,
    } = OUTFIT_ALTERNATIVES[group]
    if (months < from || months >= until || (acts && !acts.includes(act))) continue
    const options = rows.find((row) => row.includes(id))
    if (options) return { group, options, index: options.indexOf(id) }
  }
  return undefined
}

export function applyAlternative(id: OutfitItem, { alt, months, act }: OutfitRequest): OutfitItem {
  const found = altGroupOf(id, months, act)
  // An infant's base is chosen with the garments themselves.
  if (!found || found.group === 'infantBase') return id
  return found.options[alt?.[found.group] ?? found.index] ?? id
}

const slotOf = (id: OutfitItem): OutfitSlot => OUTFIT_SLOT_OF.get(id) ?? 'outer'
const extraOf = (id: OutfitItem): Worn => ({ id, slot: slotOf(id), opt: true })
const inOutfitOrder = (wear: Worn[]) =>
  wear.sort((a, b) => OUTFIT_ORDER.indexOf(a.id) - OUTFIT_ORDER.indexOf(b.id))

const withoutFor = ({ for: _, ...garment }: Worn): Worn => garment

/** Drops garments, also where an extra would have replaced them. */
const without = (wear: Worn[], isDropped: (id: OutfitItem) => boolean, isKept = (_: Worn) => false) =>
  wear
    .filter((garment) => !isDropped(garment.id) || isKept(garment))
    .map((garment) => (garment.for && isDropped(garment.for) ? withoutFor(garment) : garment))

/** This close to a warmer band, in °C, a child is dressed for the warmer one. */
const EDGE = 2

/** The outfit of the warmer band; what the colder one has more comes as extras. */
function betweenBands(warmer: Worn[], colder: Worn[]): Worn[] {
  const lacks = (list: Worn[]) => (garment: Worn) => !list.some(({ id }) => id === garment.id)
  const extras = colder.filter(lacks(warmer))
  const replaced = warmer.filter(lacks(colder))
  return inOutfitOrder([
    ...warmer,
    ...extras.map((extra): Worn => {
      const inSlot = ({ slot }: Worn) => slot === extra.slot
      const place = extras.filter(inSlot).indexOf(extra)
      const counterpart = replaced.filter(inSlot)[place]
      return { ...extra, opt: true, ...(counterpart && { for: counterpart.id }) }
    }),
  ])
}

function withAlternatives(wear: Worn[], request: OutfitRequest): Worn[] {
  const chosen = wear.map((garment): Worn => {
    const id = applyAlternative(garment.id, request)
    const replaced = garment.for && applyAlternative(garment.for, request)
    return { ...garment, id, slot: slotOf(id), ...(replaced && { for: replaced }) }
  })
  const isWorn = (id: OutfitItem) => chosen.some((garment) => !garment.opt && garment.id === id)
  return inOutfitOrder(
    chosen.filter(
      ({ id, opt }, index) =>
        !opt || (!isWorn(id) && chosen.findIndex((other) => other.opt && other.id === id) === index),
    ),
  )
}

/** Closed sleeves take the place of mittens; in hard frost mittens stay an extra. */
function withClosedCuffs(wear: Worn[], b: number, walk: Walk, { cuffs, alt }: OutfitRequest): Worn[] {
  const candidates: readonly OutfitItem[] = cuffs === true ? CUFF_ITEMS : (cuffs ?? [])
  const closed = wear.find(({ id, opt }) => !opt && candidates.includes(id))
  if (!closed) return wear
  const dressed = wear
    .filter(({ slot }) => slot !== 'hands')
    .map((garment): Worn => (garment === closed ? { ...garment, cuffs: true } : garment))
  if (b >= 8) dressed.push(extraOf(isWalker(walk) && alt?.mitts !== 1 ? 'mittensWater' : 'mittensWarm'))
  return inOutfitOrder(dressed)
}

export function adviseOutfit(request: OutfitRequest): OutfitAdvice {
  const { sky, months, act, dur, alt, hide = [] } = request
  const extra = new Set(request.extra)
  const tf = feltTemp(request)
  const b = bandOf(tf)
  const walk: Walk = {
    ...sky,
    b,
    act,
    months,
    extra,
    separateBase: months < INFANT_MONTHS && alt?.infantBase === 1,
    infantLegs: alt?.legs === 1 ? 'leggings' : 'tights',
  }
  const isPram = walkMode(act) === 'pram'

  const warmerFloor = BAND_FLOORS[b - 1]
  const isAtEdge = warmerFloor !== undefined && b <= 8 && tf >= warmerFloor - EDGE
  const baseBand = isAtEdge ? b - 1 : b
  let wear: Worn[] = isAtEdge
    ? betweenBands(garmentsFor({ ...walk, b: baseBand }), garmentsFor(walk))
    : garmentsFor(walk)
  if (alt) wear = withAlternatives(wear, request)
  const isWorn = (...ids: OutfitItem[]) => wear.some(({ id, opt }) => !opt && ids.includes(id))

  if (isPram && b >= 4 && !wear.some(({ id }) => id === 'blanket')) wear.push(extraOf('blanket'))
  if (isWorn('bodyLong')) wear = wear.filter(({ id, opt }) => !(opt && id === 'sleepsuit'))
  if (isWorn('helmet')) wear = wear.filter(({ slot }) => slot !== 'neck')
  if (act === 'lie' && baseBand < 8 && isWorn('overallDemi', 'overallWinter')) {
    const isSuit = (id: OutfitItem) => id === 'fleeceSuit' || id === 'woolSuit'
    wear = without(wear, isSuit, ({ opt }) => opt === true && b >= 8)
  }
  if (b <= 5) wear = wear.map((one) => (one.id === 'mittensWarm' ? { ...one, id: 'mittensThin' } : one))
  const hidesSlingCover = hide.includes('slingCover') && wear.some(({ id }) => id === 'slingCover')
  wear = without(wear, (id) => hide.includes(id))
  wear = withClosedCuffs(wear, b, walk, request)

  const { feel, uv } = sky
  const isLong = dur === 'long'
  const takes: Record<(typeof TAKE_ITEMS)[number], boolean> = {
    water: feel >= 22 || (act === 'run' && feel >= 15) || (isLong && feel >= 10) || extra.has('water'),
    sunscreen: uv >= 3 && months >= 6,
    shade: isPram && uv >= 3,
    rainCover: isPram && sky.wet !== 'dry',
    umbrella: sky.wet === 'rain',
    spare: extra.has('puddles') || extra.has('water') || isLong,
    net: isPram && feel >= 15,
    reflector: extra.has('dark'),
  }
  const warns: Record<(typeof WALK_WARNINGS)[number], boolean> = {
    stayHome: sky.chill <= -27,
    infantCold: (months < 3 && feel < -10) || (months < INFANT_MONTHS && feel < -15),
    napCold: extra.has('nap') && feel < -10,
    heat: sky.heat >= 32,
    sunInfant: months < 6 && uv >= 3,
    carSeat: extra.has('car') && b >= 4,
    noCover: isPram && b <= 1,
  }
  const tips: Record<(typeof WALK_TIPS)[number], boolean> = {
    neck: true,
    indoor: extra.has('shop') || extra.has('car'),
    ice: extra.has('ice'),
    forest: extra.has('forest'),
    noWater6m: months < 6 && takes.water,
    hatOver: months >= INFANT_MONTHS && b >= 8 && isWorn('helmet'),
    underCoat: hidesSlingCover,
  }
  return {
    band: TEMP_BANDS[b] ?? 'severe',
    tf,
    wear,
    take: TAKE_ITEMS.filter((item) => takes[item]),
    warn: WALK_WARNINGS.filter((warning) => warns[warning]),
    tips: WALK_TIPS.filter((tip) => tips[tip]),
  }
}

/** What a parent can say after a walk; `reset` forgets what was said before. */
export const WALK_FEEL_VERDICTS = ['cold', 'ok', 'hot', 'reset'] as const

type WalkFeel = { id?: string; at?: Time; verdict?: string | null }

const BIAS_STEP = 2
const MOST_BIAS = 4
const LOOKED_AT = 4
const ENOUGH_VOTES = 3

/** How much colder or warmer than others this child feels a walk, by the family's verdicts. */
export function outfitBias(rows: readonly WalkFeel[]): { bias: number; votes: number; of: number } {
  let answer = { bias: 0, votes: 0, of: 0 }
  let recent: unknown[] = []
  for (const { verdict } of inOrder(rows, ({ at }) => at)) {
    if (verdict === 'reset') {
      answer = { bias: 0, votes: 0, of: 0 }
      recent = []
      continue
    }
    recent = [...recent, verdict].slice(-LOOKED_AT)
    const { bias } = answer
    const cold = recent.filter((one) => one === 'cold').length
    const hot = recent.filter((one) => one === 'hot').length
    const of = recent.length
    if (cold >= ENOUGH_VOTES && bias > -MOST_BIAS) answer = { bias: bias - BIAS_STEP, votes: cold, of }
    else if (hot >= ENOUGH_VOTES && bias < MOST_BIAS) answer = { bias: bias + BIAS_STEP, votes: hot, of }
    else continue
    recent = []
  }
  return answer
}
