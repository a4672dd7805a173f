/*
 * Shows in the settings whether the family's stories are tied to an account, and offers the ways
 * to tie them or get them back. useAccountState puts the session and the profile together into one
 * object, which AccountBlock takes as a prop; that draws nothing, a row for an account that can be
 * opened again, or a card with buttons. The block opens no screen itself: it reports save or login
 * through onOpen.
 */
import { useEffect } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { openerOf, useAuth } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { CheckIcon, NextIcon } from '../../../kit/icons'
import { MailIcon } from '../../../kit/moreIcons'
import { maskEmail } from '../account/emails'
import { SafeCard } from '../account/SafeCard'
import { providerNames, socialProviders } from '../account/socialSignIn'
import styles from './AccountBlock.module.css'
import { Group } from './rows'

/** What the settings know of the account: whose it is, and who can open it. */
export function useAccountState() {
  const { me, reload } = useAuth()
  const hasSession = getToken() !== null
  const opener = openerOf(me)
  // There is a session, but the profile doesn't tell who can open the account. Without a session
  // an unknown opener is no open question, so nothing is reloaded and the sign-in card can show.
  const isUnknown = hasSession && opener === 'unknown'
  useEffect(() => {
    if (isUnknown) void quietly(reload)
  }, [isUnknown])
  const { loginEmail, social = [] } = me?.user ?? {}
  return { hasSession, hasBabies: Boolean(me?.babies.length), isUnknown, opener, loginEmail, social }
}

type AccountState = ReturnType<typeof useAccountState>

/** Where the family's stories are kept, and the way to keep them or have them back. */
export function AccountBlock(props: { account: AccountState; onOpen: (how: 'save' | 'login') => void }) {
  const { account, onOpen } = props
  if (account.isUnknown) return null
  if (account.opener === 'address' || account.opener === 'provider') {
    return <SavedRow {...account} onOpen={() => onOpen('save')} />
  }

  const hasSocial = socialProviders().length > 0
  const intro = translate(hasSocial ? 'st.acct.loginAny' : 'st.acct.loginText')
  const signIn = translate(hasSocial ? 'sat.signIn' : 'st.acct.login')
  // With a session, saving is the main button and signing in the quiet one; without a session,
  // signing in is the only button and becomes the main one.
  return (
    <SafeCard words={account.hasSession ? translate('st.acct.why') : intro}>
      {account.hasSession && (
        <button type="button" class={controls.main} onClick={() => onOpen('save')}>
          {translate('st.acct.save')}
        </button>
      )}
      <button
        type="button"
        class={account.hasSession ? controls.quiet : controls.main}
        onClick={() => onOpen('login')}
      >
        {signIn}
      </button>
    </SafeCard>
  )
}

/**
 * A login address is shown masked, and left to right whatever the direction of the language;
 * without one the row names the providers.
 */
function SavedRow({ loginEmail, social, onOpen }: AccountState & { onOpen: () => void }) {
  return (
    <Group>
      <button type="button" class={styles.saved} onClick={onOpen}>
        {loginEmail ? <MailIcon /> : <CheckIcon />}
        {loginEmail ? (
          <span>
            {translate('set.email')}
            <small>
              <bdi dir="ltr">{maskEmail(loginEmail)}</bdi>
            </small>
          </span>
        ) : (
          <span>{translate('st.acct.savedVia', { who: providerNames(social) })}</span>
        )}
        <NextIcon />
      </button>
    </Group>
  )
}
