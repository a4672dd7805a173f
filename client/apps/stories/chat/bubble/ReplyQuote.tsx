/*
 * Draws the answered message as one button with its sender and a one-line preview; what a press
 * does is left to the caller.
 */
import type { FeedbackMessage } from '../../../../../shared/chat/records'
import { translate } from '../../../../core/text/catalogue'
import { messagePreview } from './preview'
import styles from './ReplyQuote.module.css'

type ReplyQuoteProps = { message: FeedbackMessage; onPress: () => void }

/** The message that a bubble answers, in short. */
export const ReplyQuote = ({ message, onPress }: ReplyQuoteProps) => (
  <button type="button" class={styles.quote} onClick={onPress}>
    <b>{translate(message.fromDev ? 'msg.dev' : 'chat.you')}</b>
    <span>{messagePreview(message)}</span>
  </button>
)
