/** The words that the widget puts beside what it counts by itself. */

import { intlLocaleOf } from '../../../../shared/i18n/languages'
import { verbLabel } from '../../../core/text/labels'
import { capitalize } from '../../../core/text/locale'
import { type TextKey, translateIn } from '../../../core/text/lookup'
import { type DiaryTextKey, diaryText } from '../../texts'
import type { Sex } from '../dashboard'

/**
 * Used with `satisfies`, this has the compiler check each text key, while `as const` keeps the
 * exact names and keys.
 */
type Keys = Readonly<Record<string, DiaryTextKey | TextKey>>

/**
 * The left side is the contract with the widget, the right side the text to look up. Renaming on
 * the left changes what the widget receives. A text may go out twice: `dash.finish` is
 * `finishLabel` here and `finish` in HUB_LABELS.
 */
const LABELS = {
  emptyLabel: 'widget.empty',
  feedLabel: 'widget.feed',
  sleepLabel: 'widget.sleep',
  weightLabel: 'fld.weight',
  nextSleepLabel: 'widget.nextSleep',
  leapLabel: 'leap.now',
  overdueLabel: 'wake.overdue',
  bedRangeTpl: 'tile.sleepRange',
  bedUntilTpl: 'tile.sleepUntil',
  diaperLabel: 'diaper.title',
  sideL: 'side.l',
  sideR: 'side.r',
  startLabel: 'login.start',
  feedDueLabel: 'tile.feedDue',
  feedLongerLabel: 'tile.feedLonger',
  feedPlanLabel: 'feedPlan.auto',
  walkLabel: 'sec.walk',
  healthLabel: 'health.title',
  illDayTpl: 'ill.dayN',
  giveTpl: 'daily.giveBtn',
  givenAtTpl: 'daily.givenAt',
  yesterdayAtTpl: 'home.yesterdayAt',
  atTpl: 'hub.at',
  noHealthLabel: 'hist.noHealth',
  finishLabel: 'dash.finish',
  feedingNowLabel: 'dash.feeding',
  asleepLabel: 'dash.asleep',
  awakeTpl: 'widget.awake',
  usuallyTpl: 'widget.usually',
  nowLabel: 'widget.now',
  volumeLabel: 'csv.volume',
  nightLabel: 'gallery.night',
  wakeupsLabel: 'widget.wakeups',
  nightFeedsLabel: 'widget.nightFeeds',
  breastLabel: 'feed.breast',
  outfitLabel: 'outfit.title',
  wxOffLabel: 'widget.wxOff',
  durNow: 'dur.now',
  durMin: 'dur.min',
  durH: 'dur.h',
  durD: 'dur.d',
} as const satisfies Keys

/**
 * These go out as an object of their own under `hubLabels`, so short names such as `walk` or
 * `title` can't collide with the flat labels. Words that depend on the child's sex are added in
 * hubLabels instead.
 */
const HUB_LABELS = {
  title: 'widget.hub',
  bottle: 'feed.bottle',
  breast: 'feed.breast',
  paused: 'snd.pause',
  finish: 'dash.finish',
  switch: 'feed.switch',
  wet: 'diaper.wet',
  walk: 'walk.out',
  back: 'walk.back',
  sounds: 'snd.title',
  health: 'health.title',
  solids: 'solids.title',
  pump: 'pump.title',
  notes: 'note.title',
  water: 'por.water',
  bath: 'feature.bath',
  tummy: 'sec.tummy',
  mood: 'sec.mood',
  stash: 'dash.stash',
  weight: 'fld.weight',
  teeth: 'dash.teeth',
  moments: 'nav.moments',
  cheatsheets: 'nav.cheatsheets',
  milestones: 'nav.milestones',
  leaps: 'sec.leaps',
  nanny: 'nanny.title',
  outfit: 'outfit.title',
  sizes: 'sizes.menu',
  mama: 'mama.title',
  todos: 'todo.title',
} as const satisfies Keys

/** The texts of the keys, under the names by which the widget knows them. */
export const textsUnder = <Names extends Keys>(lang: string, keys: Names) =>
  Object.fromEntries(Object.entries(keys).map(([name, key]) => [name, diaryText(lang, key)]))

/**
 * Builds one flat record, with only the hub's words nested. Entries that come later would replace
 * earlier ones of the same name, so a new name has to differ from those in LABELS and from the
 * four of durationAffixes.
 */
export function widgetLabels(lang: string, sex: Sex, babyName: string, babyId: string | null) {
  // Joins the word for starting and the side through a text of its own, so that each language
  // decides on their order and what stands between them.
  const startWith = (side: DiaryTextKey) =>
    translateIn(lang, 'a11y.named', { name: diaryText(lang, 'widget.start'), value: diaryText(lang, side) })
  return {
    ...textsUnder(lang, LABELS),
    hubLabels: { ...hubLabels(lang, sex), baby: babyName, babyId },
    wokeLabel: verbLabel(lang, sex, 'wokeUp'),
    startLLabel: startWith('side.l'),
    startRLabel: startWith('side.r'),
    // The widget fills the time in by itself.
    asleepAtTpl: diaryText(lang, 'status.sleeping', { verb: verbLabel(lang, sex, 'fellAsleep') }),
    ...durationAffixes(lang),
    locale: intlLocaleOf(lang),
    lang,
  }
}

/**
 * Adds the words that a plain table can't give: two verbs that follow the child's sex, and
 * `dash.feeding` with a capital letter. LABELS sends that same text unchanged as
 * `feedingNowLabel`.
 */
export const hubLabels = (lang: string, sex: Sex) => ({
  ...textsUnder(lang, HUB_LABELS),
  sleep: verbLabel(lang, sex, 'fellAsleep'),
  awake: verbLabel(lang, sex, 'awake'),
  feeding: capitalize(diaryText(lang, 'dash.feeding'), intlLocaleOf(lang)),
})

/** What stands before and after a length of time that has passed, or that is to come. */
export function durationAffixes(lang: string) {
  // Cuts a text at the place of the duration: "in {d}" gives "in " and nothing after, "{d} ago"
  // gives nothing before and " ago". The spaces belong to the pieces and must stay.
  const around = (key: DiaryTextKey | TextKey) => {
    const [before = '', after] = diaryText(lang, key).split('{d}')
    // Without `{d}` there is no second piece; both sides are then empty, and the text isn't put in
    // front of the duration as a whole.
    return after === undefined ? ['', ''] : [before, after]
  }
  // The same split serves both directions, past and future, and the four pieces get names of their
  // own because they are spread into the flat labels.
  const [agoPrefix, agoSuffix] = around('dur.ago')
  const [inPrefix, inSuffix] = around('wake.in')
  return { agoPrefix, agoSuffix, inPrefix, inSuffix }
}
