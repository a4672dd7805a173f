/**
 * A line to the family's Home Assistant. Android lets no page speak to a server without encryption, as many homes have:
 * there the shell does.
 */

import { newUuid, platform } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { HomeAssistant } from '../../../core/platform/native/homeAssistant'

export type Hearing = {
  message: (text: string) => void
  error: () => void
  /** Once, whoever has closed it. */
  closed: () => void
}

export type Line = { send: (text: string) => void; close: () => void }

export const needsNativeSocket = (url: string) => /^http:/i.test(url) && platform() === 'android'

/** The address as the family entered it, of the server's websocket. */
export const hassSocketUrl = (url: string) =>
  `${withoutSlash(url).replace(/^http(s?):/i, (_, secure) => (secure ? 'wss:' : 'ws:'))}/api/websocket`

export const withoutSlash = (url: string) => url.replace(/\/+$/, '')

export const openLine = (url: string, on: Hearing): Line =>
  needsNativeSocket(url) ? nativeSocket(url, on) : pageSocket(url, on)

function pageSocket(url: string, on: Hearing): Line {
  const socket = new WebSocket(hassSocketUrl(url))
  socket.onmessage = ({ data }) => on.message(String(data))
  socket.onerror = on.error
  socket.onclose = on.closed
  return { send: (text) => socket.send(text), close: () => socket.close() }
}

function nativeSocket(url: string, on: Hearing): Line {
  const id = newUuid()
  const listening: { remove: () => Promise<void> }[] = []
  let isOver = false

  const stopListening = () => {
    for (const listener of listening.splice(0)) void quietly(() => listener.remove())
  }
  const end = () => {
    if (isOver) return
    isOver = true
    stopListening()
    on.closed()
  }
  const hangUp = () => void quietly(() => HomeAssistant.wsClose({ id }))

  const open = async () => {
    try {
      listening.push(
        await HomeAssistant.addListener('wsMessage', (heard) => {
          if (heard.id === id && !isOver) on.message(heard.text)
        }),
        await HomeAssistant.addListener('wsClosed', (closed) => {
          if (closed.id === id) end()
        }),
      )
      if (!isOver) await HomeAssistant.wsOpen({ url, id })
    } catch {
      if (!isOver) on.error()
      end()
    }
    // Closed while it was being opened: the shell may have heard of the end first.
    if (!isOver) return
    stopListening()
    hangUp()
  }
  void open()

  return {
    send: (text) => void quietly(() => HomeAssistant.wsSend({ id, text })),
    close() {
      hangUp()
      end()
    },
  }
}
