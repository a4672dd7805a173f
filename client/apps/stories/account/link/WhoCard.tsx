/*
 * Shows whose login a scanned code would open and lets the parent confirm or refuse it. A yes goes
 * straight to `onYes`. A no stays inside the card and swaps it for `OthersLogin`, which leads to
 * the parent's own invitation or, if there is a support address, to a letter.
 */
import { useState } from 'preact/hooks'
import { SUPPORT_ADDRESS } from '../../../../../shared/site/site'
import { joinNames, translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import styles from './link.module.css'
import type { Who } from './qrSession'

type WhoCardProps = {
  who: Who
  onYes: () => void
  /** The parent has an invitation of their own. */
  onInvited: () => void
}

/** Asks whether the login that a code opens is the parent's own: entries would go under its name. */
export function WhoCard({ who, onYes, onInvited }: WhoCardProps) {
  // Nothing sets this back: after a no, this card can't confirm the login any more.
  const [isOther, setOther] = useState(false)
  // The badge spreads the name into whole characters before taking the first, so an emoji at the
  // start isn't cut in half.
  const { name, family } = who
  if (isOther) return <OthersLogin name={name} onInvited={onInvited} />
  return (
    <section class={styles.view}>
      <span class={classes(styles.badge, controls.lav)} aria-hidden="true">
        {[...name][0]?.toUpperCase()}
      </span>
      <h3>{translate('who.title', { name })}</h3>
      {family.length > 0 && <p>{translate('who.family', { names: joinNames(family) })}</p>}
      <p class={controls.note}>{translate('who.as', { name })}</p>
      <button type="button" class={controls.main} onClick={onYes}>
        {translate('who.yes')}
      </button>
      <button type="button" class={controls.quiet} onClick={() => setOther(true)}>
        {translate('who.no')}
      </button>
    </section>
  )
}

function OthersLogin({ name, onInvited }: { name: string; onInvited: () => void }) {
  // Both texts go into the query of a `mailto:` link. Unencoded, an `&` in the name would end the
  // body early, and the line breaks that leave room for the parent's own words could be lost.
  const subject = encodeURIComponent(translate('who.mailSubject'))
  const body = encodeURIComponent(`${translate('who.mailBody', { name })}\n\n`)
  return (
    <section class={styles.view}>
      <h3>{translate('who.notTitle')}</h3>
      <p>{translate('who.invite', { place: translate('fam.title') })}</p>
      <button type="button" class={controls.main} onClick={onInvited}>
        {translate('login.invited')}
      </button>
      {SUPPORT_ADDRESS && (
        <>
          <p class={controls.note}>{translate('who.lost')}</p>
          <a
            class={classes(controls.second, styles.out, styles.write)}
            href={`mailto:${SUPPORT_ADDRESS}?subject=${subject}&body=${body}`}
          >
            {translate('recovery.write')}
          </a>
        </>
      )}
    </section>
  )
}
