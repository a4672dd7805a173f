import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import type { CastMember, OwnStory, StoryMark } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { createStore, useStore } from '../../../core/platform/store'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { useAuth } from '../../../core/session/profile'
import { getToken, isSameAccount, sessionChanges } from '../../../core/session/token'
import { useLatest } from '../../../kit/latest'
import { familyDrawings, reloadDrawings } from '../colouring/drawings'
import { type CastChange, castChanges } from '../content/castChanges'
import { cachedCast, clearStoryCache, writeCopy } from '../content/copies'
import { fetchCast, fetchMarks, fetchMyStories } from '../content/reads'
import { putMark } from '../content/writes'
import type { MarkPatch } from '../player/book/props'
import { changedMarks, markOf, undoneMarks } from './marks'

type Family = {
  own: OwnStory[]
  cast: CastMember[]
  marks: StoryMark[]
  /** The service has answered, or there is nobody to ask about. */
  isLoaded: boolean
  /** The cast is this family's, be it as it was kept last time. */
  isCastKnown: boolean
}

/** The same records each time, so that nothing is drawn again for them. */
const SIGNED_OUT: Family = { own: [], cast: [], marks: [], isLoaded: true, isCastKnown: true }

/** The best of the three marks. */
const LOVED = 3

type MarkNews = { storyId: string; change: MarkPatch; isAccepted?: boolean }

/** Without an answer, those that are shown stay. */
const refreshDrawings = () => quietly(reloadDrawings)

/** What this family made and liked: its stories, its heroes, its marks and its drawings. */
export function useFamily() {
  const { me, reload: reloadProfile } = useAuth()
  const [store] = useState(() => createStore(familyAtStart()))
  const family = useStore(store)
  const drawings = useStore(familyDrawings)
  const [failed, setFailed] = useState(false)
  const newestRun = useRef(0)
  const profileAskedFor = useRef<string | null>(null)
  const profile = useLatest(me)
  /** What lists that are on their way may not know of yet. */
  const castNews = useRef<CastChange[]>([])
  const markNews = useRef<MarkNews[]>([])

  const reloadAll = useCallback(async () => {
    // An earlier run may still bring the previous account's stories.
    const run = ++newestRun.current
    setFailed(false)
    const token = getToken()
    if (!token) profileAskedFor.current = null
    else if (!profile.current && profileAskedFor.current !== token) {
      profileAskedFor.current = token
      reloadProfile().catch(() => {
        profileAskedFor.current = null
      })
    }
    castNews.current = []
    markNews.current = markNews.current.filter(({ isAccepted }) => !isAccepted)
    try {
      const loaded = token ? await loadFamily() : SIGNED_OUT
      if (run !== newestRun.current) return
      store.set({
        ...loaded,
        cast: castNews.current.reduce((cast, change) => change(cast), loaded.cast),
        marks: markNews.current.reduce(
          (marks, { storyId, change }) => changedMarks(marks, storyId, change),
          loaded.marks,
        ),
      })
      if (castNews.current.length > 0) keepChanged(store.get())
    } catch {
      if (run === newestRun.current) setFailed(true)
      return
    }
    await refreshDrawings()
  }, [reloadProfile, store])

  const lastAccount = useRef(getToken())
  useLayoutEffect(
    () =>
      sessionChanges.on(() => {
        // Nobody is known until this session's own lists have come.
        newestRun.current++
        castNews.current = []
        markNews.current = []
        const token = getToken()
        if (token) {
          // In an outage, what the last family was answered would stand in for this one's lists.
          if (!isSameAccount(lastAccount.current, token)) clearStoryCache()
          lastAccount.current = token
        }
        store.set(familyAtStart())
      }),
    [store],
  )

  useEffect(
    () =>
      castChanges.on((change) => {
        castNews.current.push(change)
        store.set({ ...store.get(), cast: change(store.get().cast) })
        keepChanged(store.get())
      }),
    [store],
  )

  const updateMark = useCallback(
    async (storyId: string, change: MarkPatch) => {
      const news: MarkNews = { storyId, change }
      const before = markOf(store.get().marks, storyId)
      const showMarks = (marks: StoryMark[]) => store.set({ ...store.get(), marks })
      markNews.current.push(news)
      showMarks(changedMarks(store.get().marks, storyId, change))
      if (change.score === LOVED) {
        void quietly(async () => (await import('../support/usage')).markStoryLoved())
      }
      try {
        await ensureDeviceAccount()
        await putMark(storyId, change)
        news.isAccepted = true
        keepChanged(store.get())
      } catch (error) {
        // Of another family that has signed in since, there is nothing to undo.
        if (markNews.current.includes(news)) {
          markNews.current = markNews.current.filter((other) => other !== news)
          showMarks(undoneMarks(store.get().marks, before, change))
        }
        throw error
      }
    },
    [store],
  )

  return {
    ...family,
    drawings,
    failed,
    setFailed,
    reloadAll,
    reloadDrawings: refreshDrawings,
    updateMark,
    setOwn: useCallback((own: OwnStory[]) => store.set({ ...store.get(), own }), [store]),
  }
}

/** Until the service answers, the heroes of last time serve: nobody asks a known family for its child. */
function familyAtStart(): Family {
  if (!getToken()) return SIGNED_OUT
  const cast = cachedCast()
  return { ...SIGNED_OUT, cast: cast ?? [], isLoaded: false, isCastKnown: cast !== undefined }
}

/** In an outage the kept copies answer, and must not lack what was changed since. */
function keepChanged({ cast, marks, isCastKnown, isLoaded }: Family) {
  if (isCastKnown) writeCopy('cast', cast)
  if (isLoaded) writeCopy('marks', marks)
}

async function loadFamily(): Promise<Family> {
  const [own, cast, marks] = await Promise.all([fetchMyStories(), fetchCast(), fetchMarks()])
  return { own, cast, marks, isLoaded: true, isCastKnown: true }
}
