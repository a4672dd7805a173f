import { registerPlugin } from '@capacitor/core'

export type HapticKind = 'tick' | 'turn' | 'press' | 'party'

/** The home-screen widget and the live activities of the family. */
export type WidgetPlugin = {
  haptic: (touch: { kind: HapticKind }) => Promise<void>
  textScale: () => Promise<{ fontScale: number }>
  sleepStartSaved: (sleep: { sleepId: string }) => Promise<void>
  sleepWakeSaved: (sleep: { sleepId: string }) => Promise<void>
}

export const NuvikaWidget = registerPlugin<WidgetPlugin>('NuvikaWidget')
