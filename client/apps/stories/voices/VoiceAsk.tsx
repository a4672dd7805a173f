/*
 * Loads the ask that belongs to a token, lets the visitor record or attach a voice for it, and
 * uploads the result. The state moves from empty, with a spinner, to a loaded ask with the
 * recorder, and on to a closing page; a failed load goes straight to such a page. The recorder has
 * no onClose here, so it is shown as a page of its own.
 */
import type { ComponentChildren } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import type { VoiceAskRecord } from '../../../../shared/stories/records'
import { blobToBase64 } from '../../../core/platform/images'
import { isNotFound } from '../../../core/request/errors'
import { joinNames, translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon, LinkIcon } from '../../../kit/icons'
import { LongWait } from '../../../kit/LongWait'
import { Spinner } from '../../../kit/Spinner'
import { fetchVoiceAsk, uploadAskedSample } from '../content/voiceAsk'
import type { VoiceAskProps } from './props'
import { Recorder } from './Recorder'
import styles from './VoiceAsk.module.css'

/**
 * Empty means still loading. After sending, both fields are set, because the thanks still name the
 * children from the ask.
 */
type State = { ask?: VoiceAskRecord; end?: 'sent' | 'gone' | 'failed' }

/** The page on which a relative lends a voice; whoever opens it may have neither the app nor an account. */
export default function VoiceAsk({ token }: VoiceAskProps) {
  const [{ ask, end }, setState] = useState<State>({})
  useEffect(() => {
    // Belongs to one run of the effect: an answer for an earlier token, or one that comes after
    // leaving, is dropped.
    let isLeft = false
    const settle = (next: State) => {
      if (!isLeft) setState(next)
    }
    // Clears the ask of the previous token, so that its recorder isn't shown while the new one
    // loads.
    settle({})
    fetchVoiceAsk(token).then(
      (record) => settle({ ask: record }),
      (error) => settle({ end: isNotFound(error) ? 'gone' : 'failed' }),
    )
    return () => {
      isLeft = true
    }
  }, [token])

  // A child may have no name yet.
  const kids = joinNames((ask?.kids ?? []).filter(Boolean))
  // The ends are checked before the ask, since a sent ask is still in the state and would bring
  // the recorder back.
  if (end === 'sent') {
    return (
      <End hue={controls.mint} icon={<CheckIcon />} title={translate('st.askPage.thanks')}>
        <p>{kids ? translate('st.askPage.thanksKids', { kids }) : translate('st.askPage.thanksText')}</p>
        <p>{translate('st.askPage.close')}</p>
      </End>
    )
  }
  if (end === 'gone') {
    return (
      <End hue={controls.peach} icon={<LinkIcon />} title={translate('st.askPage.gone')}>
        <p>{translate('st.askPage.goneText')}</p>
      </End>
    )
  }
  // What is left here is 'failed': any loading error other than not found.
  if (end) return <End hue={controls.peach} icon={<LinkIcon />} title={translate('err.network')} />
  if (!ask) {
    return (
      <main class={styles.wait}>
        <Spinner />
        <LongWait />
      </main>
    )
  }

  return (
    <Recorder
      name={ask.name}
      consent={translate('st.askPage.consent')}
      privacy={translate('st.askPage.privacy')}
      intro={
        <>
          <h2>{translate('st.askPage.title')}</h2>
          {kids ? translate('st.askPage.forKids', { kids }) : translate('st.askPage.lead')}
          {ask.done && <p class={styles.already}>{translate('st.askPage.already')}</p>}
        </>
      }
      onSave={async ({ audio }, text) => {
        // If this rejects, the next line is skipped and the recorder shows the error, with the
        // take still at hand for another try.
        await uploadAskedSample(token, await blobToBase64(audio), text ?? undefined)
        setState({ ask, end: 'sent' })
      }}
    />
  )
}

type EndProps = { hue?: string; icon: ComponentChildren; title: string; children?: ComponentChildren }

const End = ({ hue, icon, title, children }: EndProps) => (
  <main class={styles.end}>
    <span class={classes(styles.mark, hue)}>{icon}</span>
    <h1>{title}</h1>
    {children}
  </main>
)
