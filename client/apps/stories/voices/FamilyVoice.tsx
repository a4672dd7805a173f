/*
 * Shows one relative's voice and the ways to get it. Without a hero, somebody is picked first;
 * then the sheet offers recording or a link while there is no sample, and recording again or
 * dropping once there is one. Recording replaces the sheet with the recorder, and leaving it
 * brings the sheet back. Changes are reported through onChanged, and the newer record comes back
 * in by way of the people list.
 */
import { useEffect, useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { useStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Face } from '../../../kit/Face'
import { MicIcon } from '../../../kit/icons'
import { Sheet } from '../../../kit/Sheet'
import { AskLink } from './AskLink'
import { useVoiceDrop } from './dropVoice'
import { FamilyRecorder } from './FamilyRecorder'
import styles from './FamilyVoice.module.css'
import type { FamilyVoiceProps } from './props'
import { findFailed, takeChanges } from './unsent'
import { WhoPick } from './WhoPick'

/** The voice of one relative: recorded here, or asked for by a link. */
export default function FamilyVoice({ hero, people, onClose, onChanged }: FamilyVoiceProps) {
  // Only the first hero counts: a later change of the prop doesn't replace the person picked.
  const [picked, setPicked] = useState(hero)
  if (!picked) {
    return (
      <WhoPick
        people={people}
        onClose={onClose}
        onPicked={(chosen) => {
          setPicked(chosen)
          onChanged()
        }}
      />
    )
  }
  // The picked record is a snapshot. The list may hold a newer one, with a sample or an ask added
  // since; the snapshot serves while the person isn't in the list.
  const fresh = people.find(({ id }) => id === picked.id) ?? picked
  return <HeroVoice hero={fresh} onClose={onClose} onChanged={onChanged} />
}

type HeroVoiceProps = {
  hero: CastMember
  onClose: () => void
  onChanged: () => void
}

function HeroVoice({ hero, onClose, onChanged }: HeroVoiceProps) {
  const [isRecording, setRecording] = useState(false)
  // Both finishing and closing the recorder go through this one function, so the back entry and
  // the flag are undone together.
  const leaveRecorder = useNestedBack(isRecording, () => setRecording(false))
  // When set, it takes the place of the usual state line under the name.
  const trouble = useFailedTake(hero.id)

  if (isRecording) {
    return <FamilyRecorder hero={hero} onKept={onChanged} onDone={leaveRecorder} onClose={leaveRecorder} />
  }
  return (
    <Sheet title={translate('st.voices.title')} onClose={onClose}>
      <div class={styles.person}>
        <Face c={hero} size="lg" />
        <span class={controls.words}>
          <b>{hero.name}</b>
          <small>{trouble ?? translate(stateOf(hero))}</small>
        </span>
      </div>
      {hero.sample ? (
        <KeptVoice hero={hero} onChanged={onChanged} onAgain={() => setRecording(true)} />
      ) : (
        <div class={styles.ways}>
          <button type="button" class={controls.main} onClick={() => setRecording(true)}>
            <MicIcon />
            {translate('st.voices.here')}
          </button>
          <AskLink hero={hero} onAsked={onChanged} />
        </div>
      )}
    </Sheet>
  )
}

/** Why the last recording hasn't arrived: the recorder still has it. */
function useFailedTake(hero: string): string | undefined {
  // The value itself isn't read; it is a dependency of the effect, so that each change among the
  // takes looks up the failure again.
  const changes = useStore(takeChanges)
  const [trouble, setTrouble] = useState<string>()
  useEffect(() => {
    // With no failed take this sets undefined, which clears an old message.
    void quietly(async () => setTrouble((await findFailed(hero))?.error))
  }, [hero, changes])
  return trouble
}

/**
 * A sample outranks an ask: somebody who was asked and has since recorded reads as having a voice,
 * not as waiting.
 */
function stateOf({ sample, asked }: CastMember) {
  if (sample) return 'st.card.ownVoice'
  return asked ? 'st.ask.waiting' : 'st.voices.noneYet'
}

type KeptVoiceProps = Pick<HeroVoiceProps, 'hero' | 'onChanged'> & { onAgain: () => void }

function KeptVoice({ hero, onChanged, onAgain }: KeptVoiceProps) {
  // The hook asks before it drops; its question has to be rendered below, or a tap on the drop
  // button would show nothing.
  const { isBusy, error, ask, question } = useVoiceDrop(hero, onChanged)
  return (
    <div class={styles.ways}>
      <p class={controls.note}>{translate('st.voices.ready')}</p>
      <button type="button" class={controls.second} disabled={isBusy} onClick={onAgain}>
        <MicIcon />
        {translate('st.rec.again')}
      </button>
      <button type="button" class={controls.quiet} disabled={isBusy} onClick={ask}>
        {translate('st.card.dropVoice')}
      </button>
      {error && (
        <p class={classes(controls.note, controls.error)} role="alert">
          {error}
        </p>
      )}
      {question}
    </div>
  )
}
