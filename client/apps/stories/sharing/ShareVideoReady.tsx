import { useEffect, useRef, useState } from 'preact/hooks'
import type { ShareVideoJob } from '../../../../shared/stories/records'
import { onSeen } from '../../../core/platform/presence'
import { useShowing } from '../../../core/platform/showing'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CloseIcon } from '../../../kit/icons'
import { ShareIcon } from '../../../kit/moreIcons'
import { useAreOffersHeld } from '../../../kit/offers'
import { PromptCard } from '../../../kit/PromptCard'
import { Spinner } from '../../../kit/Spinner'
import styles from './ShareVideoReady.module.css'
import { ackVideoJob, downloadAndShareVideo, fetchActiveVideoJob, videoKindText } from './videos'

const POLL_MS = 6_000

export type ShareVideoReadyProps = {
  userId?: string
  /** Something else has the screen; nothing is asked and nothing shown. */
  covered: boolean
  /** Rises when the share sheet or the player closes. */
  refreshSignal: number
}

/** Offers a video of a story that became ready while its parent was elsewhere. */
export default function ShareVideoReady({ userId, refreshSignal, ...props }: ShareVideoReadyProps) {
  const areOffersHeld = useAreOffersHeld()
  const covered = props.covered || areOffersHeld
  const { offer, settle } = useReadyVideo(userId, covered, refreshSignal)
  const showing = useShowing(covered, offer?.jobId)
  const [isSending, setSending] = useState(false)
  const [hasFailed, setFailed] = useState(false)
  useEffect(() => setFailed(false), [offer?.jobId])
  if (!offer || covered) return null

  async function send(job: ShareVideoJob) {
    if (isSending) return
    setSending(true)
    setFailed(false)
    try {
      await downloadAndShareVideo(job, undefined, showing)
      await ackVideoJob(job.storyId, job.jobId)
      settle(job)
    } catch {
      // One that came while something else had the screen is offered again.
      if (!showing.aborted) setFailed(true)
    } finally {
      setSending(false)
    }
  }

  const later = () => {
    settle(offer)
    void ackVideoJob(offer.storyId, offer.jobId)
  }

  return (
    <PromptCard title={translate('st.share.readyTitle')} Icon={ShareIcon}>
      <button
        type="button"
        class={classes(controls.bare, styles.close)}
        aria-label={translate('st.share.later')}
        onClick={later}
      >
        <CloseIcon />
      </button>
      <p class={styles.kind}>{videoKindText(offer)}</p>
      <p>{translate('st.share.readyBody', { title: offer.storyTitle ?? '' })}</p>
      {hasFailed && (
        <p class={controls.error} role="alert">
          {translate('st.share.videoErr')}
        </p>
      )}
      <div>
        <button type="button" class={controls.main} disabled={isSending} onClick={() => send(offer)}>
          {isSending ? <Spinner /> : <ShareIcon />}
          {translate('st.share.sendVideo')}
        </button>
        <button type="button" class={controls.quiet} disabled={isSending} onClick={later}>
          {translate('st.share.later')}
        </button>
      </div>
    </PromptCard>
  )
}

/** The video to offer; while one is being made, the service is asked again and again. */
function useReadyVideo(userId: string | undefined, covered: boolean, refreshSignal: number) {
  const [offer, setOffer] = useState<ShareVideoJob>()
  const [isMaking, setMaking] = useState(false)
  /** Rises when what was asked before no longer counts: another user, or an answered offer. */
  const turn = useRef(0)

  const check = async () => {
    const asked = turn.current
    const job = await fetchActiveVideoJob()
    if (asked !== turn.current) return
    setMaking(job?.status === 'queued' || job?.status === 'rendering')
    // No answer takes nothing back; an offer that was answered on another phone is over here, too.
    if (job) setOffer(job.status === 'ready' && !job.notified && job.url ? job : undefined)
  }

  useEffect(() => {
    turn.current++
    setOffer(undefined)
    setMaking(false)
  }, [userId])
  useEffect(() => {
    if (!userId) return
    void check()
    return onSeen(check)
  }, [userId, refreshSignal])
  useEffect(() => {
    if (!userId || !isMaking || covered) return
    const timer = setInterval(() => void check(), POLL_MS)
    return () => clearInterval(timer)
  }, [userId, isMaking, covered])

  return {
    offer,
    /** The offer was answered. */
    settle(job: ShareVideoJob) {
      turn.current++
      setOffer((last) => (last?.jobId === job.jobId ? undefined : last))
    },
  }
}
