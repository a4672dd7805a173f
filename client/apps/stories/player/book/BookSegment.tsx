/*
 * Draws one segment of a book: its text in ink, the button that says it, the speaker's name and
 * the buttons for its sounds. BookSegment settles the frame and which controls fit, then passes
 * its inputs on to SegmentText for the words. Taps leave through the shared tools, and what is
 * voiced or playing comes back through props and the store of sounds, so the segment keeps no
 * state of its own.
 */
import type { ComponentChildren } from 'preact'
import { useMemo } from 'preact/hooks'
import type { Segment, Story, StorySound } from '../../../../../shared/stories/records'
import { useStore } from '../../../../core/platform/store'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { MicIcon } from '../../../../kit/icons'
import { SayIcon } from '../../../../kit/moreIcons'
import styles from './BookSegment.module.css'
import { InkLine, type InkState } from './ink'
import type { SoundWord } from './inkWords'
import type { BookSounds } from './sounds'

/** What all segments of a book share; it changes only when they all do. */
export type SegmentTools = {
  /**
   * Compared by identity in BookSegment's memo, so a new array makes every segment look up its
   * speaker again.
   */
  cast: Story['cast']
  /** Each segment can be said by itself. */
  canSay: boolean
  /** There is room for the button that says it, which may still come. */
  hasSayRoom: boolean
  isReady: boolean
  /** The roles that can get a voice, with the voice they have. */
  voiceOfRole: Readonly<Record<string, string>>
  sounds: BookSounds
  onSay: (index: number) => void
  onRole: (id: string) => void
}

/** A button under a segment. */
type SegmentSound = StorySound & { key: string }

export type BookSegmentProps = {
  index: number
  segment: Segment
  sounds: readonly SegmentSound[]
  words: readonly SoundWord[]
  /** On the page in view. */
  isShown: boolean
  /** On that page or beside it. */
  isNear: boolean
  /** A scene opens here without a new page. */
  hasOrnament: boolean
  /** Tells that the name over it can be tapped. */
  hasHint: boolean
  /** The voice is saying it. */
  isVoiced: boolean
  /**
   * This and the five timing values below are passed to InkLine unchanged; nothing here reads
   * them.
   */
  ink?: InkState
  part?: number
  partNow?: () => number
  ms?: number
  run?: boolean
  times?: readonly number[] | null
  tools: SegmentTools
}

/**
 * Given out by a hero's place among the heroes, so reordering the list or the cast recolours the
 * speakers.
 */
const SPEAKER_HUES = [controls.lav, controls.mint, controls.peach, controls.sky, controls.sun]

export function BookSegment(inputs: BookSegmentProps) {
  const { index, segment, sounds, isShown, isVoiced, tools } = inputs
  const speaker = useMemo(() => speakerOf(segment, tools.cast), [segment, tools.cast])
  // A segment marked soundOnly that has no sounds isn't counted here, so it can still have the
  // button that says it, although SegmentText sets its text in italics without ink.
  const isOnlySounds = Boolean(segment.soundOnly && sounds.length > 0)
  const hasSay = tools.canSay && !isOnlySounds

  // The space for the say button follows hasSayRoom, not the button itself, so the text needn't
  // shift when the button comes. Segments beside the page in view already carry the button, but
  // inert keeps everything in them from being tapped or focused until they are shown.
  return (
    <>
      {inputs.hasOrnament && (
        <div class={styles.ornament} aria-hidden="true">
          · ✦ ·
        </div>
      )}
      {inputs.hasHint && (
        <p class={styles.hint}>
          <MicIcon /> {translate('st.voice.tapName')}
        </p>
      )}
      <div
        class={classes(
          styles.segment,
          tools.hasSayRoom && !isOnlySounds && styles.withSay,
          inputs.isNear && styles.near,
          isVoiced && styles.voiced,
          sounds.length > 0 && styles.withSounds,
        )}
        data-segment={index}
        inert={!isShown}
        aria-hidden={isShown ? undefined : true}
      >
        {hasSay && inputs.isNear && (
          <button
            type="button"
            class={styles.say}
            aria-label={translate('st.book.say')}
            aria-pressed={isVoiced}
            disabled={!tools.isReady}
            onClick={() => tools.onSay(index)}
          >
            <SayIcon />
          </button>
        )}
        {speaker ? (
          <div class={classes(styles.speech, speaker.hue)}>
            <Speaker id={speaker.id} name={speaker.name} tools={tools} />
            <SegmentText {...inputs} />
          </div>
        ) : (
          <SegmentText {...inputs} />
        )}
      </div>
    </>
  )
}

