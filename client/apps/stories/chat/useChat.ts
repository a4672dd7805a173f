import { useEffect, useRef, useState } from 'preact/hooks'
import type { ChatFile, FeedbackMessage } from '../../../../shared/chat/records'
import { quietly } from '../../../core/platform/jobs'
import { useShowing } from '../../../core/platform/showing'
import { ApiError } from '../../../core/request/errors'
import { useAuth } from '../../../core/session/profile'
import { startPush } from '../../../core/session/push'
import { translate } from '../../../core/text/catalogue'
import { emptyDraft, newDraft, releaseUrls, urlsOf } from './draft'
import { openChatFile } from './files'
import { loadChat, markChatRead, sendReaction } from './messages'
import {
  endSending,
  findLostMessage,
  forgetLostMessage,
  sendChoice,
  sendingNow,
  startSending,
  type Unheard,
} from './sending'

/** The open chat: its thread, the message that is being written, and what went wrong last. */
export function useChat(onPosted: () => void) {
  const auth = useAuth()
  const showing = useShowing()
  const [underWay] = useState(sendingNow)
  const [draft] = useState(() => underWay?.draft ?? newDraft())
  /** None while it loads, or when that failed. */
  const [thread, setThread] = useState<FeedbackMessage[]>()
  const [isSending, setSending] = useState(underWay !== undefined)
  const [isSent, setSent] = useState(false)
  const [error, setError] = useState('')
  const isOpen = useRef(true)
  const sentUrls = useRef<string[]>([])

  useEffect(() => {
    void load()
    if (underWay) void follow(underWay)
    return () => {
      isOpen.current = false
      // What is still on its way is found again by whoever opens the chat next.
      if (sendingNow()?.draft !== draft) releaseUrls(urlsOf(draft.get()))
      releaseUrls(sentUrls.current)
    }
  }, [])

  async function load() {
    // A phone that has just been given its account knows no profile yet, and the count of answers is in there.
    const profile = auth.me ?? quietly(() => auth.reload())
    try {
      const loading = loadChat()
      const [messages, lost] = await Promise.all([loading, findLostMessage(loading)])
      if (!isOpen.current) return
      setThread((mine = []) => [...messages, ...mine.filter(({ id }) => !messages.some((m) => m.id === id))])
      if (lost) tellOfLost(lost)
      forgetLostMessage()
      await profile
      if (messages.some(({ fromDev }) => fromDev)) markChatRead(auth.patchMe)
    } catch {
      if (isOpen.current) setError(translate('err.loadFailed'))
    }
  }

  function tellOfLost(lost: Unheard) {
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
      sentUrls.current.push(...urlsOf(draft.get()))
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
        await openChatFile(file, showing)
      } catch {
        setError(translate('err.loadFailed'))
      }
    },
  }
}

const textOf = (failure: unknown) => (failure instanceof ApiError ? failure.message : translate('err.server'))
