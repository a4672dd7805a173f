/*
 * Edits a KidList that the caller owns: the open entry is a card with its fields, the others are
 * rows that open on a press. Nothing is stored here. Each edit builds a new list, mostly with the
 * helpers of kids.ts, hands it to onChange, and shows up with the next render. The birth date
 * appears either as a button with the chosen day or as a BirthPicker, and isRedating brings the
 * picker back for a date that is already set.
 */
import type { RefObject } from 'preact'
import { formatDiary } from '../../../core/platform/clock'
import { parseDay } from '../../../core/platform/days'
import { intlLocale, translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { ROLE_COLORS } from '../../../kit/Face'
import { ChildIcon } from '../../../kit/icons'
import { PlusIcon, TrashIcon } from '../../../kit/moreIcons'
import { usePageFocus } from '../../../kit/pageFocus'
import { Segmented } from '../../../kit/Segmented'
import { kidAgeText } from '../content/kids'
import type { KidRole } from '../content/vocabulary'
import { BirthPicker } from './BirthPicker'
import styles from './KidStep.module.css'
import {
  addKid,
  canAddKid,
  changeKid,
  type KidEntry,
  type KidList,
  LONGEST_NAME,
  openKid,
  removeKid,
} from './kids'

type KidStepProps = { list: KidList; onChange: (list: KidList) => void }

/** Who the stories are for. */
export function KidStep({ list, onChange }: KidStepProps) {
  const { kids, open, isRedating } = list
  // With one kid left, remove is undefined and RemoveButton draws nothing, so this step cannot
  // empty the list.
  const canRemove = kids.length > 1
  // This value changes when another kid opens or the number of kids does, and stays the same while
  // a name is typed or a date is chosen. A value built from the name would change with each
  // letter.
  const card = usePageFocus<HTMLElement>(`${kids[open]?.key} ${kids.length}`, true)
  return (
    <div class={styles.kids}>
      {kids.map((kid, index) => {
        const remove = canRemove ? () => onChange(removeKid(list, index)) : undefined
        if (index !== open) {
          return (
            <KidRow key={kid.key} kid={kid} onOpen={() => onChange(openKid(list, index))} onRemove={remove} />
          )
        }
        return (
          <KidCard
            key={kid.key}
            card={card}
            kid={kid}
            isRedating={isRedating}
            onChange={(change) => onChange(changeKid(list, index, change))}
            onRedate={() => onChange({ ...list, isRedating: true })}
            onBorn={(born) => onChange({ ...changeKid(list, index, { born }), isRedating: false })}
            onRemove={remove}
          />
        )
      })}
      {canAddKid(list) && (
        <button type="button" class={controls.calm} onClick={() => onChange(addKid(list))}>
          <PlusIcon />
          {translate('st.wel.addKid')}
        </button>
      )}
    </div>
  )
}

/**
 * A name of nothing but blanks counts as no name, and the translated role stands in for it.
 */
const nameOf = ({ name, role }: KidEntry) => name.trim() || translate(`st.role.${role}`)

type KidRowProps = { kid: KidEntry; onOpen: () => void; onRemove?: () => void }

/**
 * The remove button stands beside the opening one and not within it: HTML allows no button inside
 * a button, and a press on the bin must not open the kid as well.
 */
const KidRow = ({ kid, onOpen, onRemove }: KidRowProps) => (
  <div class={styles.row}>
    <button type="button" class={styles.who} onClick={onOpen}>
      <RoleMark role={kid.role} />
      <span class={controls.words}>
        <b>{nameOf(kid)}</b>
        <small>{kid.born ? kidAgeText(kid.born) : translate('st.card.born')}</small>
      </span>
    </button>
    <RemoveButton onRemove={onRemove} />
  </div>
)

type KidCardProps = {
  card: RefObject<HTMLElement | null>
  kid: KidEntry
  isRedating: boolean
  /**
   * Takes only the fields that change. changeKid spreads them over the entry, so the others, the
   * key among them, stay as they are.
   */
  onChange: (change: Partial<KidEntry>) => void
  onRedate: () => void
  /**
   * KidStep stores the day and ends the redating in a single onChange. Two calls would both start
   * from the same old list, and the second would undo the first.
   */
  onBorn: (day: string) => void
  onRemove?: () => void
}

function KidCard({ card, kid, isRedating, onChange, onRedate, onBorn, onRemove }: KidCardProps) {
  // A press on the date sets isRedating but leaves born alone, so the picker is given the old day.
  // Opening another kid clears the flag through openKid, and the old day then still stands.
  const isDated = kid.born !== '' && !isRedating
  const birthday = usePageFocus<HTMLHeadingElement>(isDated, true)
  return (
    <section ref={card} class={styles.card} aria-label={nameOf(kid)} tabIndex={-1}>
      <div class={styles.name}>
        <RoleMark role={kid.role} />
        <input
          value={kid.name}
          maxLength={LONGEST_NAME}
          placeholder={translate('st.order.kid')}
          aria-label={translate('st.order.kid')}
          autoComplete="off"
          enterKeyHint="done"
          onInput={(event) => onChange({ name: event.currentTarget.value })}
          onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
        />
        <RemoveButton onRemove={onRemove} />
      </div>
      {isDated && <p class={styles.hint}>{translate('st.wel.nameHint')}</p>}
      <Segmented<KidRole>
        value={kid.role}
        items={[
          ['girl', translate('st.role.girl')],
          ['boy', translate('st.role.boy')],
        ]}
        label={translate('st.card.who')}
        onChange={(role) => onChange({ role })}
      />
      <h2 ref={birthday} class={classes(controls.label, styles.label)} tabIndex={-1}>
        {translate('st.card.born')}
      </h2>
      {isDated ? (
        <>
          <button type="button" class={styles.born} onClick={onRedate}>
            {longDate(kid.born)}
            <span class={classes(controls.badge, controls.mint)}>{kidAgeText(kid.born)}</span>
          </button>
          <p class={styles.hint}>{translate('st.wel.bornHint')}</p>
        </>
      ) : (
        <BirthPicker born={kid.born} onBorn={onBorn} />
      )}
    </section>
  )
}

const longDate = (day: string) =>
  formatDiary(parseDay(day), intlLocale, { day: 'numeric', month: 'long', year: 'numeric' })

const RoleMark = ({ role }: { role: KidRole }) => (
  <span class={classes(styles.role, ROLE_COLORS[role])}>
    <ChildIcon />
  </span>
)

/**
 * Gives null without onRemove, so the row and the card can pass on a callback that may be
 * undefined without a check of their own.
 */
const RemoveButton = ({ onRemove }: { onRemove?: () => void }) =>
  onRemove ? (
    <button
      type="button"
      class={classes(controls.bare, styles.remove)}
      aria-label={translate('act.delete')}
      onClick={onRemove}
    >
      <TrashIcon />
    </button>
  ) : null