function Speaker({ id, name, tools }: { id: string; name: string; tools: SegmentTools }) {
  // A role missing from this table can't get a voice, so its name is plain text. The test is for
  // undefined alone: any label that is present, even an empty one, makes the name a button.
  const voice = tools.voiceOfRole[id]
  if (voice === undefined) return <span class={styles.name}>{name}</span>
  return (
    <button type="button" class={styles.name} onClick={() => tools.onRole(id)}>
      {name}
      <span class={styles.ownVoice}>
        <MicIcon /> {voice}
      </span>
    </button>
  )
}

/**
 * The rest parameter gathers all other props, but only the timing values are read from it for
 * InkLine.
 */
function SegmentText({ segment, sounds, words, ink, tools, ...voice }: BookSegmentProps) {
  // The key names the button and sound.id the sound behind it; both are needed, as SoundButton
  // explains.
  const buttons = sounds.map((sound) => (
    <SoundButton key={sound.key} id={sound.key} sound={sound} tools={tools} class={styles.sound}>
      <SayIcon /> {sound.name ?? translate('st.book.sound')}
    </SoundButton>
  ))
  // Blank text leaves only the buttons. There is no InkLine in this case, so sounds tied to words
  // in the text aren't offered.
  if (segment.soundOnly) {
    return (
      <div class={styles.onlySounds}>
        {segment.text.trim() !== '' && <i>{segment.text}</i>} {buttons}
      </div>
    )
  }
  // Sounds with a word of their own become buttons inside the line, the others stand in a row
  // below it, and an empty row isn't drawn.
  return (
    <>
      <InkLine
        text={segment.text}
        sounds={words}
        sound={(word) => (
          <SoundButton key={word.key} id={word.key} sound={word} tools={tools} class={styles.soundWord}>
            {word.word}
            <SayIcon />
          </SoundButton>
        )}
        ink={ink}
        part={voice.part}
        partNow={voice.partNow}
        ms={voice.ms}
        run={voice.run}
        times={voice.times}
      />
      {buttons.length > 0 && <div class={styles.sounds}>{buttons}</div>}
    </>
  )
}

type SoundButtonProps = {
  id: string
  sound: { id: string; vol?: number }
  tools: SegmentTools
  class?: string
  children: ComponentChildren
}

function SoundButton({ id, sound, tools, class: look, children }: SoundButtonProps) {
  // The store holds the key of the button that was tapped, not the id of the sound. Two buttons
  // with the same sound therefore don't both look pressed.
  const isPlaying = useStore(tools.sounds.playing) === id
  return (
    <button
      type="button"
      class={look}
      aria-pressed={isPlaying}
      onClick={() => tools.sounds.play(id, sound.id, sound.vol)}
    >
      {children}
    </button>
  )
}

/**
 * Gives undefined when the story has no cast or nobody in it matches, and the segment is then
 * drawn as plain narration without a name. Brackets at the end of a name are cut off for display:
 * "Mia (sister)" becomes "Mia", while brackets further forward stay.
 */
function speakerOf({ speaker }: Segment, cast: Story['cast']) {
  const member = cast?.find((one) => one.id === speaker)
  if (!cast || !member) return undefined
  // Anyone who isn't a hero gets -1 here, which is raised to 0 and so shares the first hero's hue.
  // With five hues the sixth hero has place 5, and 5 % 5 = 0 starts again at the first.
  const place = cast.filter((one) => one.kind === 'hero').indexOf(member)
  return {
    id: member.id,
    name: member.name.replace(/\s*\([^)]*\)\s*$/, ''),
    hue: SPEAKER_HUES[Math.max(0, place) % SPEAKER_HUES.length],
  }
}
