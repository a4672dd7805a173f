/*
 * Shows one character of a world in a sheet and lets a parent take it into the family's cast,
 * either alone or on the way to a new story. Both buttons run the same `take`, which waits for the
 * owner to answer with the id of the family's copy and then, if asked to, goes on to composing
 * with that id. While it runs both buttons are disabled, and a failure appears as text in the
 * sheet, which stays open. The texts depend on whether the character is a hero and whether a named
 * child can join it.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Face, hideBrokenImage } from '../../../kit/Face'
import { Failure } from '../../../kit/Failure'
import { useFocusKept } from '../../../kit/focus'
import { CheckIcon, PauseIcon, PlayIcon } from '../../../kit/icons'
import { PlusIcon } from '../../../kit/moreIcons'
import { Sheet } from '../../../kit/Sheet'
import { storyErrorText } from '../content/errorText'
import { presetVoiceUrl } from '../content/links'
import { artUrl } from '../media/addresses'
import { usePlayback } from '../voices/playback'
import type { Character } from './Character'
import styles from './CharacterSheet.module.css'

type WorldCharacterSheetProps = {
  character: Character
  /**
   * May be missing, and may have no name yet; the sheet treats the two cases differently.
   */
  kid?: CastMember
  onClose: () => void
  /** Answers the id of the family's own copy. */
  onAdopt: (character: Character) => Promise<string>
  /**
   * Called only after a successful adoption, and only while the sheet is still open.
   */
  onCompose: (copyId: string) => void
}

/** Somebody or some place of a world, to be taken into the family's own stories. */
export function WorldCharacterSheet({
  character,
  kid,
  onClose,
  onAdopt,
  onCompose,
}: WorldCharacterSheetProps) {
  const { kind, name, portrait, traits, voice, mine } = character
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState('')
  // A ref and not state, because `take` reads it after an await: its closure would still hold the
  // state of the render in which it began.
  const isOpen = useRef(true)
  useFocusKept(isBusy)
  useEffect(
    () => () => {
      // With no dependencies this cleanup runs when the sheet goes away, not on each render.
      isOpen.current = false
    },
    [],
  )
  const isHero = kind === 'hero'
  // Set only for a hero met by a child with a name. A child without one still has their face next
  // to the hero's, but title and texts then speak of the hero alone.
  const friend = isHero && kid?.name ? kid.name : undefined
  const title = friend ? translate('st.realm.together', { kid: friend, hero: name }) : name

  // Without `then` the character is only added. The error of an earlier try is cleared first, so
  // old text does not stand beside a new attempt.
  async function take(then?: (copyId: string) => void) {
    setBusy(true)
    setError('')
    try {
      // Closing the sheet does not cancel this: the copy is still made, and only the step after it
      // is dropped.
      const copyId = await onAdopt(character)
      // On a slow line the parent may have gone on to something else by now.
      if (isOpen.current) then?.(copyId)
    } catch (failure) {
      setError(storyErrorText(failure))
    }
    // Reached after success and failure alike, since the catch lets nothing through; otherwise the
    // buttons would stay disabled after an error.
    setBusy(false)
  }

  return (
    <Sheet title={title} onClose={onClose} bare>
      <div class={styles.sheet}>
        <div class={styles.pictures}>
          {isHero && kid && (
            <>
              <Face c={{ ...kid, sample: false }} size="xl" />
              <PlusIcon />
            </>
          )}
          <span class={classes(styles.portrait, isHero ? styles.round : controls.cut)}>
            {portrait && <img src={artUrl(portrait)} alt="" onError={hideBrokenImage} />}
          </span>
        </div>
        <p class={styles.title} aria-hidden="true">
          {title}
        </p>
        {traits && (
          <p class={styles.traits} dir="auto">
            {traits}
          </p>
        )}
        <p class={controls.note}>
          {isHero
            ? friend
              ? translate('st.realm.togetherText', { hero: name })
              : translate('st.realm.soloText')
            : translate('st.realm.placeText')}
        </p>
        {voice && <VoiceSampleButton voice={voice} />}
        <button type="button" class={controls.main} disabled={isBusy} onClick={() => take(onCompose)}>
          {translate(isHero ? (friend ? 'st.realm.togetherGo' : 'st.realm.compose') : 'st.realm.placeGo')}
        </button>
        {mine ? (
          <p class={styles.added}>
            <CheckIcon />
            {translate('st.realm.added')}
          </p>
        ) : (
          <button type="button" class={controls.quiet} disabled={isBusy} onClick={() => take()}>
            {translate('st.realm.addOnly')}
          </button>
        )}
        <Failure text={error} />
      </div>
    </Sheet>
  )
}

/**
 * One button both starts and stops the sample. The playback hook's `playing` drives the icon, the
 * pressed state and the meaning of the next tap, so the button needs no state of its own.
 */
export function VoiceSampleButton({ voice }: { voice: string }) {
  const { playing, play, stop } = usePlayback()
  return (
    <button
      type="button"
      class={controls.chip}
      aria-pressed={playing !== undefined}
      onClick={() => (playing ? stop() : play(presetVoiceUrl(voice)))}
    >
      {playing ? <PauseIcon /> : <PlayIcon />}
      {translate('st.realm.voice')}
    </button>
  )
}
