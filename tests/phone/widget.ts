/** The widget and the lock screen, as the app fills them, and what a family taps there. */

import type { Plugin } from './plugin'

const SLEEP_STATUS_ID = 3

type Facts = Record<string, unknown>
type Wake = { sleepId: string; wokeAt: string; baby?: string }
type WalkBack = { walkId: string; startedAt: string; at: string; baby?: string }
type SelfMed = { name: string; at: string; on: boolean }

const parsed = (json: unknown): unknown => (typeof json === 'string' ? JSON.parse(json) : undefined)

/** `dismiss` takes a notice out of the shade: Android shows there what goes on when it can't show it better. */
export function createWidget(dismiss: (id: number) => void) {
  let snapshot: Facts | undefined
  const reminders = new Map<string, unknown>()
  const photos = new Map<string, unknown>()
  const live = new Map<string, Facts>()
  let wakes: Wake[] = []
  let selfMeds: SelfMed[] = []
  let back: WalkBack | undefined

  const show = (kind: string) => (activity: Facts) => void live.set(kind, activity)
  const hide = (kind: string) => () => void live.delete(kind)

  const board = {
    /** What the home screen shows. */
    snapshot: () => snapshot,
    reminders,
    photos,
    /** What the lock screen shows of a sleep, a feeding or a walk that goes on. */
    live,
    /** Older Androids have only plain notices for that. */
    showsLive: true,
    /** Taps outside the app; they wait, even when it has been killed, until it takes them. */
    wakeUp: (wake: Wake) => void wakes.push(wake),
    comeBack(walk: WalkBack) {
      back = walk
    },
    takeMedicine: (mark: SelfMed) => void selfMeds.push(mark),
  }

  const plugin: Plugin = {
    textScale: () => ({ fontScale: 1 }),
    setSnapshot({ json }) {
      snapshot = { ...Object(parsed(json)) }
    },
    setPhoto({ jpeg, baby }) {
      photos.set(String(baby ?? ''), jpeg)
    },
    setClothes() {},
    setReminders: ({ group, json }) => void reminders.set(String(group), parsed(json)),
    clear() {
      snapshot = undefined
      back = undefined
      wakes = []
      selfMeds = []
      for (const kept of [reminders, photos, live]) kept.clear()
    },
    takeWoke: () => ({ all: wakes, woke: wakes[0] }),
    dropWoke({ ids }) {
      wakes = wakes.filter(({ sleepId }) => !Array.isArray(ids) || !ids.includes(sleepId))
    },
    takeSelfMeds: () => ({ marks: selfMeds }),
    dropSelfMeds({ marks }) {
      const taken = new Set((Array.isArray(marks) ? marks : []).map((mark) => JSON.stringify(mark)))
      selfMeds = selfMeds.filter((mark) => !taken.has(JSON.stringify(mark)))
    },
    // Android's own.
    widgetQueue: () => ({}),
    sleepStartSaved() {},
    sleepWakeSaved() {},
    vibrateChannel() {},
    showLive(status) {
      if (board.showsLive) live.set(status.id === undefined ? 'sleep' : 'walk', status)
      return { shown: board.showsLive }
    },
    hideStatus({ id }) {
      live.delete(id === undefined ? 'sleep' : 'walk')
      dismiss(Number(id ?? SLEEP_STATUS_ID))
    },
    // Those of iOS.
    widgetPushToken: () => ({}),
    startSleep: show('sleep'),
    stopSleep: hide('sleep'),
    startFeeding: show('feeding'),
    stopFeeding: hide('feeding'),
    startWalk: show('walk'),
    stopWalk: hide('walk'),
    takeWalkBack: () => ({ back }),
    dropWalkBack({ walkId }) {
      if (back?.walkId === walkId) back = undefined
    },
  }
  return { plugin, board }
}

export type WidgetBoard = ReturnType<typeof createWidget>['board']
