/** What a child can wear for a walk, and when. */

import type { WalkWeather } from '../rules/weatherFeel'

/**
 * The rules below compare with these names directly, while walkMode folds them into three modes.
 */
export const WALK_ACTS = ['lie', 'sit', 'carry', 'walk', 'run'] as const
export type WalkAct = (typeof WALK_ACTS)[number]

/**
 * Of these, the garment rules here look only at 'puddles' and 'forest'; the others change nothing
 * in what garmentsFor returns.
 */
export const WALK_EXTRAS = ['nap', 'car', 'shop', 'puddles', 'water', 'forest', 'ice', 'dark'] as const
export type WalkExtra = (typeof WALK_EXTRAS)[number]

/**
 * A slot isn't limited to one garment: a long-sleeved shirt and a fleece both belong to 'body' and
 * can be worn together.
 */
export const OUTFIT_SLOTS = ['head', 'neck', 'body', 'legs', 'outer', 'hands', 'socks', 'feet'] as const
export type OutfitSlot = (typeof OUTFIT_SLOTS)[number]

export const walkMode = (act: WalkAct): 'pram' | 'carry' | 'foot' => {
  // Carrying has to be told apart first, since the next line turns whatever is neither lying nor
  // sitting into 'foot'.
  if (act === 'carry') return 'carry'
  return act === 'lie' || act === 'sit' ? 'pram' : 'foot'
}

/** What decides about a garment. */
export type Walk = Pick<WalkWeather, 'wind' | 'uv' | 'wet'> & {
  /** How cold it is felt to be: 0 for hot, 9 for the hardest frost. */
  b: number
  act: WalkAct
  /**
   * The rules change at exactly 12 months, when a child stops counting as an infant, and at
   * exactly 24, when shirts replace bodies.
   */
  months: number
  extra: ReadonlySet<WalkExtra>
  /** An infant in a body and leggings or tights instead of a sleepsuit. */
  separateBase: boolean
  /**
   * Matters only while `separateBase` is true. Without it an infant gets the sleepsuit from step 4
   * on.
   */
  infantLegs: 'tights' | 'leggings'
}

const isInfant = ({ months }: Walk) => months < 12
const onFoot = ({ act }: Walk) => walkMode(act) === 'foot'
/**
 * Stricter than onFoot: at 10 months the act 'walk' still gives walking shoes, but not shorts or
 * waterproof mittens.
 */
export const isWalker = (walk: Walk) => onFoot(walk) && !isInfant(walk)
/**
 * Swaps the windbreaker for the rain suit, and sneakers or mid-season boots for rubber boots.
 * Sandals and winter boots don't ask about it. In a pram or a carrier it is false even in rain.
 */
const hasWetFeet = (walk: Walk) => onFoot(walk) && (walk.wet === 'rain' || walk.extra.has('puddles'))
/**
 * Decides between two pairs of mittens at step 5 alone: 'mittensThin' requires it to be false and
 * 'mittensWater' accepts it when true, so both are never advised at once. Unlike hasWetFeet it
 * takes any `wet` other than 'dry', not just rain.
 */
const isWetChill = (walk: Walk) =>
  walk.b === 5 && isWalker(walk) && (walk.wet !== 'dry' || walk.extra.has('puddles'))
/**
 * In the heat, steps 0 and 1, it covers the skin: long sleeves for short ones, light trousers for
 * shorts, closed shoes for sandals.
 */
const inForest = ({ extra }: Walk) => extra.has('forest')
/**
 * Both ends are included. The rules expect whole steps from 0 to 9: a `b` of 3.5 would fall
 * between 'capThin' at 3 and 'hatDemi' from 4 and bring no hat at all.
 */
const within = ({ b }: Walk, from: number, until: number) => from <= b && b <= until

/** Up to which cold a body with long sleeves is worn next to the skin. */
function longBodyUntil(walk: Walk): number {
  // Applies from 12 to 23 months, as the 'bodyLong' rule itself stops at 24. From step 6 the
  // thermal layer takes its place.
  if (!isInfant(walk)) return 5
  // A sleepsuit replaces the body from step 4, hence the 3. With a separate base there is no
  // sleepsuit, so the body stays on, under tights or leggings, up to 9.
  return walk.separateBase ? 9 : 3
}

/** Only there as another choice for something else, or as the family's own. */
const never = () => false

/**
 * The type parameter keeps each id as a literal. With a plain string here, OutfitItem would widen
 * to string and the lists below would no longer be checked for misspelled garments.
 */
const garment = <Id extends string>(id: Id, slot: OutfitSlot, isWorn: (walk: Walk) => boolean) => ({
  id,
  slot,
  isWorn,
})

