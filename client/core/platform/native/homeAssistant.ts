import { registerPlugin } from '@capacitor/core'

type Listening = { remove: () => Promise<void> }

/**
 * The way to the family's Home Assistant: its token, and sockets to a server at home without encryption, which Android
 * keeps a page from opening. Addresses are as the family entered them; each socket has an id of the page's choice.
 */
type HomeAssistantPlugin = {
  token: (server: { url: string }) => Promise<{ access: string }>
  wsOpen: (socket: { url: string; id: string }) => Promise<void>
  wsSend: (message: { id: string; text: string }) => Promise<void>
  wsClose: (socket: { id: string }) => Promise<void>
  addListener(event: 'wsMessage', heard: (message: { id: string; text: string }) => void): Promise<Listening>
  addListener(event: 'wsClosed', heard: (socket: { id: string }) => void): Promise<Listening>
}

export const HomeAssistant = registerPlugin<HomeAssistantPlugin>('HomeAssistant')
