/** Sets the notices of one row: what it has to announce from now on, and nothing else. */

import type { LocalNotificationSchema } from '@capacitor/local-notifications'
import { platform } from '../../../core/platform/app'
import { inTurn, quietly } from '../../../core/platform/jobs'
import { DAY_IDS, NotificationIdRanges } from '../../../core/platform/noticeIds'
import {
  answered as answeredIn,
  LocalNotifications,
  scheduleNotifications,
} from '../../../core/platform/notifications'
import { type FamilyWork, onFamilyLeft } from '../familyWork'
import { recordQuietIds } from './quietIds'
import { hasOwnPlaces, isInRow, type NoticeRow } from './rows'

/** A notice without an id gets a free one of its row. */
export type Notice = Omit<LocalNotificationSchema, 'id'> & { id?: number }
export type PlacedNotice = Notice & { id: number }

export type Outcome = {
  /** The notices that there was room for, with their ids. */
  notices: PlacedNotice[]
  /** Whether they wait on the phone now. They don't while the family hasn't allowed notifications. */
  isSet: boolean
}

/** iOS keeps so many waiting notices and drops others without a word. */
const IOS_PLACES = 64
/** 24 doses, three days of a parent's own medicine, the upright alarm and the stories' bedtime. */
const OWN_PLACES = 29
const PHONE_LIMIT_MS = 10_000
const QUIET_ROWS: readonly NoticeRow[] = ['todo', 'formula', 'meal', 'dad']

export type Waiting = { id: number; schedule?: LocalNotificationSchema['schedule']; extra?: unknown }
/** Whether a notice of the row stays as it is, though it isn't among the new ones. */
type IsKept = (notice: Waiting) => boolean

/** What each row was last set to, as long as it is sure that the phone has it. */
const remembered = new Map<NoticeRow, { text: string; notices: PlacedNotice[] }>()
const oneByOne = inTurn()

/**
 * The phone never lacks a notice that is still right: the new ones are set before the old ones go, so that a run
 * that breaks off leaves too many rather than too few. What rang already stays until somebody has read it.
 * Fails as the phone does; the next run then starts afresh.
 */
export const setNotices = (
  row: NoticeRow,
  notices: readonly Notice[],
  work: FamilyWork,
  isKept: IsKept = () => false,
): Promise<Outcome> => oneByOne(() => setRow(row, notices, work, isKept))

/** Where something else may have changed the notices of a row: the next run sets them in any case. */
export const forgetNotices = (row: NoticeRow) => void remembered.delete(row)

onFamilyLeft(() => remembered.clear())

async function setRow(
  row: NoticeRow,
  wanted: readonly Notice[],
  work: FamilyWork,
  isKept: IsKept,
): Promise<Outcome> {
  const isReplaced = (notice: Waiting) => isInRow(notice.id, row) && !isLasting(notice.id) && !isKept(notice)
  const ask = <Answer>(call: () => Promise<Answer>) => work.step(() => answered(call()))
  const cancel = async (these: readonly Waiting[]) => {
    const notifications = these.map(({ id }) => ({ id }))
    if (notifications.length > 0) await ask(() => LocalNotifications.cancel({ notifications }))
  }
  const { display } = await ask(() => LocalNotifications.checkPermissions())
  const { notifications: waiting } = await ask(() => LocalNotifications.getPending())
  const { notifications: shown } = await ask(() => LocalNotifications.getDeliveredNotifications())

  const ahead = wanted.filter((notice) => nextRing(notice) > Date.now())
  const { fitting, crowdedOut } = fitIn(row, ahead, waiting, isReplaced)
  const text = JSON.stringify(fitting)
  const last = remembered.get(row)
  const isUnchanged = last?.text === text && crowdedOut.length === 0
  const notices = isUnchanged ? last.notices : withIds(row, fitting, waiting, shown)
  if (display !== 'granted') return { notices, isSet: false }

  if (!isUnchanged) {
    for (const changed of [row, ...crowdedOut.map(rowOf)]) remembered.delete(changed)
    const ids = new Set(notices.map(({ id }) => id))
    const leftOver = waiting.filter((notice) => isReplaced(notice) && !ids.has(notice.id))
    const leaving = bySoonest([...leftOver, ...crowdedOut])
    // Only as many go first as iOS couldn't hold beside the new ones, the latest of them.
    const firstToGo = leaving.splice(Math.max(0, leaving.length - surplusOf(waiting, ids)))
    await cancel(firstToGo)
    await schedule(notices, work)
    await cancel(leaving)
    remembered.set(row, { text, notices })
  }
  if (QUIET_ROWS.includes(row)) {
    const ids = notices.map(({ id }) => id)
    await work.step(() => recordQuietIds(row, ids))
  }
  return { notices, isSet: true }
}

