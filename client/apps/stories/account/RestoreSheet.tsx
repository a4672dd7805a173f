/*
 * Offers the accounts that were used on this device before, each with a button that hands its id
 * to `onRestore`. The card does the drawing and can stand inside another sheet; the sheet here
 * puts it under its own title and adds the trouble of a failed try. Neither restores anything
 * itself.
 */
import { formatDiary } from '../../../core/platform/clock'
import { intlLocale, translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { NextIcon } from '../../../kit/icons'
import { Sheet } from '../../../kit/Sheet'
import type { Trouble } from './attempts'
import { type FoundAccounts, foundAccountLabel } from './deviceAccounts'
import styles from './RestoreSheet.module.css'
import { TroubleNote } from './Trouble'

type RestoreProps = {
  restore: FoundAccounts
  busy: boolean
  onRestore: (userId: string) => unknown
}

/** The way back to the stories that a family had on this device. */
export default function RestoreSheet(props: RestoreProps & { trouble?: Trouble; onDismiss: () => void }) {
  // The card gets neither the trouble, which stands below it, nor `onDismiss` by the spread; that
  // one is passed on by name.
  const { trouble, onDismiss, ...card } = props
  return (
    <Sheet title={translate('st.restore.title')} onClose={onDismiss}>
      <RestoreCard {...card} onDismiss={onDismiss} />
      <TroubleNote trouble={trouble} />
    </Sheet>
  )
}

type RestoreCardProps = RestoreProps & {
  /** Where the sheet around it has another title. */
  hasTitle?: boolean
  /**
   * Without it the card has no button for starting afresh, as in the account sheet, which has its
   * own ways on.
   */
  onDismiss?: () => void
}

export function RestoreCard({ restore, busy, hasTitle, onRestore, onDismiss }: RestoreCardProps) {
  // One time stands for the whole card, that of the first account, even when several are listed.
  // The list should have at least one entry: an empty one gives an invalid date.
  const lastSeen = new Date(restore.found[0]?.lastSeenAt ?? '')
  return (
    <div class={styles.card}>
      {hasTitle && <h3>{translate('st.restore.title')}</h3>}
      <p>{translate('st.restore.body', { when: visitTime(lastSeen) })}</p>
      {restore.found.map((account) => (
        <button
          key={account.userId}
          type="button"
          class={styles.account}
          disabled={busy}
          onClick={() => onRestore(account.userId)}
        >
          <span>{foundAccountLabel(account)}</span>
          <b>
            {translate('st.restore.back')}
            <NextIcon />
          </b>
        </button>
      ))}
      {onDismiss && (
        <button type="button" class={controls.quiet} disabled={busy} onClick={onDismiss}>
          {translate('restore.fresh')}
        </button>
      )}
    </div>
  )
}

const visitTime = (date: Date) =>
  formatDiary(date, intlLocale, { day: 'numeric', month: 'long', hour: '2-digit', minute: '2-digit' })
