/** A book with its voice: hands the reader what it shows, and does what the reader asks for. */
import { useEffect, useMemo, useState } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import { useStore } from '../../../core/platform/store'
import { firstActionEvent } from '../../../core/reports/usage'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { DeleteAsk } from '../../../kit/DeleteAsk'
import { removeSaved } from '../content/offline'
import { deleteStory } from '../content/writes'
import { lazyScreen } from '../shell/lazyScreen'
import { BookView } from './book/BookView'
import { familyVoices, hasFamilyVoice, speakingRoles } from './casting'
import { useDimming } from './dimming'
import { wordTimesOf } from './engine/timing'
import { useEvening } from './evening'
import { NightLight } from './NightLight'
import { useOfflineCopy } from './offlineCopy'
import { useStoryPictures } from './pictures'
import type { PlayerProps } from './props'
import { useRecording } from './recording'
import type { Session } from './session'
import { lacksVoice, marksOf } from './state'
import { nightCard, type OpenStory, storyCard } from './upNext'
import { continuationOf, useVersionChoice, waitForWorld } from './versions'

const VoiceRecording = lazyScreen(() => import('./VoiceRecording'))

type BookPlayerProps = PlayerProps & {
  story: Story
  session: Session
  /** Read by the engine whenever a narration starts. */
  isNextPlanned: { current: boolean }
}

export function BookPlayer(props: BookPlayerProps) {
  const { story, session, isNextPlanned, people, tales = [], aliases, onOpen, onClose, onWorld } = props
  const { voice } = session
  const { casting, track, playback, span, isPartial, speed, note } = useStore(session.state)
  const playing = playback?.playing ?? false
  const marks = marksOf(track)
  const words = marks && track?.words
  const lineTimes = useMemo(() => wordTimesOf(words, span), [words, span.line, span.ms])

  const [kid, setKid] = useState(props.initialKid ?? false)
  const [isAtEnd, setAtEnd] = useState(false)
  const [nightLight, setNightLight] = useState(props.initialLight ?? false)
  const closeLight = useNestedBack(nightLight, () => {
    voice.playWhenReady(false)
    setNightLight(false)
  })
  const pictures = useStoryPictures(story)
  const save = useOfflineCopy(story, track, session)
  const dimming = useDimming({ playing, isPartial, kid, isAtEnd, nightLight })

  const { evening, bookGoesOn, lightGoesOn, choice } = useEvening({
    story,
    tales,
    aliases,
    kid,
    isAtEnd: isAtEnd || (playback?.ended ?? false),
    nightLight,
    canOpen: Boolean(onOpen),
  })
  isNextPlanned.current = evening.isNextPlanned
  // Not before the plan for the evening is made: a narration is started with it.
  useEffect(() => {
    if (props.initialAutoPlay) voice.playWhenReady()
  }, [voice])

  const open: OpenStory = (id, title, isAutomatic) => {
    voice.hush()
    if (!isAutomatic && !kid && !nightLight) onOpen?.(id, title)
    else onOpen?.(id, title, { autoPlay: true, ...(kid && { kid }), ...(nightLight && { light: true }) })
  }
  const openPart = (id: string, isAutomatic: boolean) => {
    const part = story.series?.parts.find((one) => one.id === id)
    open(id, part?.title ?? story.title, isAutomatic)
  }

  function turnLightOn() {
    voice.playOn()
    if (!track && note) session.orderVoice()
    session.clearNote()
    const isReady = playback && !playback.wait && track?.status === 'ready'
    if (!isReady) voice.playWhenReady()
    setNightLight(true)
  }

  const family = useMemo(() => familyVoices(people), [people])
  const roles = useMemo(() => speakingRoles(story, family), [story, family])
  const versions = useVersionChoice(story, onOpen)
  const { world } = story
  const isInSeries = story.series && onOpen

  const recording = useRecording(session, playing)
  const [isDeleting, setDeleting] = useState(false)
  const keepStory = useNestedBack(isDeleting, () => setDeleting(false))
  async function remove() {
    setDeleting(false)
    try {
      await deleteStory(story.id)
      await removeSaved(story.id)
      await props.onChanged()
      onClose()
    } catch (error) {
      session.tell(error)
    }
  }

  return (
    <>
      <BookView
        s={story}
        {...pictures}
        autoStart={props.initialAutoPlay}
        initialKid={props.initialKid}
        marks={marks !== undefined}
        line={span.line}
        part={span.part}
        partNow={voice.partNow}
        lineMs={span.ms / speed}
        lineTimes={lineTimes}
        playing={playing}
        partial={isPartial}
        ready={playback !== undefined && !playback.wait}
        ended={playback?.ended ?? false}
        status={track?.status ?? null}
        note={note}
        noise={playback?.noise}
        speed={speed}
        onSpeed={voice.setSpeed}
        onToggle={voice.toggle}
        onRun={voice.playOn}
        onFrom={voice.from}
        onHush={voice.hush}
        onRetry={lacksVoice(session.state.get()) ? session.orderVoice : undefined}
        dim={dimming.isDimmed}
        isCovered={nightLight || recording.slot !== undefined}
        onWake={dimming.wake}
        onKid={setKid}
        onFin={setAtEnd}
        onProgress={(progress) => {
          if (progress.mode && progress.mode !== 'cover') firstActionEvent('listen')
          session.report.progress(progress)
        }}
        onEnd={() => {
          session.report.finish()
          props.onEnd?.(story.id, { kid, familyVoice: hasFamilyVoice(casting) })
        }}
        after={onOpen ? storyCard(evening, open) : null}
        enough={evening.enough ?? null}
        autoNext={bookGoesOn}
        evening={choice}
        voices={[]}
        pick={casting.mode}
        onChoose={(mode) => void session.chooseCasting({ ...casting, mode })}
        own={{
          roles,
          family,
          casting,
          onCast: (chosen) => void session.chooseCasting(chosen),
          onRecord: recording.start,
        }}
        mark={props.mark}
        onMark={(patch) => props.onMark(story.id, patch)}
        onClose={onClose}
        onPart={isInSeries && ((id) => openPart(id, false))}
        onAutoPart={isInSeries && ((id) => openPart(id, true))}
        onWorld={world && onWorld && (() => onWorld(world.id))}
        onWait={world && onWorld && ((on) => waitForWorld(world.id, on, story.lang))}
        {...versions}
        save={save}
        onNext={continuationOf(story, evening.nextPart !== undefined, props.onContinue)}
        onDelete={story.mine ? () => setDeleting(true) : undefined}
        onLight={turnLightOn}
      />
      {nightLight && (
        <NightLight
          session={session}
          after={onOpen ? nightCard(story, evening, open) : null}
          autoNext={lightGoesOn}
          onClose={closeLight}
        />
      )}
      {isDeleting && (
        <DeleteAsk
          title={translate('st.player.deleteAsk')}
          what={translate('st.player.deleteText')}
          onKeep={keepStory}
          onDelete={remove}
        />
      )}
      {recording.slot !== undefined && (
        <VoiceRecording
          people={people}
          onClose={recording.leave}
          onRecorded={(hero) => {
            recording.finish(hero.id)
            void props.onChanged()
          }}
        />
      )}
    </>
  )
}
