/** What a father can do for his child and for its mother. All texts stand here as their keys. */

import type { DadTopic } from '../notices/dadNudges'
import { FACT_TIPS, type Tip, type TipArt, tipTexts } from './factTips'

/**
 * Only groups the father's tips. `DAD_TIPS` below is laid out in this order, not by age.
 */
type Category = 'calm' | 'sleep' | 'care' | 'bond'
/**
 * The last part of a text key: 'nhs' becomes `tip.src.nhs`. A new source therefore needs a text
 * under that key too.
 */
type Source = 'aap' | 'nhs' | 'who' | 'practice' | 'firstAid'
type Options = {
  /** What of the app helps with it. */
  tool?: 'sounds' | 'feeding' | 'bath' | 'outfit' | 'health'
  /**
   * Ties a tip to one of the topics that the father's notices know. A tip without one simply lacks
   * the field.
   */
  topic?: DadTopic
}
type DadTip = Tip & Options & { category: Category }

/**
 * Builds a tip from its id and its span of weeks, both ends included. The texts follow from the id
 * alone: 'dad-bath' gets `tip.dad-bath.t`, `tip.dad-bath.l` and the steps `.s1` to `.s3`, so
 * renaming an id means renaming five texts. The options are spread last, and leaving them out adds
 * no fields. The kind 'dad' tells these tips from the facts once both stand in `TIPS`.
 */
const dadTip = (
  id: string,
  fromW: number,
  toW: number,
  art: TipArt,
  category: Category,
  source: Source,
  options?: Options,
): DadTip => ({
  ...{ id, kind: 'dad', fromW, toW, art, category, source: `tip.src.${source}` },
  ...tipTexts(id),
  ...options,
})

/**
 * The key has to be one of `MILESTONE_SKILLS`. The guide's test checks that for all `TIPS`, but it
 * doesn't check the keys given to `picture`.
 */
const skill = (key: string): TipArt => ({ kind: 'skill', key })
const picture = (key: string): TipArt => ({ kind: 'tip', key })

/**
 * The spans overlap on purpose of the list: in week 60 both 'dad-bath' (2 to 60) and 'dad-tantrum'
 * (60 to 200) fit. A picture may serve several tips, as 'calm-breath' does here and among the
 * facts. The order by first week that the test asks of `FACT_TIPS` doesn't hold here.
 */
