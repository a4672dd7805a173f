/*
 * Shows the draft and writes each change back into its store, so the text, the quoted message and
 * the attachments have one source. Typing and picking replace parts of the draft, while sending is
 * left to the owner through onSend. While a message is on its way, the field is read-only and the
 * buttons that would change the draft are off. Picked files pass through a state of preparing, in
 * which sending is held back too.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { CHAT_TEXT_MAX } from '../../../../shared/chat/records'
import { useStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { AttachIcon, CloseIcon } from '../../../kit/icons'
import { FileIcon } from '../../../kit/moreIcons'
import { Spinner } from '../../../kit/Spinner'
import { messagePreview } from './bubble/preview'
import styles from './Composer.module.css'
import { addAttachments, type DraftStore, dropPhoto, hasAttachment, isSendable, setVideo } from './draft'

export type ComposerProps = {
  draft: DraftStore
  /** The thread has no messages yet: there is room for a long one. */
  isFirst: boolean
  /** The family is expected to write now, also each time that it changes. */
  focusKey?: unknown
  /**
   * Locks the field, the file picker and the buttons that remove something; when it turns true,
   * the focus moves to the field.
   */
  isSending: boolean
  onSend: () => void
  /** What a rule said to the last pick; nothing when it was fine. */
  onError: (text: string) => void
}

/** Where a message to the developers is written. */
export function Composer({ draft, isFirst, focusKey, isSending, onSend, onError }: ComposerProps) {
  const now = useStore(draft)
  const field = useRef<HTMLTextAreaElement>(null)
  const [isPreparing, setPreparing] = useState(false)
  // Shared by the button and the keyboard shortcut, so both refuse in the same cases: a message
  // under way, files still being prepared, or a draft that isn't sendable.
  const canSend = !isSending && !isPreparing && isSendable(now)
  // Runs when the key changes, not on each draw. A falsy key leaves the focus alone; a new object
  // focuses the field again even if it looks like the last one, as answering the same message
  // twice needs.
  useEffect(() => {
    if (focusKey) field.current?.focus()
  }, [focusKey])
  useLayoutEffect(() => {
    // The button is off now, and the next message begins here. As nothing can be typed yet, no keyboard opens.
    if (isSending) field.current?.focus({ preventScroll: true })
  }, [isSending])

  // Takes the files into the draft and reports the outcome. A cancelled pick is empty and returns
  // before anything changes, so an earlier error stays on view.
  async function attach(picked: File[]) {
    if (picked.length === 0) return
    // Clears what the last pick was told, so an old error doesn't stand beside the spinner.
    onError('')
    setPreparing(true)
    // The result goes to onError even when it is empty, as an empty text means that the pick was
    // fine.
    onError(await addAttachments(draft, picked))
    setPreparing(false)
  }

  return (
    <div class={styles.composer}>
      {now.replyTo && (
        <div class={styles.reply}>
          <p>
            <b>{translate(now.replyTo.fromDev ? 'msg.dev' : 'chat.you')}</b>
            <span dir="auto">{messagePreview(now.replyTo)}</span>
          </p>
          <button
            type="button"
            class={controls.bare}
            aria-label={translate('chat.replyCancel')}
            disabled={isSending}
            onClick={() => draft.set({ ...draft.get(), replyTo: undefined })}
          >
            <CloseIcon />
          </button>
        </div>
      )}
      <textarea
        ref={field}
        class={classes(controls.field, styles.field)}
        rows={isFirst ? 6 : 2}
        maxLength={CHAT_TEXT_MAX}
        placeholder={translate('bug.placeholder')}
        aria-label={translate('bug.placeholder')}
        dir="auto"
        // What is typed while a message is on its way would go out with neither it nor the next.
        readOnly={isSending}
        value={now.text}
        onInput={({ currentTarget }) => draft.set({ ...draft.get(), text: currentTarget.value })}
        onKeyDown={(event) => {
          // Enter alone still begins a new line; only with Ctrl or Meta does it send.
          if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return
          event.preventDefault()
          // The shortcut doesn't go through the button, so its disabled state wouldn't stop a
          // second sending here.
          if (canSend) onSend()
        }}
      />
      {hasAttachment(now) && <Attachments draft={draft} isFixed={isSending} />}
      <div class={styles.row}>
        <label class={classes(controls.round, controls.deep, styles.attach)}>
          {isPreparing ? <Spinner /> : <AttachIcon />}
          <input
            type="file"
            multiple
            class={controls.unseen}
            aria-label={translate('bug.attach')}
            disabled={isSending || isPreparing}
            onChange={({ currentTarget }) => {
              // Copied into an array first: the input's file list is live, and emptying the value
              // below would empty it too.
              const picked = [...(currentTarget.files ?? [])]
              // The same file can then be picked again.
              currentTarget.value = ''
              void attach(picked)
            }}
          />
        </label>
        <button
          type="button"
          class={classes(controls.main, styles.send)}
          disabled={!canSend}
          aria-busy={isSending}
          onClick={onSend}
        >
          {isSending && <Spinner />}
          {translate('bug.send')}
        </button>
      </div>
    </div>
  )
}

/**
 * Shows the video, the file and the photos with a button to remove each. It reads the draft
 * without subscribing and relies on Composer, which does subscribe, to draw it anew after a
 * change.
 */
function Attachments({ draft, isFixed }: { draft: DraftStore; isFixed: boolean }) {
  const { video, file, photos } = draft.get()
  // The remove button that all three kinds share; only its label and what it does to the draft
  // differ.
  const drop = (name: 'row.videoDrop' | 'row.fileDrop' | 'row.photoDrop', remove: () => void) => (
    <button
      type="button"
      class={styles.drop}
      aria-label={translate(name)}
      disabled={isFixed}
      onClick={remove}
    >
      <CloseIcon />
    </button>
  )
  return (
    <ul class={styles.attachments}>
      {video && (
        <li class={styles.thumb}>
          <video
            src={video.url}
            muted
            playsInline
            preload="metadata"
            aria-label={translate('row.videoAlt')}
          />
          {drop('row.videoDrop', () => setVideo(draft))}
        </li>
      )}
      {file && (
        <li class={styles.file}>
          <FileIcon />
          <span dir="ltr">{file.name}</span>
          {drop('row.fileDrop', () => draft.set({ ...draft.get(), file: undefined }))}
        </li>
      )}
      {photos.map((photo) => (
        <li key={photo.url} class={styles.thumb}>
          <img src={photo.url} alt={translate('row.photoAlt')} />
          {drop('row.photoDrop', () => dropPhoto(draft, photo))}
        </li>
      ))}
    </ul>
  )
}
