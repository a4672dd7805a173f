/*
 * Offers a choice between a family hero who has no voice sample yet and a role for a new hero. One
 * `chosen` state holds either of them, and its type decides what `next` does. A hero goes straight
 * to `onPicked`; a role first becomes a hero, once the device account is ensured, and then takes
 * the same way. A failure on that path shows as text in the sheet, which stays open for another
 * try.
 */
import { useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Face } from '../../../kit/Face'
import { useFocusKept } from '../../../kit/focus'
import { Sheet } from '../../../kit/Sheet'
import { storyErrorText } from '../content/errorText'
import { roleLabel } from '../content/memberLabels'
import { memberMaker } from '../content/memberMaker'
import { ASKABLE, askable } from '../content/vocabulary'
import styles from './FamilyVoice.module.css'

type AskableRole = (typeof ASKABLE)[number]

const LONGEST_NAME = 40
/**
 * Roles that leave the list of new ones as soon as the family has somebody in them; the others can
 * be taken again and again.
 */
const ONLY_ONCE: readonly AskableRole[] = ['mom', 'dad']

type WhoPickProps = {
  people: CastMember[]
  onPicked: (hero: CastMember) => void
  onClose: () => void
}

/** Asks whose voice is to be recorded; a relative who is no hero yet becomes one. */
export function WhoPick({ people, onPicked, onClose }: WhoPickProps) {
  // An object is a hero who exists already, a string is the role of one still to be made.
  const [chosen, setChosen] = useState<CastMember | AskableRole>()
  const [name, setName] = useState('')
  const [error, setError] = useState('')
  const [isBusy, setBusy] = useState(false)
  // `useState` calls `memberMaker` once and keeps what it returns, so a second try after a failure
  // uses the same maker as the first.
  const [make] = useState(memberMaker)
  useFocusKept(isBusy)

  // Heroes taken from a tale are nobody's relatives.
  const family = people.filter((member) => askable(member) && !member.tale && !member.world)
  const silent = family.filter(({ sample }) => !sample)
  const has = (role: AskableRole) => family.some((member) => member.role === role)
  // With a mom in the family `mom` drops out here, while a role such as `other` stays however many
  // have it.
  const newRoles = ASKABLE.filter((role) => !ONLY_ONCE.includes(role) || !has(role))
  // The label of the role can serve as a name for the first hero in it; `other` and a role that is
  // already taken ask for one.
  const needsName = typeof chosen === 'string' && (chosen === 'other' || has(chosen))

  async function next() {
    if (typeof chosen === 'object') return onPicked(chosen)
    if (!chosen) return
    setBusy(true)
    setError('')
    try {
      await ensureDeviceAccount()
      // Text typed for an earlier choice stays in `name`, so it counts only while the field is
      // shown. A name of nothing but spaces trims to empty and falls back to the label of the
      // role.
      const typed = needsName ? name.trim() : ''
      const fields = { kind: 'hero', role: chosen, name: typed || roleLabel({ role: chosen }) } as const
      // After a success the sheet stays busy, so a second press can't make the hero twice; only a
      // failure enables the button again.
      onPicked(await make(fields))
    } catch (failure) {
      setError(storyErrorText(failure))
      setBusy(false)
    }
  }

  return (
    <Sheet
      title={translate('st.voices.whose')}
      onClose={onClose}
      footer={
        <button type="button" class={controls.main} disabled={!chosen || isBusy} onClick={next}>
          {translate('a11y.next')}
        </button>
      }
    >
      {silent.length > 0 && (
        <>
          <h3 class={classes(controls.label, styles.label)}>{translate('st.voices.inWorld')}</h3>
          <div class={controls.chips}>
            {silent.map((member) => (
              <button
                key={member.id}
                type="button"
                class={classes(controls.chip, styles.chip)}
                aria-pressed={typeof chosen === 'object' && chosen.id === member.id}
                onClick={() => setChosen(member)}
              >
                <Face c={member} size="sm" />
                {member.name}
              </button>
            ))}
          </div>
        </>
      )}
      <h3 class={classes(controls.label, styles.label)}>{translate('st.voices.newOne')}</h3>
      <div class={controls.chips}>
        {newRoles.map((role) => (
          <button
            key={role}
            type="button"
            class={controls.chip}
            aria-pressed={chosen === role}
            onClick={() => setChosen(role)}
          >
            {roleLabel({ role })}
          </button>
        ))}
      </div>
      {needsName && (
        <input
          class={classes(controls.field, styles.name)}
          value={name}
          maxLength={LONGEST_NAME}
          placeholder={translate('st.voices.namePh')}
          aria-label={translate('st.voices.namePh')}
          onInput={({ currentTarget }) => setName(currentTarget.value)}
        />
      )}
      {error && (
        <p class={classes(controls.note, controls.error)} role="alert">
          {error}
        </p>
      )}
    </Sheet>
  )
}
