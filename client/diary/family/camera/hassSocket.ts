/** Speaks with the family's Home Assistant: commands, their answers, and events. No error tells an address or a token. */

import { quietly } from '../../../core/platform/jobs'
import { parseJson, recordOf } from '../../../core/platform/outside'
import { type Hearing, type Line, openLine } from './sockets'

const OPEN_LIMIT_MS = 10_000

/** Why the server didn't do it; with the code `auth`, the token was refused. */
export class HassError extends Error {
  constructor(
    message: string,
    readonly code?: string,
  ) {
    super(message)
  }
}

type Message = { type: string; [field: string]: unknown }

export type HassSocket = {
  /** Answers with what the server says to a command. */
  call: (message: Message) => Promise<unknown>
  /** Hands on the events that a command brings; answers the id to end that with. */
  subscribe: (message: Message, handler: (event: unknown) => void) => Promise<number>
  unsubscribe: (id: number) => void
  /** Closes the line, without a word to `closed`. */
  close: () => void
}

/** `closed` hears when a line that was open has ended by itself. */
export function openHassSocket(url: string, token: string, closed: () => void): Promise<HassSocket> {
  return new Promise((resolve, reject) => {
    let client: Client | undefined
    const fail = (error: HassError) => {
      clearTimeout(timer)
      reject(error)
    }
    const giveUp = (error: HassError) => {
      fail(error)
      line?.close()
    }
    const timer = setTimeout(() => giveUp(new HassError('timeout')), OPEN_LIMIT_MS)

    const greet = (message: Record<string, unknown>) => {
      if (message.type === 'auth_required') line?.send(JSON.stringify({ type: 'auth', access_token: token }))
      if (message.type === 'auth_invalid') giveUp(new HassError('auth', 'auth'))
      if (message.type !== 'auth_ok' || !line) return
      clearTimeout(timer)
      client = createClient(line, closed)
      resolve(client.socket)
    }

    const line = lineTo(url, {
      message(text) {
        const message = recordOf(parseJson(text))
        if (client) client.hear(message)
        else greet(message)
      },
      error: () => fail(new HassError('ws')),
      closed() {
        fail(new HassError('ws'))
        client?.end()
      },
    })
    if (!line) fail(new HassError('ws'))
  })
}

/** A browser repeats an address that it can't read. */
function lineTo(url: string, on: Hearing): Line | undefined {
  try {
    return openLine(url, on)
  } catch {
    return undefined
  }
}

type Waiting = { resolve: (result: unknown) => void; reject: (error: HassError) => void }
type Client = { socket: HassSocket; hear: (message: Record<string, unknown>) => void; end: () => void }

function createClient(line: Line, closed: () => void): Client {
  const waiting = new Map<unknown, Waiting>()
  const handlers = new Map<unknown, (event: unknown) => void>()
  let lastId = 0
  let isOver = false
  let whenClosed: (() => void) | undefined = closed

  const call = (message: Message) =>
    new Promise<unknown>((resolve, reject) => {
      if (isOver) return reject(new HassError('closed'))
      lastId++
      waiting.set(lastId, { resolve, reject })
      line.send(JSON.stringify({ ...message, id: lastId }))
    })

  return {
    socket: {
      call,
      async subscribe(message, handler) {
        // The first event may come before the answer.
        const id = lastId + 1
        handlers.set(id, handler)
        try {
          await call(message)
          return id
        } catch (error) {
          handlers.delete(id)
          throw error
        }
      },
      unsubscribe(id) {
        if (handlers.delete(id)) void quietly(() => call({ type: 'unsubscribe_events', subscription: id }))
      },
      close() {
        whenClosed = undefined
        line.close()
      },
    },
    hear({ type, id, event, success, result, error }) {
      if (type === 'event') handlers.get(id)?.(event)
      if (type !== 'result') return
      const asked = waiting.get(id)
      waiting.delete(id)
      if (success === true) return asked?.resolve(result)
      const { message, code } = recordOf(error)
      asked?.reject(
        new HassError(
          typeof message === 'string' ? message : 'ha',
          typeof code === 'string' ? code : undefined,
        ),
      )
    },
    end() {
      isOver = true
      for (const { reject } of waiting.values()) reject(new HassError('closed'))
      waiting.clear()
      whenClosed?.()
    },
  }
}
