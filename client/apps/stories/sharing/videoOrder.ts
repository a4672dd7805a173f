/** The making of a story's video: ordered, followed while the service works, and found again after the app was closed. */

import type { ShareVideoJob } from '../../../../shared/stories/records'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { createStore } from '../../../core/platform/store'
import { api } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { storyPath } from '../content/send'
import { ackVideoJob, downloadAndShareVideo, fetchActiveVideoJob } from './videos'

const POLL_MS = 1_200
const RETRY_MS = 2_000
const WATCH_MS = 2_500
const MAX_FAILURES = 5
/** The service doesn't know the job any more. */
const GONE: readonly number[] = [400, 404]

type VideoState = {
  /** This story's video of the chosen kind. */
  own?: ShareVideoJob
  /** An account has one video in the making: this one comes first. */
  other?: ShareVideoJob
  isMaking: boolean
  hasFailed: boolean
}

export const isUnderWay = ({ status }: ShareVideoJob) => status === 'queued' || status === 'rendering'

export type VideoOrder = ReturnType<typeof openVideoOrder>

/** One kind of video of one story; `close` it when another is looked at. */
export function openVideoOrder(storyId: string, mode: ShareVideoJob['mode']) {
  const state = createStore<VideoState>({ isMaking: false, hasFailed: false })
  const path = `${storyPath(storyId)}/share-video`
  /** Where the device keeps which job it was. */
  const noteKey = `stories.shareVideo.${storyId}.${mode}`
  const closing = new AbortController()
  const isClosed = () => closing.signal.aborted
  let followed: string | undefined
  let failures = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  /** Rises as an order begins and ends: what was asked before doesn't know of it. */
  let orders = 0

  const change = (patch: Partial<VideoState>) => state.set({ ...state.get(), ...patch })
  const isOwn = (job: ShareVideoJob) => job.storyId === storyId && job.mode === mode
  function later(look: () => Promise<void>, ms: number) {
    clearTimeout(timer)
    if (!isClosed()) timer = setTimeout(look, ms)
  }

  function takeUp(job: ShareVideoJob) {
    const hasFailed = job.status === 'error'
    followed = job.jobId
    if (hasFailed) safeRemove(noteKey)
    else safeSet(noteKey, job.jobId)
    change({
      own: merged(state.get().own, job),
      other: undefined,
      isMaking: isUnderWay(job),
      ...(hasFailed && { hasFailed }),
    })
    clearTimeout(timer)
    if (isUnderWay(job)) later(poll, POLL_MS)
  }

  /** Whatever the account has in the making: this video, or one that comes first. */
  function meet(job: ShareVideoJob) {
    if (isOwn(job)) return takeUp(job)
    followed = undefined
    change({ own: undefined, other: merged(state.get().other, job), isMaking: false })
    later(watchOther, WATCH_MS)
  }

  async function poll() {
    const jobId = followed
    if (!jobId) return
    const isOutdated = () => isClosed() || followed !== jobId
    try {
      const job = await api<ShareVideoJob>(`${path}/${encodeURIComponent(jobId)}`)
      if (isOutdated()) return
      failures = 0
      takeUp(job)
    } catch (error) {
      if (isOutdated()) return
      failures += 1
      const isGone = error instanceof ApiError && GONE.includes(error.status)
      if (!isGone && failures < MAX_FAILURES) return later(poll, RETRY_MS)
      followed = undefined
      safeRemove(noteKey)
      change({ own: undefined, isMaking: false })
    }
  }

  async function watchOther() {
    const active = await fetchActiveVideoJob()
    if (isClosed() || !state.get().other) return
    if (active && isUnderWay(active)) return meet(active)
    change({ other: undefined })
    if (active?.status === 'ready' && isOwn(active)) takeUp(active)
  }

  return {
    state,
    /** Finds what is being made, or was made before. */
    async resume() {
      const asked = orders
      const active = await fetchActiveVideoJob()
      if (isClosed() || asked !== orders) return
      if (active && isUnderWay(active)) return meet(active)
      change({ other: undefined })
      if (active?.status === 'ready' && isOwn(active)) return takeUp(active)
      const noted = safeGet(noteKey)
      if (!noted) return
      followed = noted
      failures = 0
      await poll()
    },
    async make(audioId?: string) {
      const { isMaking, other } = state.get()
      if (isMaking || other) return
      orders += 1
      followed = undefined
      clearTimeout(timer)
      change({ own: undefined, isMaking: true, hasFailed: false })
      try {
        await ensureDeviceAccount()
        const body = JSON.stringify({ mode, audioId })
        const job = await api<ShareVideoJob>(path, { method: 'POST', body })
        if (isUnderWay(job)) meet(job)
        else takeUp(job)
      } catch {
        change({ isMaking: false, hasFailed: true })
      } finally {
        orders += 1
      }
    },
    /**
     * Sends the finished video, unless this order is closed before it has come. A share sheet that was closed again
     * counts as an answer, too.
     */
    async send(title: string) {
      const { own } = state.get()
      if (own?.status !== 'ready' || !own.url) return
      change({ hasFailed: false })
      try {
        await downloadAndShareVideo({ ...own, storyId }, title, closing.signal)
        await ackVideoJob(storyId, own.jobId)
      } catch {
        change({ hasFailed: true })
      }
    },
    close() {
      closing.abort()
      clearTimeout(timer)
    },
  }
}

/** The news of a job; how far it is never goes back. */
const merged = (shown: ShareVideoJob | undefined, job: ShareVideoJob): ShareVideoJob =>
  shown?.jobId === job.jobId ? { ...job, progress: Math.max(shown.progress, job.progress) } : job
