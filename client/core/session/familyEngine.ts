/** What the family diary does beside its screens: reminders, widgets, cameras, videos. Nothing, until it connects itself. */
export const familyEngine = {
  /** Whether a video waits to be uploaded that only this device has. */
  hasVideos: async (): Promise<boolean> => false,
  /** Ends all that is under way for the family, and leaves nothing of it on this device. */
  forgetFamily: async (): Promise<void> => {},
}

export const connectFamilyEngine = (own: Partial<typeof familyEngine>) => Object.assign(familyEngine, own)
