/** A book with its voice: hands the reader what it shows, and does what the reader asks for. */
import { useEffect, useState } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import { useStore } from '../../../core/platform/store'
import { firstActionEvent } from '../../../core/reports/usage'
import { useNestedBack } from '../../../kit/back'
import { useNoOffers } from '../../../kit/offers'
import { WorldOpenRow } from '../browse/worldLinks'
import { markHeard } from '../content/heard'
import { recordPage } from '../content/history'
import { BookView } from './book/BookView'
import { hasFamilyVoice } from './casting'
import { useColouring } from './colouring'
import { useContinuation } from './continuation'
import { useDeletion } from './deletion'
import { useDimming } from './dimming'
import { NightLight, useWarmNightLight } from './NightLight'
import { useNarration } from './narration'
import { useOfflineCopy } from './offlineCopy'
import { useStoryPictures } from './pictures'
import type { PlayerProps } from './props'
import { useReaders } from './readers'
import { useRecording } from './recording'
import type { Session } from './session'
import { useSharing } from './sharing'
import { useVersionChoice } from './versions'

/** What the book says of a voice from the tap on, although the service hasn't answered yet. */
const BEING_MADE = { status: 'queued', onRetry: undefined } as const

type BookPlayerProps = PlayerProps & {
  story: Story
  session: Session
  /** Read by the engine whenever a narration starts. */
  isNextPlanned: { current: boolean }
}

/**
 * The session's store supplies the voice's state, and each hook below owns one concern of the open
 * book. Their results meet in BookView, while the sheets and screens they return are drawn beside
 * it.
 */
export function BookPlayer(props: BookPlayerProps) {
  const { story, session, isNextPlanned, people, onClose } = props
  const { voice, report } = session
  const { casting, track, note, isOrdering, endedUnheardAt } = useStore(session.state)
  const narration = useNarration(session)
  const { playing, partial: isPartial, ended } = narration

  // Both initial values count only when the book is mounted. Player gives an opening with other
  // initial values a new key, so these states needn't follow the props.
  const [kid, setKid] = useState(props.initialKid ?? false)
  const [nightLight, setNightLight] = useState(props.initialLight ?? false)
  // Closing the light also takes back the wish to play set by turnLightOn, so that a voice that
  // becomes ready later isn't started by it.
  const closeLight = useNestedBack(nightLight, () => {
    voice.playWhenReady(false)
    setNightLight(false)
  })
  useWarmNightLight()
  useNoOffers(kid || nightLight)
  function turnLightOn() {
    voice.playOn()
    // A note without a track means that there is no voice to wait for, so one is ordered again. A
    // track that has failed isn't ordered here. The note is this render's value, so clearing it
    // next doesn't change the test.
    if (!track && note) session.orderVoice()
    session.clearNote()
    // A narration that can already play needs no such wish; in all other cases the start is left
    // until the voice is ready.
    if (!narration.ready || track?.status !== 'ready') voice.playWhenReady()
    setNightLight(true)
  }

  const pictures = useStoryPictures(story)
  const save = useOfflineCopy(story, track, session)
  const versions = useVersionChoice(story, props.onOpen)
  // Has to come before the dimming, which needs to know whether the end is shown, and before
  // isNextPlanned is set from it.
  const next = useContinuation(props, story, { kid, nightLight, ended, onLeave: voice.hush })
  const dimming = useDimming({ playing, isPartial, kid, isAtEnd: next.isEndShown, nightLight })
  // Comes before the readers, who get its start function.
  const recording = useRecording(session, people, props.onChanged)
  const readers = useReaders(story, people, session, recording.start)
  const sharing = useSharing(story, track, props)
  const colouring = useColouring(story, props, session)
  const deletion = useDeletion(story, {
    async onDeleted() {
      await props.onChanged()
      // Closes only after onChanged has finished, so the caller has dealt with the deletion while
      // the book is still open.
      onClose()
    },
    onError: session.tell,
  })

  // Set while rendering, because effects run afterwards: the automatic start below then finds this
  // value already in the ref that the session reads.
  isNextPlanned.current = next.isNextPlanned
  // Not before the plan for the evening is made: a narration is started with it.
  useEffect(() => {
    if (props.initialAutoPlay) voice.playWhenReady()
  }, [voice])

  // Later props win over earlier ones. During an order BEING_MADE therefore replaces the
  // narration's status and removes its onRetry, and the autoNext written out below replaces the
  // one from next.inBook, so an open sharing sheet holds back the next story.
  return (
    <>
      <BookView
        s={story}
        {...narration}
        {...(isOrdering && BEING_MADE)}
        {...pictures}
        {...readers}
        {...versions}
        {...next.inBook}
        worldRow={
          story.world && next.inBook.onWorld && <WorldOpenRow w={story.world} onOpen={next.inBook.onWorld} />
        }
        autoStart={props.initialAutoPlay}
        initialKid={props.initialKid}
        note={note}
        autoNext={next.inBook.autoNext && !sharing.isOpen}
        isLateEnd={endedUnheardAt !== undefined}
        dim={dimming.isDimmed && !sharing.isOpen}
        onWake={dimming.wake}
        isCovered={nightLight || recording.isOpen || colouring.isOpen}
        mark={props.mark}
        onMark={(patch) => props.onMark(story.id, patch)}
        save={save}
        onDelete={deletion.ask}
        onColor={colouring.onColor}
        onLight={turnLightOn}
        onShare={sharing.open}
        onClose={onClose}
        onKid={setKid}
        onFin={next.onFin}
        onProgress={(progress) => {
          // Looking at the cover doesn't count as listening, nor does progress without a mode; the
          // report gets both all the same.
          if (progress.mode && progress.mode !== 'cover') firstActionEvent('listen')
          report.progress(progress)
        }}
        onPage={(reached) => recordPage(story.id, reached, endedUnheardAt)}
        onEnd={() => {
          // Only stories of a series are marked as heard. The report is finished before onEnd,
          // whose handler may move on to another story.
          if (story.series) markHeard(story.id)
          report.finish()
          props.onEnd?.(story.id, { kid, familyVoice: hasFamilyVoice(casting) })
        }}
      />
      {nightLight && <NightLight session={session} {...next.underLight} onClose={closeLight} />}
      {sharing.sheet}
      {deletion.question}
      {recording.screen}
      {colouring.screen}
    </>
  )
}
