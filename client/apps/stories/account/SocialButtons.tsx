/*
 * Draws the sign-in buttons and reports which provider was picked. On the web, Apple's button
 * waits for its script, and Google's own button is laid over ours and catches the tap. A
 * credential from Google is put aside before the pick is reported, because `onPick` carries only
 * the name of the provider.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import { useLatest } from '../../../kit/latest'
import { AppleMark, GoogleMark } from './brandMarks'
import styles from './SocialButtons.module.css'
import { isWebSignInAllowed, type Provider, socialProviders } from './socialSignIn'
import { drawGoogleButton, holdGoogleCredential, prepareApple } from './webSignIn'

type SocialButtonsProps = { busy: boolean; onPick: (provider: Provider) => void }

/** One button for each provider that works here. */
export function SocialButtons({ busy, onPick }: SocialButtonsProps) {
  const isWeb = isWebSignInAllowed()
  const providers = socialProviders()
  /** Until its script is there, or has failed to come, a tap on Apple's button would be lost. */
  const [isPreparing, setPreparing] = useState(isWeb && providers.includes('apple'))
  useEffect(() => {
    if (isPreparing) void quietly(prepareApple).then(() => setPreparing(false))
  }, [])

  return providers.map((provider) =>
    isWeb && provider === 'google' ? (
      <GoogleWebButton key={provider} busy={busy} onPick={onPick} />
    ) : (
      <button
        key={provider}
        type="button"
        class={classes(styles.button, styles[provider])}
        disabled={busy || (provider === 'apple' && isPreparing)}
        onClick={() => onPick(provider)}
      >
        <Face provider={provider} />
      </button>
    ),
  )
}

const Face = ({ provider }: { provider: Provider }) => (
  <>
    {provider === 'apple' ? <AppleMark /> : <GoogleMark />}
    {translate(`st.acct.${provider}`)}
  </>
)

/** The widths that Google draws its button in. */
const NARROWEST_PX = 200
const WIDEST_PX = 400

/** Google lets only its own button open its window: that one lies, unseen, over ours. */
function GoogleWebButton({ busy, onPick }: SocialButtonsProps) {
  const frame = useRef<HTMLDivElement>(null)
  const [isReady, setReady] = useState(false)
  // The effect below runs once, and its callback may be called much later. Through this it sees
  // the current `busy` and `onPick`, not those of the first drawing.
  const latest = useLatest({ busy, onPick })

  useEffect(() => {
    // Goes by the order of the markup below: first our face, then the empty element for Google's
    // button.
    const [face, own] = frame.current?.children ?? []
    if (!(face instanceof HTMLElement && own instanceof HTMLElement)) return
    // A face of 320 px asks for 320, one of 150 for 200, and one of 460 for 400; `cover` stretches
    // or shrinks the rest.
    const width = Math.min(WIDEST_PX, Math.max(NARROWEST_PX, face.offsetWidth))
    const stopCovering = cover(face, own)
    const drawn = quietly(() =>
      drawGoogleButton(own, width, (credential) => {
        if (latest.current.busy) return
        holdGoogleCredential(credential)
        latest.current.onPick('google')
      }),
    )
    // Without a function to stop it, nothing was drawn, and our button keeps its resting look.
    void drawn.then((stop) => setReady(stop !== undefined))
    return () => {
      stopCovering()
      // The drawing may still be under way when the button goes; it is then stopped as soon as it
      // is done.
      void drawn.then((stop) => stop?.())
    }
  }, [])

  return (
    <div ref={frame} class={styles.frame}>
      <span
        class={classes(styles.button, styles.google, (busy || !isReady) && styles.resting)}
        aria-hidden="true"
      >
        <Face provider="google" />
      </span>
      <div class={styles.own} inert={busy} />
    </div>
  )
}

/** Keeps Google's button exactly over ours, whatever sizes the two take. */
function cover(face: HTMLElement, own: HTMLElement): () => void {
  const sizes = new ResizeObserver(() => {
    const { offsetWidth: width, offsetHeight: height } = own
    // Scaling doesn't change the offset sizes, so the factors don't build on each other: 400 by 40
    // under a face of 460 by 48 gives "1.15 1.2". Before Google's button has a size there is
    // nothing to divide by.
    if (width && height) own.style.scale = `${face.offsetWidth / width} ${face.offsetHeight / height}`
  })
  sizes.observe(own)
  sizes.observe(face)
  return () => sizes.disconnect()
}
