/**
 * Brings all that the phone shows outside the app in line with the family's diary: what waits to ring, the widget,
 * and the lock screen. Whoever starts it does so at each return to the app.
 */

import { isNative, platform } from '../../../core/platform/app'
import { inTurn, tryAll } from '../../../core/platform/jobs'
import { CHILD_IDS, DAY_IDS } from '../../../core/platform/noticeIds'
import { recordOf } from '../../../core/platform/outside'
import { isPaused } from '../../../core/platform/pause'
import { MINUTE_MS } from '../../../core/platform/spans'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { setWidgetReminders } from '../../../core/platform/widget'
import { readQueue } from '../../../core/sync/outbox'
import { flushOutbox } from '../../../core/sync/writes'
import { currentLang } from '../../../core/text/lookup'
import { onSynced } from '../../mirror/sync'
import { diaryText, loadDiaryTexts } from '../../texts'
import {
  cachedChildAnswer,
  childAnswers,
  type Dashboard,
  type FamilyChild,
  loadDashboard,
} from '../dashboard'
import { type FamilyWork, familyWork, NoLongerWanted, onFamilyLeft } from '../familyWork'
import { queueDoseReminders } from '../medicine/scheduleDoses'
import { childName, withName } from '../names'
import { bedShifts } from '../plan/bedShifts'
import { onNannyChange } from '../widget/nanny'
import { reminderPayload } from '../widget/reminders'
import { liveActivitiesOn } from '../widget/statusCard'
import { updateBedPins, updateFeedPins } from './expected'
import { onFamilyPause } from './pauseChange'
import { type ChildReminder, planAllChildren, sleepingChildren } from './plan'
import type { Family } from './scheduled'
import { forgetNotices, type Notice, setNotices } from './setNotices'
import { BED_PINS, FEED_PINS, type NotifySettings, readNotifySettings } from './settings'
import { showActivities, showStatus } from './status'
import { dropTakenWakes, replayWalkBack, replayWidgetWakes, widgetWakes, wokenChildren } from './taps'
import { reminderTitleBody } from './texts'
import { fillWidget } from './widgetData'

let latest: Family | undefined
let sentReminders: string | undefined
/** Ends the last pass where it only fills the widget. */
let newest = new AbortController()
const oneByOne = inTurn()

/** One pass at a time; of those that wait for their turn, only the last one runs. */
export function runFamilyScheduler(
  answer: Dashboard,
  features?: Family['features'],
  showsName = false,
  units: unknown = 'metric',
  children: readonly FamilyChild[] = [],
  asksPartner = false,
  userId = '',
): Promise<void> {
  return run({ answer, features, showsName, units, children, asksPartner, userId })
}

function run(family: Family): Promise<void> {
  if (!isNative()) return Promise.resolve()
  latest = family
  newest.abort()
  newest = new AbortController()
  const { signal } = newest
  const work = familyWork()
  const widgetWork = familyWork(signal)
  return oneByOne(async () => {
    if (signal.aborted) return
    const doses = queueDoseReminders()
    const known = await takeTaps(family, work)
    // What repeats this pass has to start from what is known now.
    if (!signal.aborted) latest = known
    await tryAll(
      () => scheduleFamilyReminders(known, work),
      () => showGoingOn(known, work),
      () => doses,
      // Its pictures and notes may be long on their way: they hold up nothing that is to ring.
      () => untilNewer(signal, () => fillWidget(known, widgetWork)),
    )
  })
}

const untilNewer = async (signal: AbortSignal, fill: () => Promise<void>) => {
  if (signal.aborted) return
  const overtaken = new Promise<void>((resolve) => {
    signal.addEventListener('abort', () => resolve(), { once: true })
  })
  await Promise.race([fill(), overtaken])
}

/** Runs again with the child's day as the diary has it by now, unless a screen has told something newer. */
async function rerun(change: (answer: Dashboard) => Dashboard = (answer) => answer): Promise<void> {
  const before = latest
  const childId = before?.answer.baby?.id
  try {
    const answer = childId === undefined ? undefined : await loadDashboard(childId)
    if (!latest) return
    await run({ ...latest, answer: change((latest === before && answer) || latest.answer) })
  } catch (error) {
    if (!(error instanceof NoLongerWanted)) console.error('Уведомления:', error)
  }
}

export const rerunFamilyScheduler = () => rerun()
onNannyChange(() => void rerunFamilyScheduler())
// The other parent has fed the child, or given its medicine.
onSynced(() => void rerunFamilyScheduler())

onFamilyPause('family', () =>
  rerun((answer) => ({
    ...answer,
    pause: isPaused() ? (answer.pause ?? { at: new Date().toISOString(), by: null }) : null,
  })),
)

/** Nothing of the last family is repeated for the next one, nor taken for known. */
onFamilyLeft(() => {
  latest = undefined
  newest.abort()
  sentReminders = undefined
})

// ---- One pass ----

/** Writes down what was tapped outside the app; answers the family as it is after that. */
async function takeTaps(family: Family, work: FamilyWork): Promise<Family> {
  await work.step(() => loadDiaryTexts())
  await loadSiblings(family, work)
  const { answer } = family
  const { sleep, walk } = answer
  const wakes = await replayWidgetWakes(sleep, work)
  const back = await replayWalkBack(walk, work)
  if (wakes.taken.length > 0 || back.taken || readQueue().length > 0) void sendTaps(wakes.taken, back.taken)
  return {
    ...family,
    answer: {
      ...answer,
      ...(wakes.endedAt && wokenUp(answer, wakes.endedAt)),
      ...(back.isOver && { walk: null }),
    },
  }
}

