import { useCallback, useMemo, useState } from 'preact/hooks'
import type { FeedbackMessage } from '../../../../shared/chat/records'
import { quietly } from '../../../core/platform/jobs'
import { useStore } from '../../../core/platform/store'
import { useAuth } from '../../../core/session/profile'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useLatest } from '../../../kit/latest'
import { useOnce } from '../../../kit/once'
import { Sheet } from '../../../kit/Sheet'
import styles from './Chat.module.css'
import { Composer } from './Composer'
import { isBegun } from './draft'
import { PushAsk, usePushAsk } from './PushAsk'
import { ReactionMenu } from './ReactionMenu'
import { Thread } from './Thread'
import { useChat } from './useChat'

type FeedbackProps = {
  /** Called once. */
  onClose: () => void
  /** Opens a screen that a message links to. */
  onOpen?: (target: string) => void
  /** An earlier diary is open again, and with it another account. */
  onReturned?: () => Promise<unknown>
  /** Whether notifications of an answer may be offered. */
  push?: boolean
}

/** The family's chat with the developers. */
export default function Feedback({ onClose, onOpen, onReturned, push = true }: FeedbackProps) {
  const auth = useAuth()
  const close = useOnce(onClose)
  const pushAsk = usePushAsk(push)
  const chat = useChat(() => void pushAsk.consider())
  const { thread = [], draft, error } = chat
  const isTold = chat.isSent && !chat.isSending && !error
  const [reacting, setReacting] = useState<{ message: FeedbackMessage; bubble: DOMRect }>()
  /** The last message that was chosen to be answered, anew each time. */
  const [answering, setAnswering] = useState<object>()
  const isDirty = isBegun(useStore(draft))
  const latest = useLatest({ chat, onOpen, close, auth, onReturned })

  const reply = useCallback((message: FeedbackMessage) => {
    draft.set({ ...draft.get(), replyTo: message })
    setReacting(undefined)
    setAnswering({})
  }, [])

  // Each letter that is typed draws the sheet anew, but not the messages above it.
  const messages = useMemo(
    () =>
      thread.length > 0 && (
        <Thread
          thread={thread}
          onOpen={onOpen && ((target) => latest.current.onOpen?.(target))}
          onReply={reply}
          onReact={(message, bubble) => setReacting({ message, bubble })}
          onFile={(file) => void latest.current.chat.openFile(file)}
          onChoice={(message, choice) => void latest.current.chat.choose(message, choice)}
          onReturned={async () => {
            const { auth, onReturned, close } = latest.current
            auth.forgetMe()
            await quietly(() => auth.reload())
            await quietly(() => onReturned?.())
            close()
          }}
        />
      ),
    [chat.thread, onOpen === undefined],
  )

  return (
    <Sheet title={translate('bug.title')} tall wide fill dirty={isDirty} onClose={close}>
      {messages || <p class={styles.hint}>{translate('bug.hint')}</p>}
      {reacting && (
        <ReactionMenu
          {...reacting}
          onPick={(emoji) => {
            setReacting(undefined)
            chat.react(reacting.message.id, emoji)
          }}
          onClose={() => setReacting(undefined)}
        />
      )}
      <div class={classes(styles.foot, thread.length > 0 && styles.under)}>
        {pushAsk.isAsking && <PushAsk onAnswer={pushAsk.answer} />}
        <Composer
          draft={draft}
          isFirst={thread.length === 0}
          focusKey={answering ?? (chat.thread?.length === 0 && 'empty')}
          isSending={chat.isSending}
          onSend={chat.send}
          onError={chat.setError}
        />
        {/* It stays, empty meanwhile: only so a second message is told of like the first. */}
        <p class={isTold ? classes(controls.note, styles.said) : controls.unseen} role="status">
          {isTold && translate('bug.sent')}
        </p>
        {error && (
          <p class={classes(controls.note, controls.error, styles.said)} role="alert">
            {error}
          </p>
        )}
      </div>
    </Sheet>
  )
}
