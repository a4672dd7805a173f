import { useCallback, useEffect, useRef, useState } from 'preact/hooks'
import type { CastMember, Drawing, OwnStory, StoryMark } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { useAuth } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { useLatest } from '../../../kit/latest'
import { fetchDrawings } from '../colouring/requests'
import { fetchCast, fetchMarks, fetchMyStories } from '../content/reads'
import { putMark } from '../content/writes'
import type { MarkPatch } from '../player/book/props'
import { changedMarks, markOf, undoneMarks } from './marks'

type Family = {
  own: OwnStory[]
  cast: CastMember[]
  marks: StoryMark[]
  isLoaded: boolean
}

const UNKNOWN: Family = { own: [], cast: [], marks: [], isLoaded: false }
/** The same records each time, so that nothing is drawn again for them. */
const SIGNED_OUT: Family = { ...UNKNOWN, isLoaded: true }
const NO_DRAWINGS: Drawing[] = []

/** The best of the three marks. */
const LOVED = 3

/** What this family made and liked: its stories, its heroes, its marks and its drawings. */
export function useFamily() {
  const { me, reload: reloadProfile } = useAuth()
  const [family, setFamily] = useState(() => (getToken() ? UNKNOWN : SIGNED_OUT))
  const [drawings, setDrawings] = useState(NO_DRAWINGS)
  const [failed, setFailed] = useState(false)
  const newestRun = useRef(0)
  const profileAskedFor = useRef<string | null>(null)
  const profile = useLatest(me)

  const reloadDrawings = useCallback(async () => {
    const run = newestRun.current
    const loaded = getToken() ? await quietly(fetchDrawings) : NO_DRAWINGS
    if (loaded && run === newestRun.current) setDrawings(loaded)
  }, [])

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
    try {
      const loaded = token ? await loadFamily() : SIGNED_OUT
      if (run !== newestRun.current) return
      setFamily(loaded)
    } catch {
      if (run === newestRun.current) setFailed(true)
      return
    }
    await reloadDrawings()
  }, [reloadDrawings, reloadProfile])

  const updateMark = useCallback(async (storyId: string, change: MarkPatch) => {
    let before: StoryMark | undefined
    setFamily((shown) => {
      before ??= markOf(shown.marks, storyId)
      return { ...shown, marks: changedMarks(shown.marks, storyId, change) }
    })
    if (change.score === LOVED) {
      void quietly(async () => (await import('../support/usage')).markStoryLoved())
    }
    try {
      await ensureDeviceAccount()
      await putMark(storyId, change)
    } catch (error) {
      setFamily((shown) => ({
        ...shown,
        marks: undoneMarks(shown.marks, before ?? markOf([], storyId), change),
      }))
      throw error
    }
  }, [])

  return {
    ...family,
    drawings,
    failed,
    setFailed,
    reloadAll,
    reloadDrawings,
    updateMark,
    setOwn: useCallback((own: OwnStory[]) => setFamily((shown) => ({ ...shown, own })), []),
  }
}

async function loadFamily(): Promise<Family> {
  const [own, cast, marks] = await Promise.all([fetchMyStories(), fetchCast(), fetchMarks()])
  return { own, cast, marks, isLoaded: true }
}

const MAKING_POLL_MS = 6_000

/** Follows own stories while they are being drawn or read in. */
export function useMakingPoll(isFollowed: boolean, setOwn: (own: OwnStory[]) => void) {
  useEffect(() => {
    if (!isFollowed) return
    let isStopped = false
    const timer = setInterval(async () => {
      if (!getToken()) return
      const own = await quietly(fetchMyStories)
      if (own && !isStopped) setOwn(own)
    }, MAKING_POLL_MS)
    return () => {
      isStopped = true
      clearInterval(timer)
    }
  }, [isFollowed, setOwn])
}

export function isBeingMade(story: OwnStory): boolean {
  return story.drawing === true || (story.audio ?? []).some((track) => track.status === 'queued')
}
