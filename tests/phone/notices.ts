/** The notices that a phone keeps for the app: those that wait, and those that stand in its shade. */

import { type Plugin, Refusal } from './plugin'

/** iOS drops what goes beyond, and nobody says which ones. */
const IOS_PLACES = 64

type Schedule = { at?: unknown; on?: { hour?: number; minute?: number } }
export type Notice = {
  id: number
  title: string
  body: string
  schedule?: Schedule
  [field: string]: unknown
}
type Waiting = { notice: Notice; rings: number }

const isNotice = (value: unknown): value is Notice =>
  typeof value === 'object' && value !== null && 'id' in value && typeof value.id === 'number'

export function createNotices(platform: 'ios' | 'android') {
  const isAndroid = platform === 'android'
  const waiting = new Map<number, Waiting>()
  const shade = new Map<number, Notice>()
  const rang: { at: number; notice: Notice }[] = []
  const opened: string[] = []
  let actionTypes = new Map<string, unknown>()

  const board = {
    /** The clock by which notices ring: that of the page, when a test has set it. */
    now: () => Date.now(),
    permission: 'granted' as 'granted' | 'prompt' | 'denied',
    /** As newer Androids have it from the start. */
    exactAlarms: 'denied' as 'granted' | 'denied',
    /** All that rang, in the order of their times. */
    rang,
    /** Questions and pages of the settings that opened without anybody's asking for them. */
    opened,
    /** What still has to ring, soonest first. */
    waiting: () => {
      ring()
      return [...waiting.values()]
        .filter(({ rings }) => rings > board.now())
        .sort((a, b) => a.rings - b.rings)
    },
    shade: () => {
      ring()
      return [...shade.values()]
    },
    actionTypes: () => [...actionTypes.keys()],
    /** Somebody has read the notice and wiped it away. */
    dismiss(id: number) {
      ring()
      shade.delete(id)
      if ((waiting.get(id)?.rings ?? 0) <= board.now()) waiting.delete(id)
    },
  }

  /** The next time after a moment; one that has passed counts as this very moment. */
  function nextRing({ schedule }: Notice, after: number): number {
    if (schedule?.at instanceof Date || typeof schedule?.at === 'string') {
      return Math.max(after, new Date(schedule.at).getTime())
    }
    if (schedule?.at !== undefined && isAndroid) throw new Refusal('INVALID_SCHEDULE', 'at must be a date')
    if (!schedule?.on) return after
    const next = new Date(after)
    next.setHours(schedule.on.hour ?? 0, schedule.on.minute ?? 0, 0, 0)
    if (next.getTime() <= after) next.setDate(next.getDate() + 1)
    return next.getTime()
  }

  /** Lets everything ring whose time has come since the last look. */
  function ring() {
    for (;;) {
      const next = [...waiting.values()]
        .filter(({ notice, rings }) => rings <= board.now() && shade.get(notice.id) !== notice)
        .sort((a, b) => a.rings - b.rings)[0]
      if (!next) return
      const { notice, rings } = next
      rang.push({ at: rings, notice })
      shade.set(notice.id, notice)
      if (notice.schedule?.on) {
        // The same notice comes again: a copy of it, as this one now stands in the shade.
        waiting.set(notice.id, { notice: { ...notice }, rings: nextRing(notice, rings) })
      } else if (!isAndroid) waiting.delete(notice.id)
    }
  }

  const idsOf = (options: Record<string, unknown>) =>
    Array.isArray(options.notifications) ? options.notifications.filter(isNotice).map(({ id }) => id) : []

  function add(notice: Notice) {
    if (isAndroid) {
      shade.delete(notice.id)
      if (notice.isExactNotification !== false && board.exactAlarms === 'denied') opened.push('exact alarms')
    }
    waiting.set(notice.id, { notice, rings: nextRing(notice, board.now()) })
  }

  const plugin: Plugin = {
    checkPermissions: () => ({ display: board.permission }),
    requestPermissions() {
      if (board.permission === 'prompt') opened.push('permission')
      return { display: board.permission }
    },
    checkExactNotificationSetting: () => ({ exact_alarm: isAndroid ? board.exactAlarms : 'granted' }),
    schedule(options) {
      ring()
      if (board.permission === 'prompt') opened.push('permission')
      if (board.permission !== 'granted') throw new Refusal('OS-PLUG-LOCN-0002', 'Notifications are disabled')
      const notices = Array.isArray(options.notifications) ? options.notifications.filter(isNotice) : []
      for (const notice of notices) add(notice)
      ring()
      if (!isAndroid && waiting.size > IOS_PLACES) {
        // Nobody would hear of it on a real phone: here it ends the test.
        const count = waiting.size
        queueMicrotask(() => {
          throw new Error(`${count} notices wait, and iOS keeps ${IOS_PLACES}`)
        })
      }
      return { notifications: notices.map(({ id }) => ({ id })) }
    },
    cancel(options) {
      ring()
      const ids = idsOf(options)
      if (ids.length === 0) throw new Refusal('OS-PLUG-LOCN-0003', 'The notifications array is invalid')
      for (const id of ids) waiting.delete(id)
    },
    /** Android lists those that rang, too, until somebody wipes them away. */
    getPending() {
      ring()
      return { notifications: [...waiting.values()].map(({ notice }) => notice) }
    },
    getDeliveredNotifications() {
      ring()
      return { notifications: [...shade.values()] }
    },
    removeAllDeliveredNotifications() {
      ring()
      for (const id of [...shade.keys()]) board.dismiss(id)
    },
    registerActionTypes({ types }) {
      const named = (Array.isArray(types) ? types : []).map((type): [string, unknown] => [
        String(type.id),
        type,
      ])
      actionTypes = new Map(isAndroid ? [...actionTypes, ...named] : named)
    },
    createChannel() {},
  }
  return { plugin, board }
}

export type NoticeBoard = ReturnType<typeof createNotices>['board']
