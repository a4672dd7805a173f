/** The worlds that stories of the library happen in. */

import type { StoryWorld } from '../../../../shared/stories/records'
import { localDayKey } from '../../../core/platform/localDay'
import { worldOf } from './answers'
import { readCopy, writeCopy } from './copies'
import { primaryStoryLang } from './langs'
import { whoQuery } from './library'
import { storiesRead } from './reads'

const worldCopyKey = (id: string, lang: string) => `world.${lang}.${id}`

/** A world, and whether the service didn't answer, so that it is as it was last seen. */
export async function fetchWorld(
  id: string,
  age: number,
  who?: string | null,
  lang: string = primaryStoryLang(),
): Promise<StoryWorld & { isKept: boolean }> {
  const path = `/stories/worlds/${encodeURIComponent(id)}?lang=${encodeURIComponent(lang)}&age=${age}&day=${localDayKey()}${whoQuery(who)}`
  const { answer, isKept } = await storiesRead(path, worldOf, worldCopyKey(id, lang))
  return { ...answer, isKept }
}

/** The world as it was last seen, for its first picture. */
export const cachedWorld = (id: string, lang: string = primaryStoryLang()): StoryWorld | null =>
  readCopy(worldCopyKey(id, lang), worldOf) ?? null

/** The world opens as the family left it, also before the service has answered again. */
export function changeKeptWorld(id: string, lang: string, change: (world: StoryWorld) => StoryWorld) {
  const world = cachedWorld(id, lang)
  if (world) writeCopy(worldCopyKey(id, lang), change(world))
}

/** The world in which the family has its own copy of a hero or a place. */
export const withOwnCopy = (world: StoryWorld, castId: string, mine: string): StoryWorld => ({
  ...world,
  cast: world.cast.map((member) => (member.id === castId ? { ...member, mine } : member)),
})
