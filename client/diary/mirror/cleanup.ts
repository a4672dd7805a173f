/** Entries of this device alone that the service has under another name: nobody made them twice. */

import type { DiaryRow } from '../../core/storage/diary'
import type { Diary } from '../backend/draft'

/** What came from the service has its revision. */
const isKnown = ({ rev }: DiaryRow) => rev !== undefined

/** A child sleeps once at a time: of two open sleeps, the one that was never sent and never will be goes. */
export async function dropStaleOpenSleeps(diary: Diary, ours: ReadonlySet<string>) {
  const open = (await diary.all('sleeps')).filter(({ endedAt }) => !endedAt)
  const asleep = new Set(open.filter(isKnown).map(({ babyId }) => babyId))
  const doubled = open.filter((sleep) => !isKnown(sleep) && asleep.has(sleep.babyId))
  const stale = doubled.filter(({ id }) => !ours.has(id))
  for (const { id } of stale) diary.remove('sleeps', id)
  return { hasChanged: stale.length > 0, isSettled: stale.length === doubled.length }
}

/** A food that the service knows of already was tried once. */
export async function dropShadowedSolids(diary: Diary, ours: ReadonlySet<string>): Promise<boolean> {
  const solids = await diary.all('solids')
  const known = solids.filter(isKnown)
  const isSameFood = (one: DiaryRow, other: DiaryRow) =>
    one.babyId === other.babyId &&
    ((one.food != null && one.food === other.food) || (one.foodKey != null && one.foodKey === other.foodKey))
  const shadowed = solids.filter(
    (solid) => !isKnown(solid) && !ours.has(solid.id) && known.some((other) => isSameFood(solid, other)),
  )
  for (const { id } of shadowed) diary.remove('solids', id)
  return shadowed.length > 0
}
