/** The heroes, places and voices of a family's stories, as the service keeps them. */

import type { CastFields, CastMember, TaleHero } from '../../../../shared/stories/records'
import { api } from '../../../core/request/api'
import { changeMember, dropMember, takeMember } from './castChanges'
import { forThisFamily } from './copies'
import { primaryStoryLang } from './langs'
import { send, storyPath } from './send'
import { changeKeptWorld, withOwnCopy } from './worlds'

/** The beginning of a member that the family doesn't have yet. */
export type NewMember = { id?: undefined; kind: CastMember['kind']; role?: string; name?: string }

const PORTRAIT_MS = 240_000

/** The service answers for no more tales at once. */
const MOST_TALES = 40

const castPath = (id: string) => `/stories/cast/${encodeURIComponent(id)}`

export const createCastMember = (fields: CastFields): Promise<CastMember> =>
  forThisFamily(send('POST', '/stories/cast', fields, { once: true }), takeMember)

export const updateCastMember = (id: string, fields: CastFields): Promise<CastMember> =>
  forThisFamily(send('PATCH', castPath(id), fields), takeMember)

export const deleteCastMember = (id: string) =>
  forThisFamily(send('DELETE', castPath(id)), () => dropMember(id))

export const importKidsFromDiary = () => send<{ added?: number }>('POST', '/stories/cast/from-diary')

/** The portraits being drawn now, by cast id: screens opened meanwhile find them here. */
export const portraitJobs = new Map<string, Promise<CastMember>>()

export function drawPortrait(id: string, photo?: string): Promise<CastMember> {
  const job = send<CastMember>('POST', `${castPath(id)}/portrait`, photo ? { photo } : {}, {
    timeoutMs: PORTRAIT_MS,
    once: true,
  })
  portraitJobs.set(id, job)
  const settle = () => {
    if (portraitJobs.get(id) === job) portraitJobs.delete(id)
  }
  job.then(settle, settle)
  // Minutes have passed: the member may have been saved since, and only its picture is new.
  return forThisFamily(job, ({ portrait }) => changeMember(id, { portrait }))
}

/** Answers the id of the family's own copy; the copy itself is for the caller to take into the cast (`takeMember`). */
export const adoptWorldHero = (
  worldId: string,
  castId: string,
  lang: string = primaryStoryLang(),
): Promise<{ id: string }> =>
  forThisFamily(
    send<{ id: string }>(
      'POST',
      `/stories/worlds/${encodeURIComponent(worldId)}/cast/${encodeURIComponent(castId)}`,
      { lang },
    ),
    ({ id }) => changeKeptWorld(worldId, lang, (world) => withOwnCopy(world, castId, id)),
  )

export function setWorldWait(worldId: string, isWaiting: boolean, lang: string = primaryStoryLang()) {
  const path = `/stories/worlds/${encodeURIComponent(worldId)}/wait`
  return forThisFamily(isWaiting ? send('POST', path, { lang }) : send('DELETE', path), () =>
    changeKeptWorld(worldId, lang, (world) => ({ ...world, waiting: isWaiting })),
  )
}

export const fetchTaleHeroes = (ids: readonly string[]): Promise<Record<string, TaleHero[]>> =>
  api(`/stories/heroes?ids=${ids.slice(0, MOST_TALES).map(encodeURIComponent).join(',')}`)

export const takeTaleHero = (storyId: string, heroId: string): Promise<CastMember> =>
  forThisFamily(send('POST', `${storyPath(storyId)}/heroes/${encodeURIComponent(heroId)}`), takeMember)
