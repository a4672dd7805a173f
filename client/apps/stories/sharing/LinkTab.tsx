/*
 * Draws the link side of sharing: a preview of the story, and buttons to send, copy or revoke its
 * link. The state and the actions come from useStoryLink, and this code turns them into what is
 * shown. Sending and copying are offered from the start, while the address and the revoke button
 * wait for a url. All three buttons are disabled while `isBusy` holds, so that no second action is
 * started from here in the meantime.
 */
import { siteName } from '../../../../shared/site/site'
import type { Story } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusKept } from '../../../kit/focus'
import { CheckIcon, LinkIcon } from '../../../kit/icons'
import { ShareIcon } from '../../../kit/moreIcons'
import { Spinner } from '../../../kit/Spinner'
import { Cover } from '../art/Cover'
import styles from './LinkTab.module.css'
import { useStoryLink } from './storyLink'
import { TitleLine } from './TitleLine'

const ICON_PX = 30

/** The story as a small letter: what the friend will see, and the link that opens it. */
export function LinkTab({ story }: { story: Story }) {
  // `isByHand` shows the field just when there is a url to put in it. `isCopied` changes the words
  // on the copy button, but that button's aria-label stays the same, so the unseen status line at
  // the end is what tells a screen reader that the copy worked.
  const { url, isBusy, isCopied, isRevoked, isByHand, error, copy, send, revoke } = useStoryLink(story)
  // A button that becomes disabled can lose the keyboard focus, and that happens here to the very
  // button that was pressed.
  useFocusKept(isBusy)
  return (
    <>
      <article class={styles.letter}>
        <div class={styles.story}>
          <span class={classes(controls.cut, styles.cover)}>
            <Cover id={story.cover ?? story.id} art={story.art} night still size={ICON_PX} />
          </span>
          <div class={styles.words}>
            <p class={classes(controls.label, styles.site)}>
              <LinkIcon />
              <bdi>{siteName()}</bdi>
            </p>
            <TitleLine story={story} />
            {story.summary && (
              <p class={controls.storyTitle} lang={story.lang} dir="auto">
                {story.summary}
              </p>
            )}
          </div>
        </div>
        {url && (
          <p class={styles.link}>
            <bdi dir="ltr">{url.replace(/^https?:\/\//, '')}</bdi>
            <span>{translate('st.share.active')}</span>
          </p>
        )}
      </article>
      <p class={classes(controls.note, styles.note)}>{translate('st.share.linkHint')}</p>
      {error && (
        <p class={classes(controls.error, styles.note)} role="alert">
          {error}
        </p>
      )}
      {url && isByHand && <LinkByHand url={url} />}
      {isRevoked && (
        <p class={styles.note} role="status">
          {translate('st.share.revoked')}
        </p>
      )}
      <div class={styles.both}>
        <button type="button" class={controls.main} disabled={isBusy} onClick={send}>
          {isBusy ? <Spinner /> : <ShareIcon />}
          {translate('st.share.sendLink')}
        </button>
        <button
          type="button"
          class={controls.second}
          aria-label={translate('st.share.copy')}
          disabled={isBusy}
          onClick={copy}
        >
          {isCopied && <CheckIcon />}
          {translate(isCopied ? 'st.share.copied' : 'st.share.copy')}
        </button>
      </div>
      <span class={controls.unseen} role="status">
        {isCopied && translate('st.share.copied')}
      </span>
      {url && (
        <button
          type="button"
          class={classes(controls.quiet, styles.revoke)}
          disabled={isBusy}
          onClick={revoke}
        >
          {translate('st.share.revoke')}
        </button>
      )}
    </>
  )
}

/** The whole address, selected, for a family whose browser neither sends nor copies it. */
const LinkByHand = ({ url }: { url: string }) => (
  <input
    ref={select}
    class={classes(controls.field, styles.byHand)}
    aria-label={translate('st.share.tabLink')}
    dir="ltr"
    readOnly
    value={url}
    onFocus={({ currentTarget }) => currentTarget.select()}
  />
)

/**
 * Standing outside the component, this ref keeps one identity, so Preact calls it when the field
 * appears and not on each redraw, which would select the text anew. It is called with null when
 * the field goes, hence the `?.`.
 */
const select = (field: HTMLInputElement | null) => field?.select()
