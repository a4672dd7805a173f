/**
 * Brings all that the phone shows outside the app in line with the family's diary: what waits to ring, the widget,
 * and the lock screen. Whoever starts it does so at each return to the app.
 */

import { isNative, platform } from '../../../core/platform/app'
import { inTurn } from '../../../core/platform/jobs'
import { CHILD_IDS, DAY_IDS } from '../../../core/platform/noticeIds'
import { isPaused } from '../../../core/platform/pause'
import { MINUTE_MS } from '../../../core/platform/spans'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { setWidgetReminders } from '../../../core/platform/widget'
import { readQueue } from '../../../core/sync/outbox'
import { flushOutbox } from '../../../core/sync/writes'
import { currentLang } from '../../../core/text/lookup'
import { diaryText, loadDiaryTexts } from '../../texts'
import { cachedChildAnswer, type Dashboard, type FamilyChild } from '../dashboard'
import { FamilyLeft, type FamilyWork, familyWork, onFamilyLeft } from '../familyWork'
import { childName, withName } from '../names'
import { bedShifts } from '../plan/bedShifts'
import { onNannyChange } from '../widget/nanny'
import { reminderPayload } from '../widget/reminders'
import { liveActivitiesOn } from '../widget/statusCard'
import { updateBedPins, updateFeedPins } from './expected'
import { onFamilyPause } from './pauseChange'
import { type ChildReminder, planAllChildren, planReminders, sleepingChildren } from './plan'
import type { Family } from './scheduled'
import { forgetNotices, type Notice, setNotices } from './setNotices'
import { BED_PINS, FEED_PINS, type NotifySettings, readNotifySettings } from './settings'
import { showActivities, showStatus } from './status'
import { dropTakenWakes, replayWalkBack, replayWidgetWakes, widgetWakes, wokenChildren } from './taps'
import { reminderTitleBody } from './texts'
import { fillWidget } from './widgetData'

let latest: Family | undefined
let sentReminders: string | undefined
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
  const work = familyWork()
  return oneByOne(async () => {
    if (latest === family) await scheduleFamilyReminders(family, work)
  })
}

async function rerun(change: (answer: Dashboard) => Dashboard = (answer) => answer): Promise<void> {
  if (!latest) return
  try {
    await run({ ...latest, answer: change(latest.answer) })
  } catch (error) {
    if (!(error instanceof FamilyLeft)) console.error('Уведомления:', error)
  }
}

export const rerunFamilyScheduler = () => rerun()
onNannyChange(() => void rerunFamilyScheduler())

onFamilyPause('family', () =>
  rerun((answer) => ({
    ...answer,
    pause: isPaused() ? (answer.pause ?? { at: new Date().toISOString(), by: null }) : null,
  })),
)

/** Nothing of the last family is repeated for the next one, nor taken for known. */
onFamilyLeft(() => {
  latest = undefined
  sentReminders = undefined
})

export async function scheduleFamilyReminders(given: Family, work: FamilyWork): Promise<void> {
  await work.step(() => loadDiaryTexts())
  const answer = await takeTaps(given, work)
  const family = { ...given, answer }
  // A pause or the nanny's phone repeats this pass: it has to start from what is known now.
  if (latest === given) latest = family
  const { children } = family
  const childId = answer.baby?.id
  const hasSiblings = children.length > 1
  const now = Date.now()

  const due = planReminders(answer, readNotifySettings(), now).find((planned) => planned.kind === 'due')?.due
  await fillWidget(family, due, work)

  const woken = wokenChildren()
  const sleeping = sleepingChildren(answer, children, childId, (id) => Object.hasOwn(woken, id))
  if (platform() === 'ios' && liveActivitiesOn()) {
    await showActivities(answer, sleeping, hasSiblings, work)
  }

  keepPins([...children.flatMap(({ id }) => cachedChildAnswer(id) ?? []), answer], now, work)
  const settings = readNotifySettings()
  const all = planAllChildren(answer, children, cachedChildAnswer, settings, now, childId)
  const plan = all.filter(({ planned }) => planned.kind !== 'sleep')
  // The widget sets some of these itself when something is noted there.
  forgetNotices('family')
  await setNotices('family', plan.map(noticeOf), work)

  if (platform() === 'android') {
    const taken = new Set((await work.step(widgetWakes)).map(({ sleepId }) => sleepId))
    const asleep = sleeping.filter(({ sleep }) => !taken.has(sleep.id))
    await showStatus(answer, asleep, hasSiblings, work)
  }
  await sendReminders(family, plan, settings, work)
}

/** Writes down what was tapped outside the app; answers the dashboard as it is after that. */
async function takeTaps({ answer }: Family, work: FamilyWork): Promise<Dashboard> {
  const { sleep, walk } = answer
  const wakes = await replayWidgetWakes(sleep, work)
  const back = await replayWalkBack(walk, work)
  if (wakes.taken.length > 0 || back.taken || readQueue().length > 0) void sendTaps(wakes.taken, back.taken)
  return {
    ...answer,
    ...(wakes.endedAt && wokenUp(answer, wakes.endedAt)),
    ...(back.isOver && { walk: null }),
  }
}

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
