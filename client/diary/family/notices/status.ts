/** What the lock screen says of a sleep, a feeding or a walk that goes on. */

import { DAY_IDS } from '../../../core/platform/noticeIds'
import { LocalNotifications, scheduleNotifications } from '../../../core/platform/notifications'
import {
  hideLiveStatus,
  showLiveStatus,
  startFeedActivity,
  startSleepActivity,
  startWalkActivity,
  stopFeedActivity,
  stopSleepActivity,
  stopWalkActivity,
} from '../../../core/platform/widget'
import { verbLabel } from '../../../core/text/labels'
import { listJoin } from '../../../core/text/locale'
import { currentLang, intlLocale } from '../../../core/text/lookup'
import { SIDE_LABEL_KEYS } from '../../rules/feedings'
import { type DiaryTextKey, diaryText } from '../../texts'
import type { Dashboard } from '../dashboard'
import { type FamilyWork, onFamilyLeft } from '../familyWork'
import { withName } from '../names'
import { sleepStatusText } from '../widget/statusCard'
import type { SleepingChild } from './plan'
import { sleepingSince, timeText } from './texts'

/** Android's channels: for a status that it shows live, and for a plain notice. */
export const STATUS_CHANNELS = { live: 'live1', plain: 'status2' }
/** The lock screen has room for so many buttons. */
const MOST_BUTTONS = 3
const LOW_IMPORTANCE = 2

const text = (key: DiaryTextKey, values?: Record<string, unknown>) => diaryText(currentLang, key, values)
const wokeLabel = (sex: string) => verbLabel(currentLang, sex, 'wokeUp')
const namesOf = (children: readonly SleepingChild[]) =>
  listJoin(
    children.map(({ name }) => name),
    intlLocale,
  )

type GoingOn = {
  /** The current child's. */
  answer: Dashboard
  hasSiblings: boolean
  /** Who sleeps; nothing when that isn't known of every child. */
  sleeping?: readonly SleepingChild[]
}

// ---- iOS: live activities ----

export async function showActivities(goingOn: GoingOn, { step }: FamilyWork): Promise<void> {
  const { answer, hasSiblings, sleeping } = goingOn
  const { feedingNow, walk } = answer
  if (sleeping) {
    await step(() =>
      sleeping.length > 0
        ? startSleepActivity(sleepActivity(answer, sleeping, hasSiblings))
        : stopSleepActivity(),
    )
  }
  await step(() => (feedingNow ? startFeedActivity(feedActivity(feedingNow)) : stopFeedActivity()))
  await step(() => (walk ? startWalkActivity(walkActivity(walk)) : stopWalkActivity()))
}

const feedActivity = ({ id, resumedAt, durationMs, side }: NonNullable<Dashboard['feedingNow']>) => ({
  feedingId: id,
  resumedAt,
  durationMs: durationMs ?? 0,
  finishLabel: text('dash.finish'),
  title: text('widget.feed'),
  subtitle: text(side ? SIDE_LABEL_KEYS[side] : 'feed.breast'),
})

const walkActivity = ({ id, at }: NonNullable<Dashboard['walk']>) => ({
  walkId: id,
  startedAt: at,
  backLabel: text('walk.back'),
  title: text('sec.walk'),
  subtitle: text('walk.since', { time: timeText(at) }),
})

function sleepActivity({ baby, wake }: Dashboard, sleeping: readonly SleepingChild[], hasSiblings: boolean) {
  const rows = sleeping.map(({ id, name, sex, sleep }) => ({
    name,
    startedAt: sleep.startedAt,
    sleepId: sleep.id,
    wokeLabel: wokeLabel(sex),
    sub: sleepingSince(sleep.startedAt, sex),
    ...(id && { baby: id }),
  }))
  const [first] = rows
  if (!first) return {}
  const { name, sub, ...shown } = first
  const isSeveral = rows.length > 1
  return {
    ...shown,
    title: isSeveral ? text('status.many', { names: namesOf(sleeping) }) : text('hist.sleep'),
    subtitle: withName(hasSiblings ? name : undefined, sub),
    ...(isSeveral && { rows, countLabel: text('status.many', { names: rows.length }) }),
    ...(wake?.sleepMs && sleeping[0]?.id === (baby?.id ?? '') && { usualMs: wake.sleepMs }),
  }
}

// ---- Android: a status that is shown live, or a plain notice that stays ----

type Shown = { sleep?: string; walk?: string }

/** What the phone shows already, by its title and body. A new page doesn't know: another one may have shown something. */
let shown: Shown = {}
onFamilyLeft(() => {
  shown = {}
})

type Summary = { title: string; body: string }
const keyOf = (summary: Summary | undefined) => (summary ? `${summary.title}|${summary.body}` : '')

export async function showStatus(goingOn: GoingOn, work: FamilyWork): Promise<void> {
  const { answer, hasSiblings, sleeping } = goingOn
  if (sleeping?.length || answer.walk) await work.step(createPlainChannel)
  if (sleeping) await showSleep(sleeping, hasSiblings, work)
  await showWalk(answer, work)
}

let hasChannel = false

