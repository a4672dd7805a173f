/**
 * The home-screen widget and the live activities. Each call does something only where the phone has the
 * thing, and none of them fails. What the widget is given answers whether it was taken.
 */

import { isNative, platform } from './app'
import { inTime, quietly } from './jobs'
import { NuvikaWidget } from './native/widget'

/** Whoever fills the widget has other things to do, too: a phone that doesn't answer has taken nothing. */
const PHONE_LIMIT_MS = 10_000

const answerOf = <Answer>(call: () => Promise<Answer>) =>
  quietly(() => inTime(call(), PHONE_LIMIT_MS, undefined))
const onIos = <Answer>(call: () => Promise<Answer>) =>
  platform() === 'ios' ? answerOf(call) : Promise.resolve(undefined)
const onAndroid = <Answer>(call: () => Promise<Answer>) =>
  platform() === 'android' ? answerOf(call) : Promise.resolve(undefined)
const onPhone = <Answer>(call: () => Promise<Answer>) =>
  isNative() ? answerOf(call) : Promise.resolve(undefined)
const isTaken = async (call: () => Promise<void>) =>
  (await onPhone(async () => {
    await call()
    return true
  })) === true

export const setWidgetSnapshot = (snapshot: unknown, basedAt = 0) =>
  isTaken(() =>
    NuvikaWidget.setSnapshot({
      json: JSON.stringify(snapshot),
      ...(basedAt !== 0 && { basedAt: new Date(basedAt).toISOString() }),
    }),
  )
/** Without a picture, the widget shows none of the child. */
export const setWidgetPhoto = (jpeg: string | null, baby?: string) =>
  isTaken(() => NuvikaWidget.setPhoto({ jpeg, ...(baby && { baby }) }))
export const setWidgetClothes = (add: unknown, keep: unknown) =>
  isTaken(() => NuvikaWidget.setClothes({ add, keep }))
export const setWidgetReminders = (group: string, reminders: unknown) =>
  isTaken(() => NuvikaWidget.setReminders({ group, json: JSON.stringify(reminders) }))
export const clearWidget = () => onPhone(() => NuvikaWidget.clear())

/** What Android's widget still has to send by itself. */
export const readWidgetQueue = async () => (await onAndroid(() => NuvikaWidget.widgetQueue())) ?? null
export const readWidgetPushToken = async () =>
  (await onIos(() => NuvikaWidget.widgetPushToken()))?.token ?? null

/** Tells Android's widget that a sleep began. */
export const notifySleepStartSaved = (sleepId: string) =>
  onAndroid(() => NuvikaWidget.sleepStartSaved({ sleepId }))
/** Tells Android's widget that a sleep ended. */
export const notifySleepWakeSaved = (sleepId: string) =>
  onAndroid(() => NuvikaWidget.sleepWakeSaved({ sleepId }))

// ---- What is going on right now ----

export const showLiveStatus = async (status: object) =>
  (await onAndroid(() => NuvikaWidget.showLive(status)))?.shown === true
/** Of the notice with this id, or of the sleep. */
export const hideLiveStatus = async (id?: number) =>
  platform() === 'android' && (await isTaken(() => NuvikaWidget.hideStatus(id ? { id } : {})))

export const startSleepActivity = (sleep: object) => onIos(() => NuvikaWidget.startSleep(sleep))
export const stopSleepActivity = () => onIos(() => NuvikaWidget.stopSleep())
export const startFeedActivity = (feeding: object) => onIos(() => NuvikaWidget.startFeeding(feeding))
export const stopFeedActivity = () => onIos(() => NuvikaWidget.stopFeeding())
export const startWalkActivity = (walk: object) => onIos(() => NuvikaWidget.startWalk(walk))
export const stopWalkActivity = () => onIos(() => NuvikaWidget.stopWalk())

// ---- What was tapped outside the app ----

export const takeWidgetWalkBack = async () => (await onIos(() => NuvikaWidget.takeWalkBack()))?.back ?? null
export const dropWidgetWalkBack = (walkId: string) => onIos(() => NuvikaWidget.dropWalkBack({ walkId }))

export async function takeWidgetWakes(): Promise<unknown[]> {
  const taken = await onPhone(() => NuvikaWidget.takeWoke())
  return taken?.all ?? (taken?.woke ? [taken.woke] : [])
}
export async function dropWidgetWakes(ids: string[]): Promise<void> {
  if (ids.length > 0) await onPhone(() => NuvikaWidget.dropWoke({ ids }))
}
export const takeWidgetSelfMeds = async () => (await onPhone(() => NuvikaWidget.takeSelfMeds()))?.marks ?? []
export async function dropWidgetSelfMeds(marks: Iterable<unknown>): Promise<void> {
  const taken = [...marks]
  if (taken.length > 0) await onPhone(() => NuvikaWidget.dropSelfMeds({ marks: taken }))
}
