/*
 * Draws the offer of a newer build in two shapes, a card over the page and a row among the
 * settings. Both take their address and click handler from one helper, so they reach the store in
 * the same way.
 */
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { DownloadIcon, NextIcon } from '../../../kit/icons'
import { PromptCard } from '../../../kit/PromptCard'
import { type AppUpdate, updateInPlace, updateLink } from './storeUpdate'
import styles from './UpdateDialog.module.css'

/** A link to the store; where the store can update the app from inside, it does that instead. */
function linkTo({ from, direct }: AppUpdate, onUpdate?: () => void) {
  const href = updateLink(from)
  return {
    href,
    target: '_blank',
    rel: 'noreferrer',
    onClick(event: Event) {
      // The click has to be cancelled right here, because the browser would have followed the link
      // before the promise settles. If the update in place doesn't come about, the same address is
      // opened by hand. A direct offer, or one from another store, stays an ordinary link.
      if (!direct && (from === 'play' || from === 'rustore')) {
        event.preventDefault()
        void updateInPlace(from).then((isDone) => {
          if (!isDone) location.href = href
        })
      }
      // Doesn't wait for the update in place, so the card can close while that is still running.
      onUpdate?.()
    },
  }
}

/** Offers a newer build over the page. */
export function UpdateDialog(props: { u: AppUpdate; onClose: () => void; onUpdate?: () => void }) {
  const { u, onClose, onUpdate = onClose } = props
  return (
    <PromptCard title={translate('upd.title')} Icon={DownloadIcon}>
      <p>{translate('upd.card')}</p>
      <a class={classes(controls.main, styles.go)} {...linkTo(u, onUpdate)}>
        {translate('upd.go')}
      </a>
      <button type="button" class={controls.quiet} onClick={onClose}>
        {translate('ask.later')}
      </button>
    </PromptCard>
  )
}

/** The same offer among the settings. */
export function UpdateCard({ u }: { u: AppUpdate }) {
  return (
    <a class={classes(styles.card, controls.mint)} {...linkTo(u)}>
      <DownloadIcon lit />
      <span>
        <b>{translate('upd.title')}</b>
        <small>{translate('upd.body')}</small>
      </span>
      <span class={styles.act}>{translate('upd.go')}</span>
      <NextIcon />
    </a>
  )
}
