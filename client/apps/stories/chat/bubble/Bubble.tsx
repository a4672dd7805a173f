import { useMemo } from 'preact/hooks'
import type { ChatFile, FeedbackMessage } from '../../../../../shared/chat/records'
import { translate } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import { FileIcon } from '../../../../kit/moreIcons'
import { SoundCard } from '../cards/SoundCard'
import styles from './Bubble.module.css'
import { ChatPhoto, SentPhoto } from './ChatPhoto'
import { ChatVideo } from './ChatVideo'
import { renderDevText } from './DevText'
import { ReplyQuote } from './ReplyQuote'
import { withoutOverrides } from './words'

export type BubbleProps = {
  message: FeedbackMessage
  /** The message that this one answers, when the thread has it. */
  quoted?: FeedbackMessage
  /** Opens a screen that a message links to. */
  onOpen?: (target: string) => void
  /** Scrolls to the message that this one answers. */
  onQuote: (id: string) => void
  /** Opens the menu of reactions for this message. */
  onReact: (id: string) => void
  /** Never rejects: the chat says what went wrong. */
  onFile: (file: ChatFile) => void
}

/** One message of the support chat: its words, and all that came with them. */
export function Bubble({ message, quoted, onOpen, onQuote, onReact, onFile }: BubbleProps) {
  const { id, fromDev, text, videos = [], videoPreview, files = [], cards, reaction } = message
  // A long thread is drawn anew with each letter that is typed under it.
  const words = useMemo(() => {
    const plain = withoutOverrides(text)
    return fromDev ? renderDevText(plain, onOpen) : plain
  }, [text, fromDev, onOpen])
  return (
    <div class={classes(styles.bubble, !fromDev && styles.own)}>
      {quoted && <ReplyQuote message={quoted} onPress={() => onQuote(quoted.id)} />}
      {text && (
        <div class={styles.words} dir="auto">
          {words}
        </div>
      )}
      <Photos message={message} />
      {videos.map((video) => (
        <ChatVideo key={video} id={video} />
      ))}
      {videoPreview && <ChatVideo url={videoPreview} />}
      {files.map((file) => (
        <button key={file.id} type="button" class={styles.file} onClick={() => onFile(file)}>
          <FileIcon />
          <span dir="ltr">{withoutOverrides(file.name)}</span>
        </button>
      ))}
      {cards && <SoundCard cards={cards} />}
      {reaction &&
        (fromDev ? (
          <button
            type="button"
            class={styles.reaction}
            aria-label={`${translate('chat.react')} ${reaction}`}
            onClick={() => onReact(id)}
          >
            {reaction}
          </button>
        ) : (
          <span class={styles.reaction}>{reaction}</span>
        ))}
    </div>
  )
}

function Photos({ message: { photos = [], previews = [] } }: { message: FeedbackMessage }) {
  if (photos.length + previews.length === 0) return null
  const alt = translate('row.photoAlt')
  return (
    <div class={styles.photos}>
      {photos.map((photo) => (
        <ChatPhoto key={photo} id={photo} path={`/messages/photos/${photo}`} alt={alt} zoom />
      ))}
      {previews.map((url) => (
        <SentPhoto key={url} url={url} alt={alt} />
      ))}
    </div>
  )
}