/** All garments, in the order in which a child puts them on. */
export const OUTFIT_RULES = [
  garment('sunhat', 'head', (w) => within(w, 0, 1) || (w.b === 2 && w.uv >= 3)),
  garment('capThin', 'head', (w) => w.b === 3 || (w.b === 2 && isInfant(w) && w.uv < 3)),
  garment('hatDemi', 'head', (w) => within(w, 4, 5)),
  garment('hatWarm', 'head', (w) => within(w, 6, 7) && w.wind < 8 && !isInfant(w)),
  garment('helmet', 'head', (w) => within(w, 8, 9) || (within(w, 6, 7) && (w.wind >= 8 || isInfant(w)))),
  garment('snood', 'neck', (w) => !isInfant(w) && (within(w, 6, 9) || (w.b === 5 && w.wind >= 5))),
  garment('dickey', 'neck', never),
  garment('bodyShort', 'body', (w) => within(w, 0, 1) && w.months < 24 && !inForest(w)),
  garment('tshirt', 'body', (w) => within(w, 0, 1) && w.months >= 24 && !inForest(w)),
  garment(
    'bodyLong',
    'body',
    (w) => w.months < 24 && ((within(w, 0, 1) && inForest(w)) || within(w, 2, longBodyUntil(w))),
  ),
  garment(
    'longsleeve',
    'body',
    (w) => w.months >= 24 && (within(w, 2, 5) || (within(w, 0, 1) && inForest(w))),
  ),
  garment('cardigan', 'body', (w) => within(w, 2, 3)),
  garment('thermal', 'body', (w) => within(w, 6, 9) && !isInfant(w)),
  garment('thermalWool', 'body', never),
  garment('fleeceSuit', 'body', (w) => within(w, 5, 7) && isInfant(w)),
  garment('fleece', 'body', (w) => within(w, 5, 7) && !isInfant(w)),
  garment('woolSuit', 'body', (w) => within(w, 8, 9) && isInfant(w)),
  garment('wool', 'body', (w) => within(w, 8, 9) && !isInfant(w)),
  garment('shorts', 'legs', (w) => w.b === 0 && isWalker(w) && !inForest(w)),
  garment('pantsLight', 'legs', (w) => within(w, 1, 3) || (w.b === 0 && inForest(w))),
  garment(
    'tights',
    'legs',
    (w) =>
      (!isInfant(w) && within(w, 4, 5)) || (w.separateBase && w.infantLegs === 'tights' && within(w, 4, 9)),
  ),
  garment('leggings', 'legs', (w) => w.separateBase && w.infantLegs === 'leggings' && within(w, 4, 9)),
  garment('sleepsuit', 'legs', (w) => within(w, 4, 9) && isInfant(w) && !w.separateBase),
  garment('legwarmers', 'legs', never),
  garment(
    'windbreaker',
    'outer',
    (w) => onFoot(w) && !hasWetFeet(w) && (w.b === 3 || (w.b === 2 && w.wind >= 5)),
  ),
  garment(
    'rainSuit',
    'outer',
    (w) => (hasWetFeet(w) && within(w, 2, 5)) || (onFoot(w) && w.wet === 'rain' && w.b <= 1),
  ),
  garment(
    'overallLight',
    'outer',
    (w) =>
      (w.act === 'lie' && w.b === 3) ||
      (w.act === 'sit' && within(w, 3, 4)) ||
      (w.act === 'carry' && within(w, 4, 9)),
  ),
  garment('overallDemi', 'outer', (w) => (onFoot(w) && within(w, 4, 5)) || (w.act === 'sit' && w.b === 5)),
  garment('setDemi', 'outer', never),
  garment('overallWinter', 'outer', (w) => (onFoot(w) || w.act === 'sit') && within(w, 6, 9)),
  garment('setWinter', 'outer', never),
  garment('envelopeDemi', 'outer', (w) => w.act === 'lie' && within(w, 4, 5)),
  garment('envelopeWinter', 'outer', (w) => w.act === 'lie' && within(w, 6, 9)),
  garment('footmuff', 'outer', (w) => w.act === 'sit' && within(w, 8, 9)),
  garment('blanket', 'outer', (w) => w.act === 'lie' && within(w, 2, 3)),
  garment(
    'slingCover',
    'outer',
    (w) => w.act === 'carry' && (within(w, 4, 9) || (w.wet !== 'dry' && w.b >= 2)),
  ),
  garment('mittensThin', 'hands', (w) => (w.b === 5 && !isWetChill(w)) || (w.b === 4 && isInfant(w))),
  garment('mittensWarm', 'hands', (w) => within(w, 6, 9) && !isWalker(w)),
  garment('mittensWater', 'hands', (w) => isWalker(w) && (within(w, 6, 9) || isWetChill(w))),
  garment('socks', 'socks', (w) => within(w, 1, 5)),
  garment('woolSocks', 'socks', (w) => within(w, 6, 9)),
  garment('booties', 'feet', (w) => !onFoot(w) && within(w, 2, 3)),
  garment('sandals', 'feet', (w) => onFoot(w) && within(w, 0, 1) && !inForest(w)),
  garment(
    'sneakers',
    'feet',
    (w) => onFoot(w) && !hasWetFeet(w) && (within(w, 2, 3) || (within(w, 0, 1) && inForest(w))),
  ),
  garment(
    'rubberBoots',
    'feet',
    (w) => hasWetFeet(w) && (within(w, 2, 5) || (within(w, 0, 1) && inForest(w))),
  ),
  garment('bootsDemi', 'feet', (w) => onFoot(w) && !hasWetFeet(w) && within(w, 4, 5)),
  garment('bootsWinter', 'feet', (w) => onFoot(w) && within(w, 6, 9)),
]

