/** What the outfit rules are asked for one child: its age, its walks, and what its family owns and likes. */

import { listOf, parseJson, recordOf } from '../../../core/platform/outside'
import { safeGet } from '../../../core/platform/storage'
import { currentLang } from '../../../core/text/lookup'
import {
  actsForAge,
  adviseOutfit,
  defaultAct,
  type OutfitRequest,
  THERMO_KINDS,
  walkExtrasFor,
} from '../../rules/outfits'
import { WALK_DURATIONS, type WalkWeather } from '../../rules/weatherFeel'
import {
  CUFF_ITEMS,
  OUTFIT_ALT_GROUPS,
  OUTFIT_ALTERNATIVES,
  type OutfitGroup,
  WALK_ACTS,
  WALK_EXTRAS,
} from '../../tables/garments'
import type { FamilyChild, OutfitSettings } from '../dashboard'

const HANDS = ['cuffs', 'mittens'] as const
/** Younger children have their sleeves closed over their hands. */
const MITTENS_MONTHS = 12
/** Where leggings are worn rather than tights. */
const LEGGINGS_LANGUAGES = ['en', 'it', 'es', 'fr']
/** Groups in which a family's own clothes tell what it prefers. */
const OWNED_GROUPS = ['neck', 'mid', 'outer', 'legs', 'base'] as const satisfies OutfitGroup[]

/** A garment of the family's own. */
export type Garment = {
  id: string
  item?: string
  at?: string | null
  sizeMm?: number | null
  /** Its sleeves close over the hands. */
  hands?: boolean | null
  photoId?: string | null
  maskId?: string | null
}

const oneOf = <Choice>(choices: readonly Choice[], stored: unknown): Choice | undefined =>
  choices.find((choice) => choice === stored)
const storedWalk = (babyId: string) => recordOf(parseJson(safeGet(`nuvika.outfit.${babyId}`)))

/** How a child goes for a walk, as a parent set it last. */
export function walkPrefs(babyId: string) {
  const { act, dur, thermo, extra, hands } = storedWalk(babyId)
  const extras = listOf(extra)
  return {
    act: oneOf(WALK_ACTS, act),
    dur: oneOf(WALK_DURATIONS, dur) ?? 'mid',
    thermo: oneOf(THERMO_KINDS, thermo) ?? 'normal',
    extra: WALK_EXTRAS.filter((known) => extras.includes(known)),
    hands: oneOf(HANDS, hands),
  }
}
type WalkPrefs = ReturnType<typeof walkPrefs>

type Alternatives = NonNullable<OutfitSettings['alt']>

export function savedAlternatives(babyId: string): Alternatives {
  const stored = recordOf(storedWalk(babyId).alt)
  const isOption = (group: OutfitGroup, index: unknown): index is number =>
    Number.isInteger(index) && OUTFIT_ALTERNATIVES[group].options[0]?.[Number(index)] !== undefined
  return Object.fromEntries(
    OUTFIT_ALT_GROUPS.flatMap((group) => {
      const index = stored[group]
      return isOption(group, index) ? [[group, index]] : []
    }),
  )
}

/** The choices in the child's record; those of an older app stand on the phone. */
export const familyOutfit = ({ id, outfit }: FamilyChild): OutfitSettings => ({
  ...outfit,
  alt: outfit?.alt ?? savedAlternatives(id),
})

type Family = { bias?: number; clothes?: readonly Garment[]; fam?: OutfitSettings; lang?: string }

export function adviceInput(
  sky: WalkWeather,
  months: number,
  prefs: WalkPrefs,
  { bias = 0, clothes = [], fam = {}, lang = currentLang }: Family = {},
) {
  const acts = actsForAge(months)
  const act = acts.find((allowed) => allowed === prefs.act) ?? defaultAct(months)
  const extras = walkExtrasFor(months, sky)
  const extra = extras.filter((allowed) => prefs.extra.includes(allowed))
  const hands = prefs.hands ?? (months < MITTENS_MONTHS ? 'cuffs' : 'mittens')

  const closing = CUFF_ITEMS.filter((item) => clothes.some((own) => own.item === item && own.hands))
  const cuffs = hands === 'cuffs' || (closing.length > 0 && closing)
  const alt: Alternatives = {
    ...(LEGGINGS_LANGUAGES.includes(lang) && { legs: 1 }),
    ...ownedAlternatives(clothes),
    ...fam.alt,
  }
  const { dur, thermo } = prefs
  const i: OutfitRequest = {
    ...{ sky, months, act, dur, thermo, extra },
    ...(bias !== 0 && { bias }),
    ...(cuffs && { cuffs }),
    ...(Object.keys(alt).length > 0 && { alt }),
    ...(fam.hide?.length && { hide: fam.hide }),
  }
  return { acts, act, extras, extra, hands, i, o: adviseOutfit(i) }
}

/** Who owns only the second of two garments that serve the same is advised that one. */
function ownedAlternatives(clothes: readonly Garment[]): Alternatives {
  return Object.fromEntries(
    OWNED_GROUPS.flatMap((group) => {
      const places = OUTFIT_ALTERNATIVES[group].options.flatMap((options: readonly string[]) =>
        clothes.map(({ item = '' }) => options.indexOf(item)),
      )
      const [place, ...others] = new Set(places.filter((index) => index >= 0))
      return place === undefined || others.length > 0 ? [] : [[group, place]]
    }),
  )
}
