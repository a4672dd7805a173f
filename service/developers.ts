import type { FeedbackCards, FeedbackMessage } from '../shared/chat/records.ts'
import type { Desk } from './service.ts'

/** What is written, with the cards that it has; the lists of the others stay empty. */
type Letter = Partial<Omit<FeedbackMessage, 'id' | 'fromDev' | 'cards'>> & { cards?: Partial<FeedbackCards> }

/** The other end of the support chat. */
export function developersOf({ families, pictures, now }: Desk) {
  return {
    /** Writes to an account, or to all that there are. */
    write({ cards, ...letter }: Letter, account?: string) {
      for (const { id, messages } of families.all()) {
        if (account && account !== id) continue
        messages.push({
          id: crypto.randomUUID(),
          fromDev: true,
          text: '',
          at: new Date(now()).toISOString(),
          ...letter,
          cards: cards && { audio: [], sounds: [], choices: [], rate: false, ...cards },
        })
      }
    },
    /** The id under which a message can hold a photo, video, clip or file. */
    attach: (bytes: Uint8Array<ArrayBuffer>, type: string) => pictures.keep({ bytes, type }),
  }
}
