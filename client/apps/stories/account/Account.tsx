/*
 * Shows the sheet in which a family saves its stories under an account or signs in to one.
 * `useAccountSheet` holds the state and does the work; the parts here draw the view it names and
 * hand taps and typing back to it. The way leads from picking a provider or an address, over the
 * mailed code, to a last card that says how it ended. Without social sign-in the address view also
 * carries the opening words, and the button for later when the sheet came up by asking.
 */
import type { ComponentChildren } from 'preact'
import { useEffect, useId, useRef } from 'preact/hooks'
import { useAuth } from '../../../core/session/profile'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusKept } from '../../../kit/focus'
import { useOnce } from '../../../kit/once'
import { Sheet } from '../../../kit/Sheet'
import styles from './Account.module.css'
import { CodeInput } from './CodeInput'
import { type FoundAccounts, useDeviceRestore } from './deviceAccounts'
import { RestoreCard } from './RestoreSheet'
import { SafeCard } from './SafeCard'
import { SocialButtons } from './SocialButtons'
import { markAsked } from './saveOffer'
import { providerNames } from './socialSignIn'
import { TroubleNote } from './Trouble'
import { type AccountMode, useAccountSheet } from './useAccountSheet'

/**
 * The code field and the check before submitting both go by this length, so they have to agree.
 */
const CODE_LENGTH = 6

type AccountProps = {
  how: AccountMode
  onClose: () => void
  /** The account is another one, or has an address now: what is shown of it has to load again. */
  onChanged: () => unknown
}

type PartProps = {
  how: AccountMode
  sheet: ReturnType<typeof useAccountSheet>
  /** The accounts that this phone had before. */
  restore: FoundAccounts | undefined
  onClose: () => void
}

/** Where a family keeps its stories for good, and finds them again on another device. */
export default function Account({ how, onChanged, ...props }: AccountProps) {
  const onClose = useOnce(props.onClose)
  const sheet = useAccountSheet(how, onChanged)
  const { view, hasSocial } = sheet
  // Only a sheet for signing in looks for accounts that this phone had; one that saves passes
  // false here.
  const [restore] = useDeviceRestore(how === 'login')
  useFocusKept(sheet.busy)
  useEffect(() => {
    // Counts as asked as soon as the sheet is up, whatever the family then chooses, even if it
    // closes the sheet at once.
    if (how === 'ask') markAsked()
  }, [how])

  // The title follows the purpose first: "ask" and "save" share one. Only for "login" does it
  // matter whether there are social buttons.
  const title = how !== 'login' ? 'st.acct.save' : hasSocial ? 'sat.signIn' : 'st.acct.login'
  const part = { how, sheet, restore, onClose }
  return (
    <Sheet title={translate(title)} page={view} onClose={onClose}>
      {view === 'pick' && <Ways {...part} />}
      {view === 'email' && <Address {...part} />}
      {view === 'code' && <Code {...part} />}
      {(view === 'saved' || view === 'in') && <Done {...part} />}
    </Sheet>
  )
}

function Ways(part: PartProps) {
  const { how, sheet, onClose } = part
  return (
    <div class={styles.part}>
      <Opening {...part} />
      <div class={styles.ways}>
        <SocialButtons busy={sheet.busy} onPick={sheet.signInWith} />
        <button
          type="button"
          class={controls.second}
          disabled={sheet.busy}
          onClick={() => sheet.goTo('email')}
        >
          {translate('st.acct.byEmail')}
        </button>
      </div>
      <TroubleNote trouble={sheet.trouble} />
      {how === 'ask' && <Later busy={sheet.busy} onClose={onClose} />}
    </div>
  )
}

function Address(part: PartProps) {
  const { how, sheet, onClose } = part
  // While `waitSeconds` is above 0 the send button is disabled and shows the rest in brackets,
  // such as "(30)". A disabled submit button also keeps the Enter key from sending the form.
  const { busy, email, hasSocial, waitSeconds } = sheet
  const field = useRef<HTMLInputElement>(null)
  useEffect(() => {
    // Whoever came here by a tap wants to write.
    if (hasSocial) field.current?.focus({ preventScroll: true })
  }, [hasSocial])
  return (
    <Form onSubmit={sheet.sendCode}>
      {!hasSocial && <Opening {...part} />}
      <input
        ref={field}
        class={classes(controls.field, styles.address)}
        type="email"
        inputMode="email"
        autocomplete="email"
        autocapitalize="none"
        spellcheck={false}
        enterKeyHint="send"
        dir="ltr"
        placeholder={translate('link.email')}
        aria-label={translate('link.email')}
        value={email}
        readOnly={busy}
        onInput={({ currentTarget }) => sheet.typeEmail(currentTarget.value)}
      />
      <button type="submit" class={controls.main} disabled={busy || waitSeconds > 0 || !email.includes('@')}>
        {withWait('link.send', waitSeconds)}
      </button>
      <TroubleNote trouble={sheet.trouble} />
      {hasSocial && (
        <button type="button" class={controls.quiet} disabled={busy} onClick={() => sheet.goTo('pick')}>
          {translate('a11y.back')}
        </button>
      )}
      {!hasSocial && how === 'ask' && <Later busy={busy} onClose={onClose} />}
    </Form>
  )
}

