import { useCallback, useEffect, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { getToken } from '../../../core/session/token'
import { selectedKidId, setSelectedKidId, setToysSetting, toysSetting } from '../content/choices'
import { useStoryLangs } from '../content/langs'
import type { MarkPatch } from '../player/book/props'
import { useFamily } from './family'
import { knownKid, viewKids } from './kids'
import { useLibrary } from './library'
import { marksOfStory } from './marks'
import { useReturn } from './return'

const STORED_AGE = 'stories.age'
const FIRST_AGE = 4

/** The family and the library of its day, loaded, kept fresh and at hand. */
export function useStories() {
  const [defaultAge] = useState(storedAge)
  const [chosenId, setChosenId] = useState(selectedKidId)
  const [toys, setToys] = useState(toysSetting)
  const [accountChanges, setAccountChanges] = useState(0)
  const lang = useStoryLangs()[0] ?? 'en'

  const family = useFamily()
  const { reloadAll, setFailed } = family
  const who = knownKid(family.cast, family.isLoaded, chosenId)
  const view = viewKids(family.cast, who, defaultAge)
  const kidsKey = JSON.stringify(view.kids.map(({ id, born, likes }) => [id, born, likes]))
  const showFailure = useCallback(() => setFailed(true), [setFailed])
  const { library, reloadLibrary, forgetLibrary } = useLibrary(
    { years: view.years, who, lang },
    kidsKey,
    showFailure,
  )

  const reload = useCallback(
    (isAsked = false) => {
      void reloadAll()
      void reloadLibrary(isAsked)
    },
    [reloadAll, reloadLibrary],
  )
  useReturn(reload)

  useEffect(() => {
    safeSet(STORED_AGE, String(view.years))
  }, [view.years])

  const hasPlay = Boolean(library?.play?.length)
  const isToysOn = toys ?? view.isToyAge
  return {
    family,
    library,
    view,
    who,
    /** The language of the stories that are shown. */
    contentLang: library?.lang ?? lang,
    reload,
    hasToys: hasPlay && isToysOn,
    /** The parent's say about the toys; nothing to say while the library has none. */
    toysChoice: hasPlay
      ? {
          on: isToysOn,
          set(isOn: boolean) {
            setToysSetting(isOn)
            setToys(isOn)
          },
        }
      : undefined,
    /** Rises when another account is signed in, or none. */
    accountChanges,
    /** Another account may know other children, and a sign-out forgets what was chosen. */
    async afterAccountChange() {
      void quietly(async () => (await import('../colouring/readiness')).resetColoringCache())
      setAccountChanges((count) => count + 1)
      setToys(toysSetting())
      setChosenId(selectedKidId())
      if (!getToken()) forgetLibrary()
      await reloadAll()
      // On a line that hangs, nobody waits for the shelves.
      if (getToken()) void reloadLibrary(false)
    },
    updateMark(storyId: string, change: MarkPatch) {
      if (change.fav === false) {
        for (const { storyId: earlier, fav } of marksOfStory(family.marks, library, storyId)) {
          if (fav && earlier !== storyId) void quietly(() => family.updateMark(earlier, { fav: false }))
        }
      }
      return family.updateMark(storyId, change)
    },
    pickKid(id: string | null) {
      setSelectedKidId(id)
      setChosenId(id)
    },
  }
}

function storedAge(): number {
  const stored = Number(safeGet(STORED_AGE))
  return stored >= 2 && stored <= 7 ? stored : FIRST_AGE
}
