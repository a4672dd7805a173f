/** The fields of a hero's or place's card. */

import { useEffect, useRef } from 'preact/hooks'
import { localDayKey } from '../../../core/platform/localDay'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { ROLE_COLORS, ROLE_ICONS } from '../../../kit/Face'
import { PersonIcon } from '../../../kit/icons'
import { TopicChips } from '../browse/topics'
import { roleLabel } from '../content/memberLabels'
import { HERO_ROLES, isKidRole } from '../content/vocabulary'
import styles from './fields.module.css'
import { roleGroup } from './hero'
import type { Hero } from './useHero'

const LONGEST_NAME = 40
const LONGEST_LOOK = 200
const LONGEST_TRAITS = 300

type FieldProps = { hero: Hero }

export const RoleGrid = ({ onRole }: { onRole: (role: string) => void }) => (
  <div class={styles.grid}>
    {HERO_ROLES.map((role) => {
      const Icon = ROLE_ICONS[role] ?? PersonIcon
      return (
        <button
          key={role}
          type="button"
          class={classes(styles.tile, ROLE_COLORS[role])}
          onClick={() => onRole(role)}
        >
          <Icon />
          {roleLabel({ role })}
        </button>
      )
    })}
  </div>
)

export const RoleChips = ({ hero: { fields, change } }: FieldProps) => (
  <>
    <h3 class={classes(controls.label, styles.label)}>{translate('st.card.who')}</h3>
    <div class={styles.roles}>
      {HERO_ROLES.map((role) => {
        const Icon = ROLE_ICONS[role]
        return (
          <button
            key={role}
            type="button"
            class={controls.chip}
            aria-pressed={fields.role === role}
            onClick={() => change({ role })}
          >
            {Icon && <Icon />}
            {roleLabel({ role })}
          </button>
        )
      })}
    </div>
  </>
)

export function NameField({ hero: { kind, fields, change }, hasFocus }: FieldProps & { hasFocus?: boolean }) {
  const field = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (hasFocus) field.current?.focus({ preventScroll: true })
  }, [hasFocus])
  const placeholder = translate(kind === 'hero' ? 'st.card.namePh' : 'st.card.placePh')
  return (
    <input
      ref={field}
      class={classes(controls.field, styles.name)}
      value={fields.name}
      maxLength={LONGEST_NAME}
      placeholder={placeholder}
      aria-label={translate('st.card.namePh')}
      autocomplete="off"
      onInput={({ currentTarget }) => change({ name: currentTarget.value })}
    />
  )
}

/** The birth date and the likes of a child; nobody else has them. */
export function KidFields({ hero: { kind, fields, change } }: FieldProps) {
  if (kind !== 'hero' || !isKidRole(fields.role)) return null
  return (
    <>
      <label class={styles.born}>
        <span class={controls.label}>{translate('st.card.born')}</span>
        <input
          type="date"
          class={controls.field}
          data-empty={fields.born === ''}
          value={fields.born}
          max={localDayKey()}
          onInput={({ currentTarget }) => change({ born: currentTarget.value })}
        />
      </label>
      <h3 class={classes(controls.label, styles.label)}>{translate('st.card.likes')}</h3>
      <TopicChips value={fields.likes} onChange={(likes) => change({ likes })} />
    </>
  )
}

/** The words that stories and pictures are made from. */
export function Description({ hero: { kind, fields, change } }: FieldProps) {
  if (kind === 'place') {
    return (
      <Words
        label={translate('st.card.look')}
        placeholder={translate('st.card.placeTraitsPh')}
        value={fields.traits}
        longest={LONGEST_TRAITS}
        onChange={(traits) => change({ traits })}
      />
    )
  }
  const group = roleGroup(fields.role)
  return (
    <>
      <Words
        label={translate('st.card.look')}
        placeholder={translate(`st.card.lookPh.${group}`)}
        hint={translate('st.card.lookHint')}
        value={fields.look}
        longest={LONGEST_LOOK}
        onChange={(look) => change({ look })}
      />
      <Words
        label={translate('st.card.about')}
        placeholder={translate(`st.card.aboutPh.${group}`)}
        hint={translate('st.card.aboutHint')}
        value={fields.traits}
        longest={LONGEST_TRAITS}
        onChange={(traits) => change({ traits })}
      />
    </>
  )
}

type WordsProps = {
  label: string
  placeholder: string
  hint?: string
  value: string
  longest: number
  onChange: (text: string) => void
}

const Words = ({ label, placeholder, hint, value, longest, onChange }: WordsProps) => (
  <>
    <h3 class={classes(controls.label, styles.label)}>{label}</h3>
    <div class={styles.words} data-words={value || placeholder}>
      <textarea
        class={controls.field}
        rows={2}
        value={value}
        maxLength={longest}
        placeholder={placeholder}
        aria-label={label}
        onInput={({ currentTarget }) => onChange(currentTarget.value)}
      />
    </div>
    {hint && <p class={classes(controls.note, styles.hint)}>{hint}</p>}
  </>
)
