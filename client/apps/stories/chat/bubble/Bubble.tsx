import type { ChatFile, FeedbackMessage } from '../../../../../shared/chat/records'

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
export function Bubble({ message }: BubbleProps) {
  return <p>{message.text}</p>
}
