import { Capacitor, registerPlugin } from '@capacitor/core'

type PrintPlugin = {
  /** Opens the system's print dialog with a PDF in base64; `done` when the dialog came. */
  print: (document: { pdf: string; name: string }) => Promise<{ done: boolean }>
}

export const Print = registerPlugin<PrintPlugin>('Print')

export const canPrint = () => Capacitor.isPluginAvailable('Print')
