/** Something that only this device has. */
export type Loss = {
  what: 'drawings' | 'recordings' | 'messages' | 'changes'
  /** It is sent as soon as there is a connection. */
  isWaiting: boolean
}

/** Going on would cost the family something. A parent has to hear what, and to say so. */
export class WouldLose extends Error {
  constructor(readonly losses: readonly Loss[]) {
    super()
  }
}
