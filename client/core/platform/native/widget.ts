import { registerPlugin } from '@capacitor/core'

/** A wake-up or a dose that was noted on the lock screen or the home screen. */
type Mark = unknown

export type HapticKind = 'tick' | 'turn' | 'press' | 'party'

/** The home-screen widget and the live activities of the family. */
type WidgetPlugin = {
  haptic: (touch: { kind: HapticKind }) => Promise<void>
  textScale: () => Promise<{ fontScale: number }>
  sleepStartSaved: (sleep: { sleepId: string }) => Promise<void>
  sleepWakeSaved: (sleep: { sleepId: string }) => Promise<void>
  /** Android: what the widget itself still has to send. */
  widgetQueue: () => Promise<unknown>
  /** iOS: the token under which the widget is notified. */
  widgetPushToken: () => Promise<{ token?: string | null }>
  /** The family's day, as the widget draws it. */
  setSnapshot: (snapshot: { json: string; basedAt?: string }) => Promise<void>
  setPhoto: (photo: { jpeg: string | null; baby?: string }) => Promise<void>
  setClothes: (clothes: { add: unknown; keep: unknown }) => Promise<void>
  clear: () => Promise<void>
  setReminders: (reminders: { group: string; json: string }) => Promise<void>
  /** Android's lasting notice of what is going on. */
  showLive: (status: object) => Promise<{ shown?: boolean }>
  hideStatus: (status: { id?: number }) => Promise<void>
  /** iOS's live activities. */
  startSleep: (sleep: object) => Promise<void>
  stopSleep: () => Promise<void>
  startFeeding: (feeding: object) => Promise<void>
  stopFeeding: () => Promise<void>
  startWalk: (walk: object) => Promise<void>
  stopWalk: () => Promise<void>
  /** What was tapped there, until it is dropped. */
  takeWalkBack: () => Promise<{ back?: Mark }>
  dropWalkBack: (walk: { walkId: string }) => Promise<void>
  takeWoke: () => Promise<{ all?: Mark[]; woke?: Mark }>
  dropWoke: (wakes: { ids: string[] }) => Promise<void>
  takeSelfMeds: () => Promise<{ marks?: Mark[] }>
  dropSelfMeds: (taken: { marks: Mark[] }) => Promise<void>
}

export const NuvikaWidget = registerPlugin<WidgetPlugin>('NuvikaWidget')
