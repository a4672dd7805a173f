/** Videos of stories: made by the service, fetched when they are ready, and sent on. */

import { useEffect, useRef, useState } from 'preact/hooks'
import { siteName } from '../../../../shared/site/site'
import type { ShareVideoJob } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { api } from '../../../core/request/api'
import { getToken } from '../../../core/session/token'
import { fileFromChunks } from '../../../core/storage/files'
import { translate } from '../../../core/text/catalogue'
import { logStoryEvent } from '../content/reports'
import { fetchPieces } from '../media/fetchFile'

const APP_NAME = 'Fenwyn'
const USUAL_LENGTH_S = 240

/** The account's current video, also a finished one; none without a session or on a failure. */
export async function fetchActiveVideoJob(): Promise<ShareVideoJob | undefined> {
  if (!getToken()) return undefined
  const answer = await quietly(() => api<{ job?: ShareVideoJob | null }>('/stories/share-video/active'))
  return answer?.job ?? undefined
}

/** The family has answered the offer of a finished video. */
export async function ackVideoJob(storyId: string, jobId: string): Promise<void> {
  const path = `/stories/${encodeURIComponent(storyId)}/share-video/${encodeURIComponent(jobId)}/ack`
  await quietly(() => api(path, { method: 'POST' }))
}

/**
 * A cancelled share is no failure. Fails without sharing anything once the signal is aborted: whoever wanted the video
 * has gone on to something else, and may have handed the phone to a child.
 */
export async function downloadAndShareVideo(
  job: ShareVideoJob,
  title?: string,
  signal?: AbortSignal,
): Promise<void> {
  if (!job.url) throw new Error('missing url')
  const path = job.url.replace(/^\/api/, '')
  const name = `fenwyn-${job.mode}.mp4`
  const text = `${job.storyTitle || title || APP_NAME} — ${APP_NAME} (${siteName()})`
  const film = await fileFromChunks(fetchPieces(path, getToken(), signal), name, 'video/mp4')
  signal?.throwIfAborted()
  const isShared = await film.share(text)
  if (isShared) logStoryEvent('video_share', { storyId: job.storyId, ref: job.mode })
}

/** What kind of video it is: a preview, or the whole story and how long that takes. */
export function videoKindText({ mode, durationSec }: Pick<ShareVideoJob, 'mode' | 'durationSec'>): string {
  if (mode === 'teaser') return translate('st.share.teaser')
  return translate('st.share.full', { n: Math.max(1, Math.round((durationSec || USUAL_LENGTH_S) / 60)) })
}

export function etaText(seconds?: number): string {
  if (seconds === undefined) return ''
  if (seconds <= 1) return translate('st.share.almostReady')
  const whole = Math.max(2, Math.round(seconds))
  const minutes = Math.floor(whole / 60)
  if (minutes === 0) return translate('st.share.etaSec', { s: whole })
  return translate('st.share.etaMinSec', { m: minutes, s: String(whole % 60).padStart(2, '0') })
}

/** An estimate moves only when it is clearly off. */
const CLEARLY_LESS_SEC = 4
const CLEARLY_MORE_SEC = 12

/** Counts an estimate down second by second; another key starts from the service's own value. */
export function useSmoothedEta(
  seconds: number | undefined,
  isActive: boolean,
  key: string,
): number | undefined {
  const [shown, setShown] = useState<number>()
  const shownKey = useRef<string | undefined>(undefined)

  useEffect(() => {
    if (!isActive) {
      shownKey.current = undefined
      setShown(undefined)
      return
    }
    if (seconds === undefined) return
    const next = Math.max(1, Math.round(seconds))
    const isNew = shownKey.current !== key
    shownKey.current = key
    setShown((last) => {
      const isClose = last !== undefined && next > last - CLEARLY_LESS_SEC && next <= last + CLEARLY_MORE_SEC
      return isClose && !isNew ? last : next
    })
  }, [seconds, isActive, key])

  useEffect(() => {
    if (!isActive) return
    const timer = setInterval(() => setShown((last) => (last && last > 1 ? last - 1 : last)), 1_000)
    return () => clearInterval(timer)
  }, [isActive])

  return shown
}