const siblingsOf = ({ answer, children }: Family) => children.filter(({ id }) => id !== answer.baby?.id)

/** Where the diary can't be read, what was last known of a child still holds. */
async function loadSiblings(family: Family, { step }: FamilyWork) {
  const load = async ({ id }: FamilyChild) => {
    const answer = await step(() => loadDashboard(id))
    if (answer) childAnswers.set(id, answer)
  }
  await Promise.all(siblingsOf(family).map(load))
}

/** The children of whom nothing is known: all that the phone tells of them stays as it is. */
const unreadIn = (family: Family) =>
  new Set<unknown>(siblingsOf(family).flatMap(({ id }) => (cachedChildAnswer(id) ? [] : [id])))

/** The sleep has ended among those of the day, too. */
function wokenUp({ sleep, since }: Dashboard, endedAt: string): Partial<Dashboard> {
  if (!sleep) return {}
  const sleeps = since?.sleeps?.map((row) => (row.id === sleep.id ? { ...row, endedAt } : row))
  return { sleep: { ...sleep, endedAt }, since: { ...since, sleeps } }
}

/** The widget goes on telling of a tap until it hears that the diary has it. */
async function sendTaps(sleepIds: string[], walkId: string | undefined) {
  try {
    await flushOutbox()
    await dropTakenWakes(sleepIds, walkId)
  } catch (error) {
    console.error('Очередь:', error)
  }
}

export async function scheduleFamilyReminders(family: Family, work: FamilyWork): Promise<void> {
  const { answer, children } = family
  const now = Date.now()
  keepPins([...siblingsOf(family).flatMap(({ id }) => cachedChildAnswer(id) ?? []), answer], now, work)
  const settings = readNotifySettings()
  const all = planAllChildren(answer, children, cachedChildAnswer, settings, now, answer.baby?.id)
  const plan = all.filter(({ planned }) => planned.kind !== 'sleep')
  const unread = unreadIn(family)
  // The widget sets some of these itself when something is noted there.
  forgetNotices('family')
  await setNotices('family', plan.map(noticeOf), work, ({ extra }) => unread.has(recordOf(extra).baby))
  await sendReminders(family, plan, settings, work)
}

async function showGoingOn(family: Family, work: FamilyWork): Promise<void> {
  const { answer, children } = family
  const woken = wokenChildren()
  const isUp = (id: string) => Object.hasOwn(woken, id)
  const sleeping = sleepingChildren(answer, children, answer.baby?.id, isUp)
  const shown = {
    answer,
    hasSiblings: children.length > 1,
    // They share one card: while nobody knows of one child, it stays as it is.
    sleeping: unreadIn(family).size > 0 ? undefined : sleeping,
  }
  if (platform() === 'ios' && liveActivitiesOn()) await showActivities(shown, work)
  if (platform() === 'android') {
    const taken = new Set((await work.step(widgetWakes)).map(({ sleepId }) => sleepId))
    await showStatus(
      { ...shown, sleeping: shown.sleeping?.filter(({ sleep }) => !taken.has(sleep.id)) },
      work,
    )
  }
}

function keepPins(answers: readonly Dashboard[], now: number, work: FamilyWork) {
  work.check()
  const { bedPin, feedPin } = readNotifySettings()
  keep(BED_PINS, updateBedPins(answers, bedPin, now, bedShifts()))
  keep(FEED_PINS, updateFeedPins(answers, feedPin, now))
}

function keep(key: string, pins: object) {
  const text = JSON.stringify(pins)
  if (text !== (safeGet(key) ?? '{}')) safeSet(key, text)
}

function noticeOf(reminder: ChildReminder): Notice {
  const { planned, childId } = reminder
  const at = planned.kind === 'due' ? planned.due.at : planned.kind === 'sleep' ? planned.since : planned.at
  return {
    id: planned.id,
    ...reminderTitleBody(reminder),
    schedule: { at: new Date(at), allowWhileIdle: true },
    ...(childId && { extra: { baby: childId } }),
    ...(planned.kind === 'feed' && { actionTypeId: 'fed' }),
  }
}

/** With these the widget itself sets the next reminder when something is noted there. */
async function sendReminders(
  { answer, children }: Family,
  plan: readonly ChildReminder[],
  settings: NotifySettings,
  work: FamilyWork,
) {
  const title = diaryText(currentLang, 'notify.feed.title')
  const hasSiblings = children.length > 1
  const feeds = hasSiblings
    ? children.map((child, position) => ({
        id: DAY_IDS.feed + CHILD_IDS * position,
        baby: child.id,
        title: withName(childName(child), title),
      }))
    : [{ id: DAY_IDS.feed, baby: answer.baby?.id ?? null, title }]
  const payload = reminderPayload({
    planned: plan,
    feeds,
    everyMs: intervalOf(answer, hasSiblings, settings),
    notBefore: settings.snoozeUntil,
    feedBody: diaryText(currentLang, 'notify.feed.body'),
    fed: 'fed',
  })
  const text = JSON.stringify(payload)
  if (text === sentReminders) return
  if (await work.step(() => setWidgetReminders('notify', payload))) sentReminders = text
}

function intervalOf({ baby }: Dashboard, hasSiblings: boolean, settings: NotifySettings): number | null {
  const { feedLeadMin, feedIntervalMin, feedNight } = settings
  if (feedLeadMin === null) return feedIntervalMin === null ? null : feedIntervalMin * MINUTE_MS
  const isOwn = feedLeadMin === 0 && feedNight && !hasSiblings
  return isOwn && baby?.feedOwnMin ? baby.feedOwnMin * MINUTE_MS : null
}