/**
 * Follows from the rules: a new garment there joins this type, the order and the slot map by
 * itself, and a removed one fails to compile wherever a list still names it.
 */
export type OutfitItem = (typeof OUTFIT_RULES)[number]['id']
type Garment = { id: OutfitItem; slot: OutfitSlot }

export const OUTFIT_ORDER: readonly OutfitItem[] = OUTFIT_RULES.map(({ id }) => id)
/**
 * Keyed by plain string, so an id from elsewhere can be looked up; an unknown one gives undefined.
 */
export const OUTFIT_SLOT_OF: ReadonlyMap<string, OutfitSlot> = new Map(
  OUTFIT_RULES.map(({ id, slot }) => [id, slot]),
)

/**
 * Keeps the dressing order and leaves out the test function. For a child of 30 months walking in
 * rain at step 5 with wind 3 and no extras it gives hatDemi, longsleeve, fleece, tights, rainSuit,
 * overallDemi, mittensWater, socks and rubberBoots.
 */
export const garmentsFor = (walk: Walk): Garment[] =>
  OUTFIT_RULES.filter(({ isWorn }) => isWorn(walk)).map(({ id, slot }) => ({ id, slot }))

/** Garments whose sleeves can close over the hands. */
export const CUFF_ITEMS = [
  'overallLight',
  'overallDemi',
  'overallWinter',
  'envelopeDemi',
  'envelopeWinter',
] as const satisfies OutfitItem[]

/** Garments that a family may do without. */
export const OUTFIT_HIDEABLE = [
  'blanket',
  'footmuff',
  'cardigan',
  'booties',
  'windbreaker',
  'slingCover',
] as const satisfies OutfitItem[]

/**
 * Names of choices, not of slots, though some words are the same: 'head' here covers only the warm
 * hat and the helmet.
 */
export const OUTFIT_ALT_GROUPS = [
  'neck',
  'mid',
  'outer',
  'head',
  'lie',
  'muff',
  'legs',
  'base',
  'mitts',
  'infantBase',
] as const
export type OutfitGroup = (typeof OUTFIT_ALT_GROUPS)[number]

type Alternatives = {
  /** Garments that serve the same; the first is the one that is advised. */
  options: OutfitItem[][]
  /** The child's age in months. */
  from?: number
  until?: number
  /**
   * Single acts, not the modes of walkMode: what that calls 'foot' has to be written as 'walk' and
   * 'run'.
   */
  acts?: WalkAct[]
}

/**
 * The record type demands an entry for each group. Some options, such as 'dickey' or 'setDemi',
 * have a rule that is never true and so come up only through this table. A garment may stand in
 * several groups: 'overallDemi' leads a pair in 'outer' and is the second choice in 'lie'.
 */
export const OUTFIT_ALTERNATIVES: Readonly<Record<OutfitGroup, Alternatives>> = {
  neck: { options: [['snood', 'dickey']] },
  mid: { options: [['fleeceSuit', 'woolSuit']] },
  outer: {
    options: [
      ['overallDemi', 'setDemi'],
      ['overallWinter', 'setWinter'],
    ],
    from: 24,
    acts: ['sit', 'walk', 'run'],
  },
  head: { options: [['hatWarm', 'helmet']], from: 12 },
  lie: {
    options: [
      ['envelopeDemi', 'overallDemi'],
      ['envelopeWinter', 'overallWinter'],
    ],
    from: 3,
    acts: ['lie'],
  },
  muff: { options: [['footmuff', 'blanket']], acts: ['sit'] },
  legs: { options: [['tights', 'leggings']], from: 12 },
  base: { options: [['thermal', 'thermalWool']], from: 12 },
  mitts: { options: [['mittensWater', 'mittensWarm']], from: 12, acts: ['walk', 'run'] },
  infantBase: { options: [['sleepsuit', 'bodyLong']], until: 12 },
}