export const DAD_TIPS: readonly DadTip[] = [
  dadTip('dad-tiger', 2, 20, picture('dad-tiger'), 'calm', 'aap', { tool: 'sounds' }),
  dadTip('dad-skin', 0, 14, picture('dad-skin'), 'calm', 'who'),
  dadTip('dad-burp', 0, 22, picture('dad-burp'), 'calm', 'aap'),
  dadTip('dad-pause', 0, 200, picture('dad-pause'), 'calm', 'practice', { topic: 'emotions' }),
  dadTip('dad-burnout', 4, 104, skill('shy'), 'calm', 'practice', { topic: 'emotions' }),
  dadTip('dad-tantrum', 60, 200, picture('calm-breath'), 'calm', 'practice', { topic: 'parenting' }),
  dadTip('dad-hit-bite', 56, 200, skill('understands-no'), 'calm', 'practice', { topic: 'parenting' }),
  dadTip('dad-no-breast', 4, 78, picture('dad-no-breast'), 'sleep', 'practice', {
    tool: 'sounds',
    topic: 'mom',
  }),
  dadTip('dad-safe-sleep', 0, 52, picture('dad-safe-sleep'), 'sleep', 'who'),
  dadTip('dad-night', 0, 78, picture('dad-night'), 'sleep', 'nhs', { tool: 'sounds' }),
  dadTip('dad-toddler-bed', 56, 200, picture('sleep-cycle'), 'sleep', 'practice', {
    tool: 'sounds',
    topic: 'parenting',
  }),
  dadTip('dad-first-days', 0, 10, picture('moro'), 'care', 'aap'),
  dadTip('dad-solo', 0, 78, skill('calms'), 'care', 'practice', { topic: 'parenting' }),
  dadTip('dad-bottle', 2, 44, picture('hiccups'), 'care', 'who', { tool: 'feeding' }),
  dadTip('dad-diaper', 0, 56, picture('dad-diaper'), 'care', 'nhs'),
  dadTip('dad-bath', 2, 60, picture('dad-bath'), 'care', 'nhs', { tool: 'bath' }),
  dadTip('dad-carrier', 4, 56, picture('dad-carrier'), 'care', 'nhs'),
  dadTip('dad-walk-pack', 4, 200, picture('dad-walk-pack'), 'care', 'nhs', { tool: 'outfit' }),
  dadTip('dad-fall', 8, 104, skill('rolls'), 'care', 'aap'),
  dadTip('dad-fever', 0, 200, skill('notices-upset'), 'care', 'aap', { tool: 'health' }),
  dadTip('dad-solids', 24, 68, picture('dad-solids'), 'care', 'who'),
  dadTip('dad-choke', 24, 200, skill('finger-feeds'), 'care', 'firstAid'),
  dadTip('dad-potty', 78, 200, skill('sits-alone'), 'care', 'practice', { topic: 'parenting' }),
  dadTip('dad-floor', 12, 56, picture('dad-floor'), 'bond', 'aap'),
  dadTip('dad-only-mom', 24, 156, picture('dad-only-mom'), 'bond', 'practice', { topic: 'mom' }),
  dadTip('dad-book', 20, 200, picture('dad-book'), 'bond', 'aap'),
  dadTip('dad-play', 36, 104, picture('dad-play'), 'bond', 'practice', { topic: 'parenting' }),
  dadTip('dad-rough-play', 56, 200, skill('kicks-ball'), 'bond', 'practice', { topic: 'parenting' }),
  dadTip('dad-autonomy', 88, 200, skill('helps-dress'), 'bond', 'practice', { topic: 'parenting' }),
  dadTip('dad-sibling', 78, 200, skill('takes-turns'), 'bond', 'practice', { topic: 'mom' }),
]

/** All tips of the guide. */
export const TIPS: readonly Tip[] = [...FACT_TIPS, ...DAD_TIPS]

/**
 * All texts follow from the id, with exactly three helps: 'evening' gives `dad.mom.evening.h1` to
 * `.h3`. In `DAD_STAGES` each span starts in the week after the one before it ends, 0 to 12, then
 * 13 to 25, so that a week from 0 to 200 has exactly one stage. Move two neighbours together.
 */
const stage = (id: string, fromW: number, toW: number) => ({
  ...{ id, fromW, toW },
  title: `dad.mom.${id}.t`,
  sub: `dad.mom.${id}.sub`,
  what: `dad.mom.${id}.w`,
  helps: [`dad.mom.${id}.h1`, `dad.mom.${id}.h2`, `dad.mom.${id}.h3`],
})

/** How the mother may feel while the child is so many weeks old, and what helps her. */
export const DAD_STAGES = [
  { ...stage('postpartum', 0, 12), urgent: 'dad.mom.postpartum.urgent' },
  stage('evening', 13, 25),
  stage('solids', 26, 51),
  stage('toddler', 52, 103),
  stage('preschool', 104, 200),
]

/** What happens between parents, with what to do then and what not. */
export const DAD_SITUATIONS = [
  'mentalload',
  'tears',
  'evening',
  'rest',
  'feeding',
  'gatekeep',
  'inlaws',
  'touched',
  'pmad',
  'work',
].map((id) => ({
  id,
  title: `dad.sit.${id}.t`,
  sub: `dad.sit.${id}.sub`,
  lead: `dad.sit.${id}.l`,
  do: `dad.sit.${id}.do`,
  dont: `dad.sit.${id}.dont`,
}))
