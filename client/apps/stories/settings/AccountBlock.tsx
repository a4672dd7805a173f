import { useAuth } from '../../../core/session/profile'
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

/** What the settings know of the account: whose it is, and whether it can be opened on another device. */
export function useAccountState() {
  const { me } = useAuth()
  const { loginEmail, social = [] } = me?.user ?? {}
  return {
    hasSession: getToken() !== null,
    hasBabies: Boolean(me?.babies.length),
    loginEmail,
    social,
    isSaved: Boolean(loginEmail) || social.length > 0,
  }
}

type AccountState = ReturnType<typeof useAccountState>

/** Where the family's stories are kept, and the way to keep them or have them back. */
export function AccountBlock(props: { account: AccountState; onOpen: (how: 'save' | 'login') => void }) {
  const { account, onOpen } = props
  if (account.isSaved) return <SavedRow {...account} onOpen={() => onOpen('save')} />

  const hasSocial = socialProviders().length > 0
  const intro = translate(hasSocial ? 'st.acct.loginAny' : 'st.acct.loginText')
  const signIn = translate(hasSocial ? 'sat.signIn' : 'st.acct.login')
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
