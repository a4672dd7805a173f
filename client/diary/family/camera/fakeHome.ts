/** A Home Assistant for tests, at the other end of whatever websocket a page opens to it. */

import { recordOf } from '../../../core/platform/outside'

type Message = Record<string, unknown>
export type Say = (message: Message) => void

type Home = {
  /** What it says to a command; an error makes the command fail. */
  answer: (command: Message, say: Say) => unknown
  /** The token that opens it; without one it says nothing at all. */
  token?: string
}

export function createHome(home: Home) {
  /** Lines that are open, and all that there ever were. */
  const open = new Set<FakeSocket>()
  const commands: Message[] = []
  let calls = 0

  async function hear(message: Message, say: Say, hangUp: () => void) {
    if (message.type === 'auth') {
      const isKnown = message.access_token === home.token
      say({ type: isKnown ? 'auth_ok' : 'auth_invalid' })
      if (!isKnown) hangUp()
      return
    }
    commands.push(message)
    const { id } = message
    const sayEvent: Say = (event) => say({ type: 'event', id, event })
    try {
      const result = await home.answer(message, sayEvent)
      say({ type: 'result', id, success: true, result })
    } catch (error) {
      say({ type: 'result', id, success: false, error: { message: String(error) } })
    }
  }

  class FakeSocket {
    onmessage?: (event: { data: string }) => void
    onclose?: () => void

    constructor(readonly url: string) {
      calls++
      open.add(this)
      if (home.token) queueMicrotask(() => this.say({ type: 'auth_required' }))
    }
    say(message: Message) {
      if (open.has(this)) this.onmessage?.({ data: JSON.stringify(message) })
    }
    send(text: string) {
      void hear(
        recordOf(JSON.parse(text)),
        (message) => this.say(message),
        () => this.close(),
      )
    }
    close() {
      if (open.delete(this)) queueMicrotask(() => this.onclose?.())
    }
  }

  return {
    home,
    commands,
    Socket: FakeSocket,
    calls: () => calls,
    isOpen: () => open.size > 0,
    /** As when the server starts anew. */
    hangUp() {
      for (const socket of open) socket.close()
    },
  }
}
