/** What the lock screen says while a child sleeps, in the words that it fills in by itself. */

import { intlLocaleOf } from '../../../../shared/i18n/languages'
import { formatDiary } from '../../../core/platform/clock'
import { safeGet } from '../../../core/platform/storage'
import { verbLabel } from '../../../core/text/labels'
import { listJoin } from '../../../core/text/locale'
import { feedAnchorTime, normFeedFrom } from '../../rules/feedings'
import { lastMealOf } from '../../rules/meals'
import { instantOf } from '../../rules/records'
import { diaryText } from '../../texts'
import type { Dashboard, Sex } from '../dashboard'
import { childName, withName } from '../names'
import { textsUnder } from './labels'

type Kid = { id: string; name?: string | null; sex?: Sex }

/** Families have them unless they turned them off. */
export const liveActivitiesOn = (): boolean => safeGet('nuvika.lock.activity') !== '0'

/**
 * Prepares every text ahead, so that a title can be picked by who sleeps or by how many. The
 * titles grow fast with the family: 2 for two children, 12 for three, 60 for four.
 */
export function statusCardLabels(
  kids: readonly Kid[],
  lang: string,
  { live, plain }: { live: string; plain: string },
) {
  const isMany = kids.length > 1
  // The same sentence takes either a joined list of names or a bare number.
  const asleep = (names: string | number) => diaryText(lang, 'status.many', { names })
  // From two up to all of them: three children give 2 and 3, a single child gives none.
  const counts = kids.slice(1).map((_, index) => index + 2)
  const cardOf = (kid: Kid) => {
    const name = childName(kid, lang)
    const woke = verbLabel(lang, kid.sex, 'wokeUp')
    // No time is passed here, so `{time}` stays in the text for later: 'Уснула в {time}'.
    return {
      name,
      sub: diaryText(lang, 'status.sleeping', { verb: verbLabel(lang, kid.sex, 'fellAsleep') }),
      woke,
      button: withName(isMany ? name : undefined, woke),
      actionId: isMany ? `woke:${kid.id}` : 'woke',
    }
  }
  // With one child, `titles` and `counts` are empty and `many` is false, so only that child's own
  // `sub` speaks of the sleep.
  return {
    title: diaryText(lang, 'hist.sleep'),
    channel: live,
    plain,
    channelName: diaryText(lang, 'status.channel'),
    feedTpl: diaryText(lang, 'status.feed'),
    feedNone: diaryText(lang, 'status.feed.none'),
    many: isMany,
    kids: Object.fromEntries(kids.map((kid) => [kid.id, cardOf(kid)])),
    /** By who sleeps, in the order in which they fell asleep. */
    titles: Object.fromEntries(
      orderings(kids).map((some) => [
        some.map(({ id }) => id).join(),
        asleep(
          listJoin(
            some.map((kid) => childName(kid, lang)),
            intlLocaleOf(lang),
          ),
        ),
      ]),
    ),
    counts: Object.fromEntries(counts.map((count) => [count, asleep(count)])),
    feed: textsUnder(lang, {
      title: 'widget.feed',
      finish: 'dash.finish',
      switch: 'feed.switch',
      paused: 'snd.pause',
      since: 'walk.from',
      running: 'hist.wearNow',
    }),
  }
}

/** Every order of two or more of them. */
const orderings = (kids: readonly Kid[], before: readonly Kid[] = []): Kid[][] =>
  kids
    .filter((kid) => !before.includes(kid))
    .flatMap((kid) => {
      // Each step adds one child not yet in `before`, so the recursion ends when nobody is left.
      // Children are compared by identity, so the same objects must be passed down.
      const some = [...before, kid]
      // One child alone isn't an order to return, but longer ones start from it: Mia leads to Mia,
      // Leo, and Leo to Leo, Mia.
      return [...(some.length > 1 ? [some] : []), ...orderings(kids, some)]
    })

/** Nothing unless the child sleeps. */
export function sleepStatusText(
  dashboard: Dashboard,
  lang: string,
  sex: Sex,
): { title: string; body: string } | undefined {
  const { sleep, feedFrom } = dashboard
  if (!sleep || sleep.endedAt) return undefined
  const timeText = (at: number) => formatDiary(at, intlLocaleOf(lang), { hour: '2-digit', minute: '2-digit' })
  const meal = lastMealOf(dashboard)
  // NaN means that no meal is known, and the body then says so instead of showing a time.
  const fedAt = meal ? feedAnchorTime(meal, normFeedFrom(feedFrom)) : Number.NaN
  // Unlike the labels above, these texts get their times at once: a sleep since 21:30 reads
  // 'Уснула в 21:30'.
  return {
    title: diaryText(lang, 'status.sleeping', {
      verb: verbLabel(lang, sex, 'fellAsleep'),
      time: timeText(instantOf(sleep.startedAt)),
    }),
    body: Number.isNaN(fedAt)
      ? diaryText(lang, 'status.feed.none')
      : diaryText(lang, 'status.feed', { time: timeText(fedAt) }),
  }
}
