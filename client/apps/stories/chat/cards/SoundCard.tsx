/*
 * Lists the clips of a message and the sounds it offers, each as a row with a button to listen.
 * Clips play through the chatAudio store and sounds through the sound player, two separate
 * players, so each start has to silence the other side. Failures of both kinds meet in the
 * player's hasFailed, which draws one alert below the list. Sounds also carry a button that keeps
 * them at hand, and bring the way to the other sound screens.
 */
import type { ComponentChildren } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import type { ChatClip, FeedbackCards } from '../../../../../shared/chat/records'
import { clockText } from '../../../../core/platform/duration'
import { quietly } from '../../../../core/platform/jobs'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { CheckIcon, PlayIcon, StopIcon } from '../../../../kit/icons'
import { PlusIcon } from '../../../../kit/moreIcons'
import { Spinner } from '../../../../kit/Spinner'
import { refreshSoundLibrary, useSoundLibrary } from '../../sounds/library'
import { getNowPlaying } from '../../sounds/playback'
import { readSoundPrefs, toggleSoundOn } from '../../sounds/prefs'
import { soundTitle } from '../../sounds/registry'
import { useSoundPlayer } from '../../sounds/useSoundPlayer'
import { stopChatAudio, toggleChatAudio, useChatAudio } from './chatAudio'
import styles from './SoundCard.module.css'
import { SoundScreens } from './SoundScreens'

/** The recordings of a message, and sounds to fall asleep to that a family can keep at hand. */
export function SoundCard({ cards: { audio, sounds } }: { cards: FeedbackCards }) {
  // A message with neither clips nor sounds draws nothing, and then the hooks of Sounds don't run
  // either.
  return audio.length + sounds.length > 0 ? <Sounds clips={audio} sounds={sounds} /> : null
}

function Sounds({ clips, sounds }: { clips: ChatClip[]; sounds: string[] }) {
  const clip = useChatAudio()
  const [loadingClip, setLoadingClip] = useState<string>()
  const player = useSoundPlayer()
  const { shelf } = useSoundLibrary()
  // An id without a title isn't known here yet, so the library is asked for anew. The effect hangs
  // on this boolean, not on the list, and so doesn't ask again at every render.
  const hasUnknown = sounds.some((id) => !soundTitle(id))
  useEffect(() => {
    if (hasUnknown) void quietly(refreshSoundLibrary)
  }, [hasUnknown])
  // The function is returned as the cleanup, not called: it runs when the card goes away. The clip
  // lives in a store outside the component and would play on without it.
  useEffect(() => stopChatAudio, [])
  // A sound that had to be fetched, or comes from the shelf, begins while a clip may play.
  useEffect(() => {
    // This also runs when a sound ends. A clip that has just taken the place of a sound must go
    // on, hence the look at what plays now.
    if (getNowPlaying()) stopChatAudio()
  }, [player.playing])

  async function playClip(id: string) {
    player.setFailed(false)
    setLoadingClip(id)
    try {
      await toggleChatAudio(id)
    } catch {
      player.setFailed(true)
    } finally {
      // Another clip may have been tapped meanwhile: when "hush" ends its loading after "song" was
      // tapped, the value is "song" and its spinner stays.
      setLoadingClip((loading) => (loading === id ? undefined : loading))
    }
  }

  function playSound(id: string) {
    // The clip falls silent within the tap, before the player has fetched anything.
    stopChatAudio()
    return player.choose(id)
  }

  async function keepAtHand(id: string, isOn: boolean) {
    player.setFailed(false)
    // A sound is added only once it has been fetched; taking one away needs no fetch. The
    // preferences are read after the wait, so changes made during it aren't written over.
    if (isOn && !(await player.fetchSound(id))) return
    toggleSoundOn(readSoundPrefs(), id, isOn)
  }

  return (
    <div class={styles.card}>
      <ul>
        {clips.map(({ id, title, ms }) => (
          <Row
            key={id}
            name={title}
            ms={ms}
            isOn={clip === id}
            isBusy={loadingClip === id}
            onListen={() => playClip(id)}
          />
        ))}
        {sounds.map((id) => {
          const isAtHand = player.prefs.on.includes(id)
          return (
            <Row
              key={id}
              name={soundTitle(id)}
              ms={shelf.find((sound) => sound.id === id)?.ms}
              isOn={player.playing?.id === id}
              isBusy={player.busy === id}
              onListen={() => playSound(id)}
            >
              <button
                type="button"
                class={styles.add}
                aria-pressed={isAtHand}
                onClick={() => keepAtHand(id, !isAtHand)}
              >
                {isAtHand ? <CheckIcon /> : <PlusIcon />}
                {translate(isAtHand ? 'snd.shelf.on' : 'snd.shelf.add')}
              </button>
            </Row>
          )
        })}
      </ul>
      {sounds.length > 0 && <SoundScreens isPlaying={player.playing !== undefined} />}
      {player.hasFailed && (
        <p class={classes(controls.note, controls.error)} role="alert">
          {translate('snd.shelf.noNet')}
        </p>
      )}
    </div>
  )
}

type RowProps = {
  name: string
  ms?: number | null
  isOn: boolean
  isBusy: boolean
  onListen: () => void
  children?: ComponentChildren
}

/**
 * A length that is null or undefined shows no time, as for a sound that the shelf doesn't list.
 * Others are rounded to whole seconds: 95,400 ms become 95 and read 1:35.
 */
const Row = ({ name, ms, isOn, isBusy, onListen, children }: RowProps) => (
  <li class={styles.row}>
    <button
      type="button"
      class={styles.listen}
      aria-label={translate(isOn ? 'snd.stop' : 'snd.play', { name })}
      aria-pressed={isOn}
      aria-busy={isBusy}
      onClick={onListen}
    >
      {isBusy ? <Spinner /> : isOn ? <StopIcon /> : <PlayIcon />}
    </button>
    <span class={styles.name}>
      <bdi>{name}</bdi>
      {ms != null && <small>{clockText(Math.round(ms / 1000))}</small>}
    </span>
    {children}
  </li>
)
