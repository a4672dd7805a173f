/** What belongs to a story beyond its own pages: other languages, its sequel, its world. */

import type { Story, StoryVersion } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { setBookVersion } from '../content/bookVersions'
import { setWorldWait } from '../content/cast'
import { setSerialStory } from '../content/heard'
import { rekeyProgress } from '../content/history'
import { useStoryLangs } from '../content/langs'
import type { PlayerProps } from './props'

/** The same story in the languages that the family reads, and the way to another of them. */
export function useVersionChoice(story: Story, onOpen: PlayerProps['onOpen']) {
  const langs = useStoryLangs()
  const bookLangs = versionsIn(langs, story)
  if (bookLangs.length < 2 || !onOpen) return {}
  return {
    bookLangs,
    onBookLang({ id, title }: StoryVersion) {
      const ids = allVersions(story).map((version) => version.id)
      setBookVersion(ids, id)
      rekeyProgress(ids, id)
      onOpen(id, title)
    },
  }
}

/** In the order of the family's languages; the open one is always among them. */
export function versionsIn(langs: readonly string[], story: Versioned): StoryVersion[] {
  if (langs.length < 2) return []
  const wanted = langs.includes(story.lang) ? langs : [...langs, story.lang]
  const versions = allVersions(story)
  return wanted.flatMap((lang) => versions.find((version) => version.lang === lang) ?? [])
}

type Versioned = Pick<Story, 'id' | 'lang' | 'title' | 'langs'>

/** A story names only its other versions. */
const allVersions = ({ id, lang, title, langs = [] }: Versioned): StoryVersion[] => [
  { id, lang, title },
  ...langs.filter((version) => version.id !== id),
]

/** Orders what happens next in this story; nothing while the next part exists already. */
export function continuationOf(story: Story, hasNextPart: boolean, onContinue: PlayerProps['onContinue']) {
  if (story.mine) {
    return () => {
      setSerialStory(story.id)
      onContinue(story.id)
    }
  }
  if (hasNextPart) return undefined
  const title = story.series?.title || story.title
  return () => onContinue(story.id, { title, n: (story.series?.part ?? 1) + 1 })
}

/** Asks to be told when the world's next story is there, or no longer. Rejects when that isn't kept. */
export async function waitForWorld(worldId: string, on: boolean, lang: string) {
  await ensureDeviceAccount()
  await setWorldWait(worldId, on, lang)
  if (!on) return
  const { requestPushPermission } = await import('../../../core/session/push')
  await quietly(requestPushPermission)
}
