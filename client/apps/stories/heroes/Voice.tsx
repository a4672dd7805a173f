import type { CastMember } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Failure } from '../../../kit/Failure'
import { MicIcon } from '../../../kit/icons'
import { SayIcon } from '../../../kit/moreIcons'
import { presetVoiceUrl } from '../content/links'
import { askable } from '../content/vocabulary'
import { AskLink } from '../voices/AskLink'
import { useVoiceDrop } from '../voices/dropVoice'
import type { usePlayback } from '../voices/playback'
import { defaultVoiceOf, isPresetVoice, STORY_VOICES } from '../voices/presets'
import field from './fields.module.css'
import type { Hero } from './useHero'
import styles from './Voice.module.css'

type VoiceProps = { hero: Hero; playback: ReturnType<typeof usePlayback>; onRecord: () => void }

/** Whose voice a hero has in the stories: a recorded one, or one of the ready-made. */
export function Voice({ hero, playback, onRecord }: VoiceProps) {
  const { saved, fields, isBusy } = hero
  const record = () => {
    // The recorder would hear it.
    playback.stop()
    onRecord()
  }
  return (
    <>
      <h3 class={classes(controls.label, field.label)}>{translate('st.card.voice')}</h3>
      {saved?.sample ? (
        <OwnVoice
          member={saved}
          isBusy={isBusy}
          onChanged={() => hero.take({ sample: false })}
          onRecord={record}
        />
      ) : (
        <>
          <PresetVoices hero={hero} playback={playback} />
          <div class={styles.own}>
            <button type="button" class={controls.second} disabled={isBusy} onClick={record}>
              <MicIcon />
              {translate('st.card.record')}
            </button>
            {saved && askable({ kind: 'hero', role: fields.role }) && (
              <AskLink hero={saved} onAsked={() => hero.take({ asked: true })} />
            )}
          </div>
        </>
      )}
    </>
  )
}

function PresetVoices({ hero: { fields, change }, playback }: Omit<VoiceProps, 'onRecord'>) {
  const usual = defaultVoiceOf(fields.role)
  return (
    <>
      <div class={controls.chips}>
        {Object.keys(STORY_VOICES)
          .filter(isPresetVoice)
          .map((voice) => {
            const url = presetVoiceUrl(voice)
            const isChosen = voice === (fields.voice || usual)
            const isPlaying = playback.playing === url
            return (
              <button
                key={voice}
                type="button"
                class={classes(controls.chip, isPlaying && styles.playing)}
                aria-pressed={isChosen}
                onClick={() => {
                  change({ voice: voice === usual ? '' : voice })
                  if (isPlaying) playback.stop()
                  else playback.play(url)
                }}
              >
                {(isChosen || isPlaying) && <SayIcon />}
                {translate(`st.vox.${voice}`)}
              </button>
            )
          })}
      </div>
      <p class={classes(controls.note, field.hint)}>{translate('st.card.listen')}</p>
    </>
  )
}

type OwnVoiceProps = {
  member: CastMember
  isBusy: boolean
  onChanged: () => void
  onRecord: () => void
}

function OwnVoice({ member, isBusy, onChanged, onRecord }: OwnVoiceProps) {
  const drop = useVoiceDrop(member, onChanged)
  const isOff = isBusy || drop.isBusy
  return (
    <div class={styles.own}>
      <p class={controls.note}>{translate('st.card.ownVoice')}</p>
      <button type="button" class={controls.second} disabled={isOff} onClick={onRecord}>
        <MicIcon />
        {translate('st.card.redo')}
      </button>
      <button type="button" class={controls.quiet} disabled={isOff} onClick={drop.ask}>
        {translate('st.card.dropVoice')}
      </button>
      <Failure text={drop.error} />
      {drop.question}
    </div>
  )
}