/**
 * A full code is checked without a button, through `onComplete`. `CodeInput` doesn't report the
 * same code twice, so after trouble a submit button appears with which the same six characters can
 * be tried again.
 */
function Code({ how, sheet }: PartProps) {
  const { busy, code, email, trouble, waitSeconds } = sheet
  // Enter can submit the form even while no submit button is drawn. With five of the six
  // characters this is false, and nothing is sent.
  const isComplete = code.length === CODE_LENGTH
  return (
    <Form onSubmit={() => isComplete && sheet.checkCode(code)}>
      <p class={styles.words}>
        <WithEmail text={translate(how === 'login' ? 'st.acct.sentLogin' : 'link.sent')} email={email} />
      </p>
      <CodeInput
        value={code}
        length={CODE_LENGTH}
        label={translate('link.code')}
        busy={busy}
        autoFocus
        onChange={sheet.typeCode}
        onComplete={sheet.checkCode}
      />
      <div class={styles.state}>
        <p role="status">{busy && translate('link.checking')}</p>
        <TroubleNote trouble={trouble} />
      </div>
      {trouble && !busy && isComplete && (
        <button type="submit" class={controls.main}>
          {translate('sat.signIn')}
        </button>
      )}
      <div class={styles.links}>
        <button type="button" disabled={busy || waitSeconds > 0} onClick={sheet.sendCode}>
          {withWait('link.resend', waitSeconds)}
        </button>
        <button type="button" disabled={busy} onClick={() => sheet.goTo('email')}>
          {translate('link.otherEmail')}
        </button>
      </div>
    </Form>
  )
}

/** What there is to gain, and the stories that this phone had before. */
function Opening({ how, sheet, restore }: PartProps) {
  const { hasSocial, busy } = sheet
  // The profile may not be there yet; then there is neither an address nor a provider, and the
  // words fall back to the general reason for saving.
  const { loginEmail, social = [] } = useAuth().me?.user ?? {}
  // Used only when the account has no address: an address comes first, then the names of the
  // linked providers, then the general reason.
  const kept =
    social.length > 0
      ? translate('st.acct.savedVia', { who: providerNames(social) })
      : translate('st.acct.why')
  return (
    <>
      {restore && <RestoreCard restore={restore} busy={busy} onRestore={sheet.restore} hasTitle />}
      {how === 'login' ? (
        <SafeCard words={translate(hasSocial ? 'st.acct.loginAny' : 'st.acct.loginText')} />
      ) : (
        <>
          <SafeCard
            words={loginEmail ? <WithEmail text={translate('link.current')} email={loginEmail} /> : kept}
          />
          <div class={styles.words}>
            <p>{translate(hasSocial ? 'st.acct.whySocial' : 'st.acct.whyMail')}</p>
            {!hasSocial && <p class={controls.note}>{translate('link.noPassword')}</p>}
          </div>
        </>
      )}
    </>
  )
}

function Done({ sheet, onClose }: PartProps) {
  const button = useRef<HTMLButtonElement>(null)
  const words = useId()
  // The view before it is gone together with whatever had the focus. The button takes it once, and
  // through `aria-describedby` a screen reader reads the outcome along with it.
  useEffect(() => button.current?.focus({ preventScroll: true }), [])
  return (
    <div class={styles.part}>
      <div id={words}>
        <SafeCard
          words={
            sheet.view === 'in' ? (
              translate('st.acct.in')
            ) : (
              <>
                <p>
                  <WithEmail text={translate('st.acct.saved')} email={sheet.email} />
                </p>
                <p class={controls.note}>{translate('st.acct.savedHint')}</p>
              </>
            )
          }
        />
      </div>
      <button ref={button} type="button" class={controls.main} aria-describedby={words} onClick={onClose}>
        {translate('link.ok')}
      </button>
    </div>
  )
}

/**
 * `noValidate` turns off the browser's own check and message for the address; what counts here is
 * the "@" that the send button looks for.
 */
const Form = (props: { onSubmit: () => unknown; children: ComponentChildren }) => (
  <form
    class={styles.part}
    noValidate
    onSubmit={(event) => {
      // Otherwise the browser would submit the form itself and load the page anew, and the state
      // of the sheet would be gone.
      event.preventDefault()
      props.onSubmit()
    }}
  >
    {props.children}
  </form>
)

/**
 * Drawn only for "ask", where the sheet came up as an offer. It does no more than close the sheet.
 */
const Later = ({ busy, onClose }: { busy: boolean; onClose: () => void }) => (
  <button type="button" class={controls.quiet} disabled={busy} onClick={onClose}>
    {translate('link.later')}
  </button>
)

/** An address stands out in its sentence, and runs from left to right in every language. */
function WithEmail({ text, email }: { text: string; email: string }) {
  // "Sent to {email}." gives "Sent to " and ".", with the address drawn between them. A
  // translation needs the placeholder exactly once: without it the address lands at the end, and
  // what follows a second one is dropped.
  const [before, after] = text.split('{email}')
  return (
    <>
      {before}
      <b class={styles.email} dir="ltr">
        {email}
      </b>
      {after}
    </>
  )
}

/** The text of a button that sends a code, with the seconds until it may. */
const withWait = (key: 'link.send' | 'link.resend', seconds: number) =>
  `${translate(key)}${seconds > 0 ? ` (${seconds})` : ''}`
