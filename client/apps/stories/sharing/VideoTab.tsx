import { useEffect, useMemo, useState } from 'preact/hooks'
import type { ShareVideoJob, Story } from '../../../../shared/stories/records'
import { onSeen } from '../../../core/platform/presence'
import { useStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { WandIcon } from '../../../kit/icons'
import { ShareIcon } from '../../../kit/moreIcons'
import { Segmented } from '../../../kit/Segmented'
import { Spinner } from '../../../kit/Spinner'
import { VideoPreview } from './VideoPreview'
import styles from './VideoTab.module.css'
import { isUnderWay, openVideoOrder } from './videoOrder'
import { etaText, useSmoothedEta, videoKindText } from './videos'

/** How far a video is said to be before the service has answered. */
const FIRST_PERCENT = 5
const QUEUED_BAR_PERCENT = 22
const LEAST_BAR_PERCENT = 6

type Mode = ShareVideoJob['mode']

type VideoTabProps = {
  story: Story
  audioId?: string
  initialMode?: Mode
  onJumpToStory?: (storyId: string, mode: Mode) => void
}

/** A portrait video of the story: ordered here, and sent once the service has made it. */
export function VideoTab({ story, audioId, initialMode = 'teaser', onJumpToStory }: VideoTabProps) {
  const [mode, setMode] = useState(initialMode)
  const order = useMemo(() => openVideoOrder(story.id, mode), [mode])
  useEffect(() => {
    void order.resume()
    const stop = onSeen(order.resume)
    return () => {
      stop()
      order.close()
    }
  }, [order])
  const { own, other, isMaking, hasFailed } = useStore(order.state)
  const [isSending, setSending] = useState(false)
  const hasVoice = story.audio?.some(({ status }) => status === 'ready') ?? false

  async function send() {
    setSending(true)
    await order.send(story.title)
    setSending(false)
  }

  function goTo(job: ShareVideoJob) {
    if (job.storyId === story.id) setMode(job.mode)
    else onJumpToStory?.(job.storyId, job.mode)
  }

  return (
    <div class={styles.video}>
      <VideoPreview story={story} isMaking={isMaking} />
      <div class={styles.order}>
        <Segmented
          class={styles.kinds}
          value={mode}
          items={[
            ['teaser', translate('st.share.teaser')],
            ['full', videoKindText({ mode: 'full', durationSec: story.minutes * 60 })],
          ]}
          label={translate('st.share.tabVideo')}
          onChange={setMode}
        />
        {!isMaking && !other && (
          <p class={controls.note}>
            {translate('st.share.videoHint')}
            <br />
            {translate(mode === 'teaser' ? 'st.share.etaTeaser' : 'st.share.etaFull')}
          </p>
        )}
        {!hasVoice && !other && <p class={styles.noVoice}>{translate('st.share.noAudio')}</p>}
        {hasFailed && (
          <p class={controls.error} role="alert">
            {translate('st.share.videoErr')}
          </p>
        )}
        {isMaking && own && (
          <div class={styles.job}>
            <JobProgress job={own} />
            <p class={controls.note}>{translate('st.share.canClose')}</p>
          </div>
        )}
        {other && (
          <div class={styles.job}>
            <h3 class={controls.title}>{translate('st.share.otherTitle')}</h3>
            <p class={controls.storyTitle} dir="auto">
              «{other.storyTitle || story.title}» · {videoKindText(other)}
            </p>
            <JobProgress job={other} />
            {(other.storyId === story.id || onJumpToStory) && (
              <button type="button" class={controls.second} onClick={() => goTo(other)}>
                {translate('st.share.otherGo')}
              </button>
            )}
          </div>
        )}
        {!other && own?.status === 'ready' && (
          <button type="button" class={controls.main} disabled={isSending} onClick={send}>
            {isSending ? <Spinner /> : <ShareIcon />}
            {translate('st.share.sendVideo')}
          </button>
        )}
        {!other && own?.status !== 'ready' && (
          <button
            type="button"
            class={controls.main}
            disabled={!hasVoice || isMaking}
            onClick={() => order.make(audioId)}
          >
            {isMaking ? <Spinner /> : <WandIcon />}
            {isMaking ? makingText(own) : translate('st.share.makeVideo')}
          </button>
        )}
      </div>
    </div>
  )
}

/** Where a job stands, how long it still takes, and a bar that shows both. */
function JobProgress({ job }: { job: ShareVideoJob }) {
  const isQueued = job.status === 'queued'
  const eta = etaText(useSmoothedEta(job.etaSec, isUnderWay(job), `${job.jobId}:${job.status}`))
  const stage = isQueued ? queueText(job) : `${videoStageText(job.progress)} · ${Math.round(job.progress)} %`
  const percent = isQueued ? QUEUED_BAR_PERCENT : Math.max(LEAST_BAR_PERCENT, job.progress)
  return (
    <>
      <p class={styles.stage}>
        <span class={classes(isQueued && controls.badge, isQueued && controls.sun)}>{stage}</span>
        {eta && <span>{eta}</span>}
      </p>
      <span class={classes(controls.bar, isQueued && styles.waiting)}>
        <i class={styles.done} style={{ width: `${percent}%` }} />
      </span>
    </>
  )
}

const queueText = ({ queuePos = 1 }: ShareVideoJob) =>
  translate('st.share.queuePos', { n: Math.max(1, queuePos) })

function makingText(job?: ShareVideoJob): string {
  if (job?.status === 'queued') return queueText(job)
  return translate('st.share.makingVideo', { n: job ? Math.round(job.progress) : FIRST_PERCENT })
}

function videoStageText(progress: number): string {
  if (progress < 20) return translate('st.share.stagePrep')
  if (progress < 82) return translate('st.share.stageMix')
  if (progress < 94) return translate('st.share.stagePack')
  return translate('st.share.stageFinal')
}
