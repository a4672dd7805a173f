/*
 * Lets a family open its account on this device through a sheet that starts with a QR code and can
 * switch to a typed code. `QrSignIn` and `CodeForm` each take the session in their own way, then
 * both call `finish`, which has the app load anew and closes the sheet. If that loading fails, the
 * sheet stays open and shows the error below whichever view is there.
 */
import { useState } from 'preact/hooks'
import { useAuth } from '../../../../core/session/profile'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { useFocusKept } from '../../../../kit/focus'
import { useLatest } from '../../../../kit/latest'
import { useOnce } from '../../../../kit/once'
import { Sheet } from '../../../../kit/Sheet'
import { storyErrorText } from '../../content/errorText'
import { useAttempts } from '../attempts'
import { CodeInput } from '../CodeInput'
import { TroubleNote } from '../Trouble'
import { takeSessionByCode } from '../takeSession'
import styles from './link.module.css'
import { QrSignIn } from './QrSignIn'

const CODE_LENGTH = 6

type LinkSheetProps = {
  onBack: () => void
  /** The family's account is open: what the app shows is to be loaded anew. */
  onLinked: () => Promise<unknown>
}

/** Opens the account in which the family keeps its diary, by a QR code or by a code that is typed. */
export default function LinkSheet({ onBack, onLinked }: LinkSheetProps) {
  const [isTyping, setTyping] = useState(false)
  const [error, setError] = useState<string>()
  // Whoever has closed the sheet in the meantime is elsewhere.
  const leave = useOnce(onBack)

  // Doesn't reject: a failure of `onLinked` ends up in `error`. For the callers the entry is over
  // either way, so a typed code that was accepted isn't reported as wrong because the loading
  // after it failed.
  async function finish() {
    setError(undefined)
    try {
      await onLinked()
      leave()
    } catch (failure) {
      setError(storyErrorText(failure))
    }
  }

  // Serves both the wish to type and the parent with an invitation. Nothing sets it back, so the
  // QR view is gone until the sheet is opened again.
  const typeCode = () => setTyping(true)
  return (
    <Sheet title={translate('st.set.link')} onClose={onBack}>
      <p class={styles.intro}>{translate('st.set.linkText')}</p>
      {isTyping ? (
        <CodeForm onEntered={finish} />
      ) : (
        <QrSignIn
          here={translate('sat.openMain')}
          onCode={typeCode}
          onInvited={typeCode}
          onEntered={finish}
        />
      )}
      {error && (
        <p class={classes(controls.note, controls.error, styles.failure)} role="alert">
          {error}
        </p>
      )}
    </Sheet>
  )
}

function CodeForm({ onEntered }: { onEntered: () => Promise<void> }) {
  // The attempt outlasts a render, so the profile is read through `current` when the session is
  // taken, not as it was when the form was drawn.
  const auth = useLatest(useAuth())
  const [code, setCode] = useState('')
  const { busy, trouble, attempt, forgetTrouble } = useAttempts()
  useFocusKept(busy)

  // Reached from the completed input and from the form's submit. The code comes as an argument
  // because a state set in the same event isn't in `code` before the next render.
  async function claim(whole: string) {
    if (whole.length < CODE_LENGTH) return
    // The session has to be taken first: `onEntered` loads what belongs to the new account.
    await attempt(async (options) => {
      await takeSessionByCode(auth.current, whole, options)
      await onEntered()
    })
  }

  return (
    <form
      class={styles.view}
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault()
        void claim(code)
      }}
    >
      <p>{translate('sat.codeHint')}</p>
      <CodeInput
        value={code}
        onChange={(typed) => {
          setCode(typed)
          // The trouble belongs to the code as it was before; the first change makes it outdated.
          forgetTrouble()
        }}
        onComplete={claim}
        label={translate('transfer.placeholder')}
        length={CODE_LENGTH}
        busy={busy}
        autoFocus
      />
      <TroubleNote trouble={trouble} />
      <button type="submit" class={controls.main} disabled={busy || code.length < CODE_LENGTH}>
        {translate('sat.signIn')}
      </button>
    </form>
  )
}
