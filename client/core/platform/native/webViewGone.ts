import { registerPlugin } from '@capacitor/core'

/** Whether the system took the web view away since the last run, and how. */
type WebViewGonePlugin = {
  take: () => Promise<{ gone: boolean; didCrash: boolean; visible: boolean }>
}

export const WebViewGone = registerPlugin<WebViewGonePlugin>('WebViewGone')
