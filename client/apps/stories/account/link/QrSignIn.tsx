/*
 * Shows a QR code for a second device to scan and follows the sign-in until the account is open.
 * `startQrSignIn` drives it: it reports each state through `show`, takes the session through
 * `enter` and calls `onEntered` at the end, while the component draws whatever state it was last
 * given. A new attempt starts by raising `run`, which runs the effect again. `Code` draws the
 * waiting state with its countdown.
 */
import { useEffect, useState } from 'preact/hooks'
import { unreadableAnswer } from '../../../../core/request/errors'
import { useAuth } from '../../../../core/session/profile'
import { isRtlDocument, translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { CheckIcon } from '../../../../kit/icons'
import { useLatest } from '../../../../kit/latest'
import { Spinner } from '../../../../kit/Spinner'
import { useTicker } from '../../../../kit/ticker'
import { storyErrorText } from '../../content/errorText'
import { TroubleNote } from '../Trouble'
import { takeSession } from '../takeSession'
import styles from './link.module.css'
import { QrImage } from './QrImage'
import { type QrSession, qrLoginLink } from './qrSession'
import { type QrView, startQrSignIn } from './qrSignIn'
import { WhoCard } from './WhoCard'

/**
 * The width includes the empty edge. A code of 29 squares with an edge of 4 on both sides is 37
 * squares wide, so each square gets about 5.9 pixels.
 */
const QR_PX = 220
const QR_QUIET = 4

type QrSignInProps = {
  /** Names the button that opens the family app on this device; without it there is none. */
  here?: string
  /**
   * Goes over to the typed code. Its button is missing in `ready`, where a session is already
   * there, and while `WhoCard` takes the whole place.
   */
  onCode: () => void
  onInvited: () => void
  /** The family's account is open. */
  onEntered: () => Promise<void>
}

/** Opens the family's account once a device that is signed in has scanned the code shown here. */
export function QrSignIn({ here, onCode, onInvited, onEntered }: QrSignInProps) {
  // The effect runs again for a new `run` alone, so its callbacks would otherwise keep the profile
  // and `onEntered` of the render that started it.
  const latest = useLatest({ auth: useAuth(), onEntered })
  // The number itself means nothing; its change starts a new sign-in.
  const [run, setRun] = useState(0)
  const [view, setView] = useState<QrView>({ state: 'loading' })
  const [isOpening, setOpening] = useState(false)
  const enter = async () => {
    setOpening(true)
    await latest.current.onEntered()
    setOpening(false)
  }
  /** The account is there, but its profile could not be had. */
  const openAgain = async () => {
    setOpening(true)
    try {
      // A reload may end without a profile and without an error. Throwing here turns that into a
      // message, instead of entering with no profile.
      if (!(await latest.current.auth.reload())) throw unreadableAnswer()
      await enter()
    } catch (error) {
      // Stays in `ready`, so the same button can try once more without a new scan.
      setView({ state: 'ready', error: storyErrorText(error) })
      setOpening(false)
    }
  }
  // What `startQrSignIn` returns goes to the effect as its clean-up, which runs before the next
  // attempt and when the view goes away.
  useEffect(
    () =>
      startQrSignIn({
        show: setView,
        enter: (claim, options) => takeSession(latest.current.auth, claim, options),
        onEntered: enter,
      }),
    [run],
  )

  if (view.state === 'who') return <WhoCard who={view.who} onYes={view.confirm} onInvited={onInvited} />

  // Holds the text key of the button that starts anew, or false for no button: `expired` gives
  // `qr.refresh`, `failed` and `losing` give `err.again`, `waiting` gives false.
  const again =
    view.state === 'expired' ? 'qr.refresh' : ['failed', 'losing'].includes(view.state) && 'err.again'
  return (
    <section class={styles.view}>
      <h3>{translate('qr.title')}</h3>
      <p>{translate('qr.instructions', { path: pathToScanner() })}</p>
      {view.state === 'loading' && (
        <p class={styles.place} role="status">
          <Spinner />
          {translate('qr.loading')}
        </p>
      )}
      {view.state === 'waiting' && <Code {...view} here={here} />}
      {view.state === 'blocked' && <p class={styles.notice}>{translate('qr.localData')}</p>}
      {view.state === 'expired' && (
        <p class={styles.notice} role="status">
          {translate('qr.gone')}
        </p>
      )}
      {view.state === 'ready' && (
        <>
          <p class={styles.place} role="status">
            <CheckIcon />
            {translate('qr.ready')}
          </p>
          <button type="button" class={controls.main} disabled={isOpening} onClick={openAgain}>
            {translate('qr.open')}
          </button>
        </>
      )}
      {view.state === 'losing' && <TroubleNote trouble={view} />}
      {view.error && (
        <p class={classes(controls.note, controls.error)} role="alert">
          {view.error}
        </p>
      )}
      {again && (
        <button type="button" class={controls.main} onClick={() => setRun(run + 1)}>
          {translate(again)}
        </button>
      )}
      {view.state !== 'ready' && (
        <button
          type="button"
          class={view.state === 'blocked' ? controls.main : controls.quiet}
          onClick={onCode}
        >
          {translate('qr.byCode')}
        </button>
      )}
    </section>
  )
}

type CodeProps = { session: QrSession; endsAt: number; isEntering: boolean; here?: string }

function Code({ session, endsAt, isEntering, here }: CodeProps) {
  useTicker(1_000)
  // `endsAt` has to be a time of `performance.now()`, which doesn't jump when the device's clock
  // is set. With 61,200 ms left this rounds up to 62 seconds, shown as 1:02; after the end it
  // stays at 0:00.
  const secondsLeft = Math.max(0, Math.ceil((endsAt - performance.now()) / 1_000))
  const time = `${Math.floor(secondsLeft / 60)}:${String(secondsLeft % 60).padStart(2, '0')}`
  // The same link is in the QR code and behind the button, so the family app on this device opens
  // just as it would after a scan.
  const link = qrLoginLink(session)
  return (
    <>
      <div class={classes(styles.code, isEntering && styles.used)}>
        <QrImage url={link} size={QR_PX} quiet={QR_QUIET} />
        {isEntering && <Spinner />}
      </div>
      <b class={styles.verification} dir="ltr">
        {session.verification}
      </b>
      <p class={controls.note} role="timer">
        {translate('qr.expires', { time })}
      </p>
      {here && !isEntering && (
        <a class={classes(controls.main, styles.out)} href={link}>
          {here}
        </a>
      )}
    </>
  )
}

/** Where the family app keeps its scanner, as its buttons are called. */
const pathToScanner = () =>
  [translate('set.title'), translate('set.g.data'), translate('qr.scan')].join(
    isRtlDocument() ? ' ← ' : ' → ',
  )
