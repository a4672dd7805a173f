/*
 * Picks one of two cards by isClosed; they differ in their place on the page and in the text they
 * hand to InstallLink.
 */
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { WandIcon } from '../../../kit/icons'
import { APP_ICON, InstallLink } from './InstallLink'
import styles from './Invitation.module.css'

/** Invites to the app: after a story, or in place of one whose link was closed. */
export const Invitation = ({ isClosed }: { isClosed?: boolean }) => (isClosed ? <Closed /> : <EndCard />)

/**
 * The icon's alt is empty because the name stands in text right below it.
 */
const EndCard = () => (
  <section class={styles.end}>
    <img src={APP_ICON} alt="" />
    <small>
      <WandIcon lit /> Fenwyn
    </small>
    <h2>{translate('st.share.endTitle')}</h2>
    <p>{translate('st.share.endText')}</p>
    <InstallLink class={controls.main} text="st.share.endCta" />
  </section>
)

/**
 * Takes the place of the whole page, hence main and h1. The name is not written out beside the
 * icon, so its alt carries it.
 */
const Closed = () => (
  <main class={styles.closed}>
    <img src={APP_ICON} alt="Fenwyn" />
    <h1>{translate('st.share.goneTitle')}</h1>
    <p>{translate('st.share.goneText')}</p>
    <InstallLink class={controls.main} text="st.share.download" />
  </main>
)
