/**
 * What a family did outside the app: a child woke up, or is back from its walk. It is written into the diary from
 * here, at the time of the tap. What the phone hands over may be anything, and may have lain there for long.
 */

import { quietly } from '../../../core/platform/jobs'
import { listOf, parseJson, recordOf, textFieldsOf } from '../../../core/platform/outside'
import { DAY_MS } from '../../../core/platform/spans'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import {
  dropWidgetWakes,
  dropWidgetWalkBack,
  takeWidgetWakes,
  takeWidgetWalkBack,
} from '../../../core/platform/widget'
import { funnelEvent } from '../../../core/reports/funnel'
import { api } from '../../../core/request/api'
import { currentBabyId } from '../../../core/request/baby'
import { readQueue } from '../../../core/sync/outbox'
import { replayWrite } from '../../../core/sync/writes'
import { instantOf } from '../../rules/records'
import { cachedChildAnswer, childAnswers, type Dashboard } from '../dashboard'
import { type FamilyWork, onFamilyLeft } from '../familyWork'
import { askWalkFeel, walkDuration } from '../weather/walkFeel'

const WOKE_AT = 'nuvika.woke.at'
const WOKE_KIDS = 'nuvika.woke.kids'
const WALK_BACK_AT = 'nuvika.walkBack.at'
const KEPT_MS = DAY_MS

type Sleep = NonNullable<Dashboard['sleep']>
type Walk = NonNullable<Dashboard['walk']>
type Wake = { sleepId: string; wokeAt: string; baby?: string }

export const wokenChildren = (): Record<string, string> => textFieldsOf(parseJson(safeGet(WOKE_KIDS)))

const isTime = (value: unknown): value is string =>
  typeof value === 'string' && !Number.isNaN(instantOf(value))
const isOld = (time: string) => !(Date.now() - instantOf(time) <= KEPT_MS)

/** The wake-ups that the widget keeps until they are in the diary. */
export async function widgetWakes(): Promise<Wake[]> {
  return (await takeWidgetWakes()).flatMap((wake) => {
    const { sleepId, wokeAt, baby } = recordOf(wake)
    if (typeof sleepId !== 'string' || !sleepId || !isTime(wokeAt)) return []
    return [{ sleepId, wokeAt, ...(typeof baby === 'string' && baby && { baby }) }]
  })
}

const pathOf = (kind: 'sleeps' | 'marks', id: string, childId: string | null | undefined) =>
  `/${kind}/${encodeURIComponent(id)}${childId ? `?baby=${encodeURIComponent(childId)}` : ''}`

const endSleep = (sleepId: string, wokeAt: string, childId: string | null | undefined) =>
  replayWrite({
    id: `woke-${sleepId}`,
    method: 'PATCH',
    path: pathOf('sleeps', sleepId, childId),
    body: { endedAt: wokeAt, wake: true },
  })

/** A tap from before a sleep or a walk began was meant for an earlier one. */
const ends = (entry: Pick<Sleep, 'startedAt' | 'endedAt'> | null | undefined, time: string) =>
  Boolean(entry && !entry.endedAt && instantOf(time) >= instantOf(entry.startedAt))

/** Taps that are in the queue or the diary already, while the phone still tells of them. */
const handedOver = new Set<string>()
onFamilyLeft(() => handedOver.clear())

export type ReplayedWakes = {
  /** The sleeps that the widget told of: it is to forget them once the diary has them. */
  taken: string[]
  /** When the current child woke up. */
  endedAt?: string
}

export async function replayWidgetWakes(
  current: Sleep | null | undefined,
  { step }: FamilyWork,
): Promise<ReplayedWakes> {
  const currentId = currentBabyId()
  const ended = new Map<string, string>()
  const end = async (sleepId: string, wokeAt: string, childId: string | null | undefined) => {
    const tap = `${sleepId} ${wokeAt}`
    if (!handedOver.has(tap)) await step(() => endSleep(sleepId, wokeAt, childId))
    handedOver.add(tap)
    ended.set(sleepId, wokeAt)
    noteWake(sleepId, wokeAt, childId)
  }

  for (const [childId, wokeAt] of Object.entries(wokenChildren())) {
    const sleep = childId === currentId ? current : cachedChildAnswer(childId)?.sleep
    if (sleep && ends(sleep, wokeAt)) await end(sleep.id, wokeAt, childId)
    if (sleep || isOld(wokeAt)) dropWoken(childId, wokeAt)
  }

  const taken = await step(widgetWakes)
  for (const { sleepId, wokeAt, baby } of taken) {
    await end(
      sleepId,
      wokeAt,
      baby ?? (sleepId === current?.id ? currentId : sleeperOf(sleepId)) ?? currentId,
    )
  }

  const wokeAt = safeGet(WOKE_AT)
  if (wokeAt !== null && current && ends(current, wokeAt) && !ended.has(current.id)) {
    await end(current.id, wokeAt, currentId)
  }
  if (wokeAt !== null && (current || isOld(wokeAt))) safeRemove(WOKE_AT)
  const endedAt = current && !current.endedAt ? ended.get(current.id) : undefined
  return { taken: taken.map(({ sleepId }) => sleepId), ...(endedAt && { endedAt }) }
}

