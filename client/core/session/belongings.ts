/** What an app of the family keeps in an account beside the diary. Nothing, until the app connects itself. */
export const belongings = {
  /** Brings it along from one session's account to another's. */
  move: async (_from: string, _to: string): Promise<void> => {},
  /** The family is in the other account now; what still comes to the old one has to follow. */
  moved: async (_from: string, _to: string): Promise<void> => {},
}

export const connectBelongings = (own: typeof belongings) => Object.assign(belongings, own)
