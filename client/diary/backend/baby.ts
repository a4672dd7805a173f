/** The child that a request is about. */

import { isRecord, listOf } from '../../core/platform/outside'
import type { WornItem } from '../rules/wear'
import { type LocalRequest, Refusal } from './router'

/** A child of the diary. Fields that the service adds stay as they are. */
export type Baby = {
  id: string
  name?: string | null
  sex?: 'm' | 'f'
  birthDate?: string
  photoId?: string | null
  vaccineCalendar?: string
  pretermWeeks?: number
  wear?: WornItem[]
  dueDate?: string | null
  [field: string]: unknown
}

export type LocalUser = { id: string; [field: string]: unknown }
export type LocalSpace = { id: string; [field: string]: unknown }
type Diary = LocalRequest['diary']

const hasId = (value: unknown): value is { id: string; [field: string]: unknown } =>
  isRecord(value) && typeof value.id === 'string'

export async function localUser(diary: Diary): Promise<LocalUser | undefined> {
  const user = await diary.meta('user')
  return hasId(user) ? user : undefined
}

export async function localSpace(diary: Diary): Promise<LocalSpace | undefined> {
  const space = await diary.meta('space')
  return hasId(space) ? space : undefined
}

export async function babiesOf(diary: Diary): Promise<Baby[]> {
  return listOf(await diary.meta('babies')).filter(hasId)
}

type Asked = Pick<LocalRequest, 'diary' | 'query'>

/** Who asks, in which family, and for which child; refuses when one of them is missing. */
export async function resolveBaby({ diary, query }: Asked) {
  const user = await localUser(diary)
  const space = await localSpace(diary)
  if (!user || !space) throw new Refusal(401, 'err.auth')
  const babies = await babiesOf(diary)
  const asked = query.get('baby')
  const [first] = babies
  if (!first) throw new Refusal(409, 'err.babyNeeded')
  const baby = asked ? babies.find(({ id }) => id === asked) : first
  if (!baby) throw new Refusal(404, 'err.babyMissing')
  return { user, space, baby }
}
