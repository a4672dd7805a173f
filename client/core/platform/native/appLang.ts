import { registerPlugin } from '@capacitor/core'

/** The language that Android keeps for this app alone. */
type AppLangPlugin = {
  /** Language tags, joined by commas; nothing while the app follows the phone. */
  get: () => Promise<{ tag?: string | null }>
  set: (language: { tag: string }) => Promise<void>
}

export const AppLang = registerPlugin<AppLangPlugin>('AppLang')
