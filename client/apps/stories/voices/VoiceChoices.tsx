/*
 * Offers the voices for one slot of a casting as a row of cards: the default voice first, then the
 * family's, then a button to record another. The casting belongs to the caller: a tap builds a
 * casting with the slot changed and passes it to onCast, and the choice shows once it comes back
 * as a prop. The reader picker puts the same row, for the narrator's slot, behind a button that
 * unfolds it.
 */
import type { ComponentChildren } from 'preact'
import { useId, useState } from 'preact/hooks'
import type { Casting } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { DownIcon, MicIcon, TellerIcon } from '../../../kit/icons'
import { PlusIcon } from '../../../kit/moreIcons'
import styles from './VoiceChoices.module.css'
import { castingSlot, NARRATOR_SLOT, type NamedVoice, setCastingSlot } from './voices'

type ReaderPickerProps = {
  family: NamedVoice[]
  casting: Casting
  /**
   * Gets the entire casting with one slot changed, not just the voice.
   */
  onCast: (casting: Casting) => void
  /** Starts recording a new family voice for the slot. */
  onRecord: (slot: string) => void
}

type VoiceChoicesProps = ReaderPickerProps & {
  slot: string
  /** The name of the character, for the slot of a character. */
  self?: string
  /** Stays within its box instead of running out to the sheet's edges. */
  flat?: boolean
}

/** Who can speak in one slot of a casting. */
export function VoiceChoices({ slot, self, family, casting, onCast, onRecord, flat }: VoiceChoicesProps) {
  // An empty value stands for the default voice, so the first card is the chosen one then.
  const chosen = castingSlot(casting, slot)
  // The narrator's slot ignores self. For a character, an empty name falls through to the general
  // wording just as a missing one does.
  const teller = slot === NARRATOR_SLOT ? translate('st.voice.teller') : self || translate('st.voice.story')
  // Takes a family voice's id, or an empty string to go back to the default.
  const cast = (voice: string) => onCast(setCastingSlot(casting, slot, voice))
  return (
    <VoiceRow flat={flat}>
      <VoiceCard icon={<TellerIcon lit={!chosen} />} isChosen={!chosen} onClick={() => cast('')}>
        {teller}
      </VoiceCard>
      {family.map(({ id, name }) => (
        <VoiceCard
          key={id}
          icon={<MicIcon lit={id === chosen} />}
          isChosen={id === chosen}
          onClick={() => cast(id)}
        >
          {name}
        </VoiceCard>
      ))}
      <button
        type="button"
        class={classes(styles.card, styles.record)}
        aria-pressed={false}
        onClick={() => onRecord(slot)}
      >
        <PlusIcon />
        <span>{translate(family.length > 0 ? 'st.voice.another' : 'st.card.record')}</span>
      </button>
    </VoiceRow>
  )
}

type VoiceRowProps = Pick<VoiceChoicesProps, 'flat'> & { children: ComponentChildren }

/**
 * Wide is the normal case; flat merely leaves that class out.
 */
export const VoiceRow = ({ flat, children }: VoiceRowProps) => (
  <div class={classes(styles.row, !flat && styles.wide)}>{children}</div>
)

type VoiceCardProps = {
  icon: ComponentChildren
  isChosen: boolean
  onClick: () => void
  /**
   * Plain text, since it is also the name by which a screen reader announces the button.
   */
  children: string
}

/** A voice that can be chosen. */
export function VoiceCard({ icon, isChosen, onClick, children }: VoiceCardProps) {
  return (
    <button type="button" class={styles.card} aria-pressed={isChosen} onClick={onClick}>
      {icon}
      <span>{children}</span>
    </button>
  )
}

/** The reader of the whole story, with the choices folded away. */
export function ReaderPicker(props: ReaderPickerProps) {
  // Choosing a voice doesn't fold the panel; only the button does.
  const [isOpen, setOpen] = useState(false)
  // Ties the button to its panel. The panel's div stays in the page when folded, so aria-controls
  // always has a target; only the choices inside come and go.
  const panel = useId()
  const chosen = castingSlot(props.casting, NARRATOR_SLOT)
  // Undefined both when no voice is chosen and when the chosen id isn't in the family list; either
  // way the button shows the teller.
  const reader = props.family.find(({ id }) => id === chosen)
  return (
    <div class={styles.picker}>
      <h3 class={controls.label}>{translate('st.order.reader')}</h3>
      <button
        type="button"
        class={classes(controls.chip, styles.reader)}
        aria-expanded={isOpen}
        aria-controls={panel}
        onClick={() => setOpen(!isOpen)}
      >
        {reader ? <MicIcon /> : <TellerIcon />}
        <span class={styles.name}>{reader?.name ?? translate('st.voice.teller')}</span>
        <DownIcon class={styles.fold} />
      </button>
      <div id={panel} class={styles.panel}>
        {isOpen && <VoiceChoices {...props} slot={NARRATOR_SLOT} flat />}
      </div>
    </div>
  )
}
