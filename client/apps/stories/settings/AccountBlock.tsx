import togetherPicture from '../../../../assets/stories/safe-together.webp'
import { useAuth } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon, NextIcon } from '../../../kit/icons'
import { MailIcon } from '../../../kit/moreIcons'
import { maskEmail } from '../account/emails'
import { socialProviders } from '../account/socialSignIn'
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

const PROVIDER_NAMES: Record<string, string> = { apple: 'Apple', google: 'Google' }

/** Where the family's stories are kept, and the way to keep them or have them back. */
export function AccountBlock(props: { account: AccountState; onOpen: (how: 'save' | 'login') => void }) {
  const { account, onOpen } = props
  if (account.isSaved) return <SavedRow {...account} onOpen={() => onOpen('save')} />

  const isSocial = socialProviders().length > 0
  const signIn = translate(isSocial ? 'sat.signIn' : 'st.acct.login')
  const intro = translate(isSocial ? 'st.acct.loginAny' : 'st.acct.loginText')
  return (
    <section class={styles.card}>
      <span class={classes(controls.cut, styles.picture)}>
        <img src={togetherPicture} alt="" />
      </span>
      <p>{account.hasSession ? translate('st.acct.why') : intro}</p>
      {account.hasSession ? (
        <div>
          <button type="button" class={controls.main} onClick={() => onOpen('save')}>
            {translate('st.acct.save')}
          </button>
          <button type="button" class={controls.quiet} onClick={() => onOpen('login')}>
            {signIn}
          </button>
        </div>
      ) : (
        <div>
          <button type="button" class={controls.main} onClick={() => onOpen('login')}>
            {signIn}
          </button>
        </div>
      )}
    </section>
  )
}

function SavedRow({ loginEmail, social, onOpen }: AccountState & { onOpen: () => void }) {
  const who = social.map((provider) => PROVIDER_NAMES[provider] ?? provider).join(', ')
  return (
    <Group>
      <button type="button" class={styles.saved} onClick={onOpen}>
        {loginEmail ? <MailIcon /> : <CheckIcon />}
        {loginEmail ? (
          <span>
            {translate('set.email')}
            <small dir="ltr">{maskEmail(loginEmail)}</small>
          </span>
        ) : (
          <span>{translate('st.acct.savedVia', { who })}</span>
        )}
        <NextIcon />
      </button>
    </Group>
  )
}
