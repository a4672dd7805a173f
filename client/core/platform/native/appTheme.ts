import { registerPlugin } from '@capacitor/core'

/** What the shell needs to look like the page, also while the page is not yet there. */
export type ShellTheme = {
  mode: string
  bg?: string
  /** How `auto` is decided; absent for the night hours that everybody has at first. */
  autoBy?: 'system' | 'hours'
  nightFrom?: number
  nightTo?: number
}

export const AppTheme = registerPlugin<{ set: (theme: ShellTheme) => Promise<void> }>('AppTheme')