/** Which of the other children sleeps: older widgets don't say so. */
const sleeperOf = (sleepId: string) => [...childAnswers].find(([, { sleep }]) => sleep?.id === sleepId)?.[0]

/** Somebody may have tapped again meanwhile. */
function dropWoken(childId: string, wokeAt: string) {
  const { [childId]: latest, ...others } = wokenChildren()
  if (latest !== wokeAt) return
  if (Object.keys(others).length > 0) safeSet(WOKE_KIDS, JSON.stringify(others))
  else safeRemove(WOKE_KIDS)
}

/** Another child's kept dashboard doesn't hear of it before it is loaded again. */
function noteWake(sleepId: string, endedAt: string, childId: string | null | undefined) {
  const answer = childId ? cachedChildAnswer(childId) : undefined
  if (childId && answer?.sleep?.id === sleepId) {
    childAnswers.set(childId, { ...answer, sleep: { ...answer.sleep, endedAt } })
  }
}

export type ReplayedWalk = {
  /** The walk that the lock screen told of. */
  taken?: string
  /** Whether the current walk is over. */
  isOver: boolean
}

export async function replayWalkBack(
  current: Walk | null | undefined,
  { step }: FamilyWork,
): Promise<ReplayedWalk> {
  const currentId = currentBabyId()
  const write = async (walk: Walk, at: string, childId: string | null | undefined) => {
    const end = instantOf(at)
    askWalkFeel(walk, childId, end)
    await replayWrite({
      id: `walk-back-${walk.id}`,
      method: 'PATCH',
      path: pathOf('marks', walk.id, childId),
      body: { durationMs: walkDuration(walk, end) },
    })
    handedOver.add(`${walk.id} ${at}`)
  }

  const back = recordOf(await step(takeWidgetWalkBack))
  const { walkId, startedAt, at, baby } = back
  const isSound = typeof walkId === 'string' && walkId !== '' && isTime(startedAt) && isTime(at)
  const isWaiting = (id: string) => readQueue().some((item) => item.id === `walk-back-${id}`)
  if (isSound && !handedOver.has(`${walkId} ${at}`) && !isWaiting(walkId)) {
    const childId = typeof baby === 'string' ? baby : currentId
    if (!(await step(() => isWalkOver(walkId, childId)))) {
      funnelEvent('via-live')
      await step(() => write({ id: walkId, at: startedAt }, at, childId))
    }
  }
  const taken = isSound ? walkId : undefined

  const backAt = safeGet(WALK_BACK_AT)
  const isMeant = current && backAt !== null && instantOf(backAt) >= instantOf(current.at)
  if (isMeant && current.id !== taken) await step(() => write(current, backAt, currentId))
  if (backAt !== null && (current || isOld(backAt))) safeRemove(WALK_BACK_AT)
  return { ...(taken && { taken }), isOver: Boolean(isMeant || (current && current.id === taken)) }
}

/** The app may have been killed before the widget heard that the diary has its tap. A parent may have corrected it since. */
async function isWalkOver(walkId: string, childId: string | null | undefined): Promise<boolean> {
  const path = `/marks?kind=walk&walks=1&limit=200${childId ? `&baby=${encodeURIComponent(childId)}` : ''}`
  const walks = await quietly(() => api<unknown>(path, {}, { quick: true }))
  return listOf(walks)
    .map(recordOf)
    .some(({ id, durationMs }) => id === walkId && typeof durationMs === 'number')
}

/** The widget may forget what has reached the diary. */
export async function dropTakenWakes(sleepIds: readonly string[], walkId?: string): Promise<void> {
  const queued = new Set(readQueue().map(({ id }) => id))
  await dropWidgetWakes(sleepIds.filter((id) => !queued.has(`woke-${id}`)))
  if (walkId && !queued.has(`walk-back-${walkId}`)) await dropWidgetWalkBack(walkId)
}