/** Without its channel a notice is taken, and never shown. The phone itself needs it when a child wakes up. */
async function createPlainChannel() {
  if (hasChannel) return
  await LocalNotifications.createChannel({
    id: STATUS_CHANNELS.plain,
    name: text('status.channel'),
    importance: LOW_IMPORTANCE,
  })
  hasChannel = true
}

async function showSleep(sleeping: readonly SleepingChild[], hasSiblings: boolean, work: FamilyWork) {
  const summary = summaryOf(sleeping, hasSiblings)
  const key = keyOf(summary)
  if (key === shown.sleep) return
  const [only, ...others] = sleeping
  if (!summary || !only) {
    if (!(await work.step(() => hideLiveStatus()))) return
    // Some phones take away the walk's, too.
    shown.walk = undefined
  } else {
    const action = others.length === 0 && {
      action: wokeLabel(only.sex),
      ...(hasSiblings && { actionId: wakeActionOf(only) }),
    }
    const payload = { ...statusPayload(sleeping, hasSiblings), ...action }
    if (!(await work.step(() => showLiveStatus(payload)))) {
      const actionTypeId = hasSiblings ? await work.step(() => registerWakeActions(sleeping)) : 'woke'
      if (!(await showPlain({ id: DAY_IDS.sleepStatus, ...summary, actionTypeId }, work))) return
    }
  }
  shown.sleep = key
}

async function showWalk({ walk }: Dashboard, work: FamilyWork) {
  const summary = walk
    ? { title: text('sec.walk'), body: text('walk.since', { time: timeText(walk.at) }) }
    : undefined
  const key = keyOf(summary)
  if (key === shown.walk) return
  if (!summary) {
    if (!(await work.step(() => hideLiveStatus(DAY_IDS.walkStatus)))) return
  } else {
    const payload = {
      channel: STATUS_CHANNELS.live,
      name: text('status.channel'),
      ...summary,
      action: text('walk.back'),
      since: walk?.at,
      id: DAY_IDS.walkStatus,
      icon: 'walk',
      actionId: 'walk-back',
    }
    if (!(await work.step(() => showLiveStatus(payload)))) {
      if (!(await showPlain({ id: DAY_IDS.walkStatus, ...summary, actionTypeId: 'walk-back' }, work))) return
    }
  }
  shown.walk = key
}

function summaryOf(sleeping: readonly SleepingChild[], hasSiblings: boolean): Summary | undefined {
  const texts = sleeping.flatMap(({ name, sex, answer }) => {
    const status = sleepStatusText(answer, currentLang, sex)
    return status ? [{ name, ...status }] : []
  })
  const [only] = texts
  if (!only) return undefined
  if (texts.length === 1)
    return { title: withName(hasSiblings ? only.name : undefined, only.title), body: only.body }
  return {
    title: text('status.many', { names: namesOf(sleeping) }),
    body: texts.map(({ name, title }) => withName(name, title)).join('\n'),
  }
}

const wakeActionOf = ({ id }: Pick<SleepingChild, 'id'>) => `woke:${id}`

/** With it comes what is left to show when one of the children has woken up: the phone does that by itself. */
function statusPayload(sleeping: readonly SleepingChild[], hasSiblings: boolean): object {
  return {
    channel: STATUS_CHANNELS.live,
    plain: STATUS_CHANNELS.plain,
    name: text('status.channel'),
    ...summaryOf(sleeping, hasSiblings),
    since: sleeping[0]?.sleep.startedAt,
    woke: sleeping.slice(0, MOST_BUTTONS).map((child) => ({
      label: withName(hasSiblings ? child.name : undefined, wokeLabel(child.sex)),
      sleepId: child.sleep.id,
      actionId: hasSiblings ? wakeActionOf(child) : 'woke',
      ...(child.id && { baby: child.id }),
      rest: statusPayload(
        sleeping.filter((other) => other !== child),
        hasSiblings,
      ),
    })),
  }
}

/** Buttons for a notice of several sleeping children; answers under which name the phone has them. */
export async function registerWakeActions(
  sleeping: readonly Pick<SleepingChild, 'id' | 'name' | 'sex'>[],
): Promise<string> {
  const id = `woke-${sleeping.map((child) => child.id).join('-')}`
  const actions = sleeping.slice(0, MOST_BUTTONS).map((child) => ({
    id: wakeActionOf(child),
    title: withName(child.name, wokeLabel(child.sex)),
  }))
  try {
    await LocalNotifications.registerActionTypes({ types: [{ id, actions }] })
  } catch (error) {
    console.error('Кнопки карточки:', error)
  }
  return id
}

type Plain = Summary & { id: number; actionTypeId: string }

/** Answers whether it is shown. Nobody is asked for the permission. */
async function showPlain(notice: Plain, work: FamilyWork): Promise<boolean> {
  const { display } = await work.step(() => LocalNotifications.checkPermissions())
  if (display !== 'granted') return false
  const status = {
    ...notice,
    largeBody: notice.body,
    ongoing: true,
    autoCancel: false,
    channelId: STATUS_CHANNELS.plain,
  }
  await work.step(() => scheduleNotifications([status], work.check))
  return true
}
