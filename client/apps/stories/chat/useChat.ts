import { useEffect, useRef, useState } from 'preact/hooks'
import type { ChatFile, FeedbackMessage } from '../../../../shared/chat/records'
import { quietly } from '../../../core/platform/jobs'
import { ApiError } from '../../../core/request/errors'
import { useAuth } from '../../../core/session/profile'
import { startPush } from '../../../core/session/push'
import { translate } from '../../../core/text/catalogue'
import { emptyDraft, newDraft } from './draft'
import { openChatFile } from './files'
import { loadChat, markChatRead, sendReaction } from './messages'
import { endSending, sendChoice, sendingNow, startSending, takeLostMessage } from './sending'

/** The open chat: its thread, the message that is being written, and what went wrong last. */
export function useChat(onPosted: () => void) {
  const auth = useAuth()
  const [underWay] = useState(sendingNow)
  const [draft] = useState(() => underWay?.draft ?? newDraft())
  /** None while it loads, or when that failed. */
  const [thread, setThread] = useState<FeedbackMessage[]>()
  const [isSending, setSending] = useState(underWay !== undefined)
  const [isSent, setSent] = useState(false)
  const [error, setError] = useState('')
  const isOpen = useRef(true)

  useEffect(() => {
    void load()
    if (underWay) void follow(underWay)
    return () => {
      isOpen.current = false
    }
  }, [])

  async function load() {
    // A phone that has just been given its account knows no profile yet, and the count of answers is in there.
    const profile = auth.me ?? quietly(() => auth.reload())
    try {
      const loading = loadChat()
      const lost = takeLostMessage(loading)
      const messages = await loading
      if (!isOpen.current) return
      setThread((mine = []) => [...messages, ...mine.filter(({ id }) => !messages.some((m) => m.id === id))])
      tellOfLost(await lost)
      await profile
      if (messages.some(({ fromDev }) => fromDev)) markChatRead(auth.patchMe)
    } catch {
      if (isOpen.current) setError(translate('err.loadFailed'))
    }
  }

  function tellOfLost(lost: Awaited<ReturnType<typeof takeLostMessage>>) {
    if (!lost) return
    const now = draft.get()
    draft.set({ ...now, id: lost.id, text: [lost.text, now.text].filter(Boolean).join('\n') })
    setError(lost.error)
  }

  const add = (message: FeedbackMessage) => {
    setThread((known = []) => [...known.filter(({ id }) => id !== message.id), message])
    void quietly(startPush)
    onPosted()
  }

  async function follow({ sent }: { sent: Promise<FeedbackMessage> }) {
    setSending(true)
    setError('')
    try {
      const message = await sent
      if (!isOpen.current) return
      add(message)
      draft.set(emptyDraft())
      setSent(true)
    } catch (failure) {
      if (!isOpen.current) return
      setError(textOf(failure))
    }
    endSending()
    setSending(false)
  }

  return {
    thread,
    draft,
    isSending,
    isSent,
    error,
    setError,
    send: () => void follow(startSending(draft)),
    async choose(message: FeedbackMessage, choice: string) {
      setError('')
      try {
        add(await sendChoice(message, choice))
      } catch (failure) {
        setError(textOf(failure))
      }
    },
    react(id: string, reaction: string | null) {
      setThread((known) => known?.map((message) => (message.id === id ? { ...message, reaction } : message)))
      void sendReaction(id, reaction)
    },
    async openFile(file: ChatFile) {
      try {
        await openChatFile(file)
      } catch {
        setError(translate('err.loadFailed'))
      }
    },
  }
}

const textOf = (failure: unknown) => (failure instanceof ApiError ? failure.message : translate('err.server'))