async function schedule(notices: PlacedNotice[], work: FamilyWork) {
  if (notices.length === 0) return
  await answered(scheduleNotifications(notices, work.check))
  try {
    work.check()
  } catch (left) {
    // The sign-out may have looked through what waits a moment too early.
    await quietly(() => LocalNotifications.cancel({ notifications: notices.map(({ id }) => ({ id })) }))
    throw left
  }
}

export const answered = <Answer>(call: Promise<Answer>) => answeredIn(call, PHONE_LIMIT_MS)

const rowOf = ({ id }: Waiting): NoticeRow => QUIET_ROWS.find((row) => isInRow(id, row)) ?? 'family'

/** Android's notices of a sleep and a walk count as waiting as long as they are shown. */
const isLasting = (id: number) =>
  platform() === 'android' && (id === DAY_IDS.sleepStatus || id === DAY_IDS.walkStatus)

/** iOS: the rows without places of their own share the rest, and what rings soonest comes first. */
function fitIn(row: NoticeRow, notices: readonly Notice[], waiting: readonly Waiting[], isReplaced: IsKept) {
  const hasRoom = platform() !== 'ios' || row === 'dose' || row === 'upright'
  if (hasRoom) return { fitting: notices, crowdedOut: [] }
  const others = waiting.filter((notice) => !isReplaced(notice) && !hasOwnPlaces(notice.id))
  const places = new Set<unknown>(bySoonest([...others, ...notices]).slice(0, IOS_PLACES - OWN_PLACES))
  return {
    fitting: notices.filter((notice) => places.has(notice)),
    crowdedOut: others.filter((notice) => !places.has(notice)),
  }
}

/** By how many the old and the new notices together are more than iOS keeps. */
function surplusOf(waiting: readonly Waiting[], ids: ReadonlySet<number>): number {
  if (platform() !== 'ios') return 0
  return Math.max(0, new Set([...waiting.map(({ id }) => id), ...ids]).size - IOS_PLACES)
}

/**
 * An id whose notice still stands in the shade is left alone: Android would take that one away unread. Ids that
 * wait already come first, as a notice that takes another's place needs no further one.
 */
function withIds(
  row: NoticeRow,
  notices: readonly Notice[],
  waiting: readonly Waiting[],
  shown: readonly { id: number }[],
): PlacedNotice[] {
  const taken = new Set([...shown, ...notices].map(({ id }) => id))
  const isFree = (id: number) => !taken.has(id)
  const reusable = waiting
    .map(({ id }) => id)
    .filter((id) => isInRow(id, row) && isFree(id))
    .sort((one, other) => one - other)
  const unread = shown.map(({ id }) => id).filter((id) => isInRow(id, row))
  let next = row === 'family' ? 1 : NotificationIdRanges[row].from
  const freeId = () => {
    const id = reusable.shift()
    if (id !== undefined) return id
    while (!isFree(next)) next++
    // Whoever never reads their notices fills the row: then one of those gives way.
    return isInRow(next, row) ? next : (unread.shift() ?? next)
  }
  return notices.map((notice) => {
    const id = notice.id ?? freeId()
    taken.add(id)
    return { ...notice, id }
  })
}

const bySoonest = <One extends Pick<Notice, 'schedule'>>(notices: readonly One[]): One[] =>
  [...notices].sort((one, other) => nextRing(one) - nextRing(other))

/** When a notice rings next; one without a time is shown at once and stays. */
function nextRing({ schedule }: Pick<Notice, 'schedule'>): number {
  if (schedule?.at) return new Date(schedule.at).getTime()
  if (!schedule?.on) return Number.POSITIVE_INFINITY
  const { hour = 0, minute = 0 } = schedule.on
  const next = new Date()
  next.setHours(hour, minute, 0, 0)
  if (next.getTime() <= Date.now()) next.setDate(next.getDate() + 1)
  return next.getTime()
}
