/*
 * Makes a link for recording the voice of one cast member, then hands it to the system's share
 * sheet. The first tap creates the ask and keeps its link in state; later taps share that same
 * link. Once it exists, the link is also shown with a copy button, so sharing may fail without
 * losing it.
 */
import { useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { copyText } from '../../../core/platform/native/clipboard'
import { useShowing } from '../../../core/platform/showing'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { shareText } from '../../../core/storage/files'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { useFocusKept } from '../../../kit/focus'
import { LinkIcon } from '../../../kit/icons'
import { CopyIcon } from '../../../kit/moreIcons'
import { storyErrorText } from '../content/errorText'
import { voiceAskLink } from '../content/links'
import { createVoiceAsk } from '../content/voiceSamples'
import styles from './AskLink.module.css'

type AskLinkProps = {
  hero: CastMember
  /** The first link of this control was made. */
  onAsked: () => void
}

/** Sends a relative a link to the page on which a voice is recorded. */
export function AskLink({ hero, onAsked }: AskLinkProps) {
  // Lives as long as this control. A hero asked earlier therefore starts without a link, though
  // the button already says "again", and the next tap makes a new one.
  const [link, setLink] = useState<string>()
  const [message, setMessage] = useState('')
  const [isBusy, setBusy] = useState(false)
  useFocusKept(isBusy)
  const showing = useShowing(hero.id)

  // Runs once per control as long as it succeeds. If a step throws, no link is set and onAsked
  // isn't called, so the next tap starts over.
  async function makeLink() {
    await ensureDeviceAccount()
    const { token } = await createVoiceAsk(hero.id)
    const made = voiceAskLink(token)
    setLink(made)
    onAsked()
    return made
  }

  async function send() {
    setBusy(true)
    setMessage('')
    try {
      // The hero may have left the screen while the link was being made; no share sheet should
      // then pop up.
      const url = link ?? (await makeLink())
      // A browser lets a page share only soon after a tap; the link stands there all the same.
      if (!showing.aborted) await quietly(() => shareText(translate('st.ask.text', { url })))
    } catch (error) {
      setMessage(storyErrorText(error))
    }
    // Reached after a failure too, since the catch above doesn't rethrow.
    setBusy(false)
  }

  async function copy(url: string) {
    // A copy that fails wipes the earlier message, so an old "copied" can't mislead.
    setMessage((await copyText(url)) ? translate('act.copied') : '')
  }

  return (
    <div class={styles.ask}>
      <button type="button" class={controls.second} disabled={isBusy} onClick={send}>
        <LinkIcon />
        {translate(hero.asked || link ? 'st.ask.again' : 'st.ask.send')}
      </button>
      {link ? (
        <p class={styles.link}>
          <bdi dir="ltr">{link}</bdi>
          <button type="button" class={controls.chip} onClick={() => copy(link)}>
            <CopyIcon />
            {translate('st.ask.copy')}
          </button>
        </p>
      ) : (
        <p class={controls.note}>{translate('st.ask.hint')}</p>
      )}
      <p class={controls.note} role="status">
        {message}
      </p>
    </div>
  )
}
