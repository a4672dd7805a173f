/** Short illustrated facts about a baby of so many weeks. All texts stand here as their keys. */

/** The picture of a milestone's skill, or one of the tips' own. */
export type TipArt = { kind: 'skill' | 'tip'; key: string }

/** What every tip of the guide consists of. */
export type Tip = {
  id: string
  kind: string
  /** The first and the last week of age. */
  fromW: number
  toW: number
  art: TipArt
  title: string
  lead: string
  steps: readonly [string, string, string]
  source: string
}

export const tipTexts = (id: string) => ({
  title: `tip.${id}.t`,
  lead: `tip.${id}.l`,
  steps: [`tip.${id}.s1`, `tip.${id}.s2`, `tip.${id}.s3`] as const,
})

export const factTip = (id: string, fromW: number, toW: number, art: TipArt, source: string) => ({
  ...{ id, kind: 'fact' as const, fromW, toW, art, source },
  ...tipTexts(id),
})

const skill = (key: string): TipArt => ({ kind: 'skill', key })
const picture = (key: string): TipArt => ({ kind: 'tip', key })

const AAP = 'tip.src.aap'
const CDC = 'tip.src.cdc'
const NHS = 'tip.src.nhs'

export const FACT_TIPS: readonly Tip[] = [
  factTip('vision', 0, 12, skill('follows-eyes'), AAP),
  factTip('moro', 0, 14, picture('moro'), AAP),
  factTip('hiccups', 0, 18, picture('hiccups'), NHS),
  factTip('voice', 0, 22, skill('coos'), AAP),
  factTip('tummy-neck', 2, 22, skill('head-up'), AAP),
  factTip('fists', 6, 20, skill('hands-to-mouth'), AAP),
  factTip('drool', 9, 28, picture('drool'), AAP),
  factTip('sleep-cycle', 12, 32, picture('sleep-cycle'), NHS),
  factTip('mirror', 16, 44, picture('mirror'), AAP),
  factTip('object-perm', 24, 48, skill('finds-hidden'), AAP),
  factTip('gravity', 28, 60, picture('gravity'), AAP),
  factTip('strangers', 28, 60, skill('knows-people'), CDC),
  factTip('pointing', 36, 68, skill('points-interest'), CDC),
  factTip('understand', 40, 82, skill('first-words'), AAP),
  factTip('barefoot', 42, 92, skill('first-steps'), AAP),
  factTip('tantrum-brain', 60, 112, picture('calm-breath'), NHS),
]
