/** What the diary on this device can do in the service's place. */
type LocalSide = {
  /** Whether the diary keeps answers or writes of this path at all; asked before anything that could wait. */
  covers: (path: string) => boolean
  /** Whether the diary is as new as the service's. */
  ready: () => Promise<boolean>
  read: (path: string) => Promise<Response | undefined>
  /** Applies a write to the diary, as the service would have done it. */
  write: (path: string, init: RequestInit) => Promise<Response | undefined>
  /** Keeps an answer of the service that was asked for at a time of the steady clock. */
  keep: (path: string, answer: unknown, askedAt: number) => Promise<void>
  /** Answers a request in the service's place while the diary lives on this device alone. */
  respond?: (url: string, init: RequestInit) => Promise<Response>
  /** When the dashboard of a child was last loaded from the service, in ms. */
  dashboardAt: (babyId: string) => Promise<number>
  /** A photo that a write names: still to be uploaded, or given up; nothing when there is nothing to wait for. */
  photoState: (photoId: string) => 'waiting' | 'dropped' | undefined
  uploadPhotos: () => Promise<void>
  /** How the diary keeps up with the service, for live diagnostics. */
  syncStatus?: () => Promise<unknown>
  /** Keeps a photo that would have been posted to the path, while the diary lives on this device alone. */
  storePhoto?: (path: string, photo: Blob) => Promise<unknown>
  /** Moves the diary to the account that a sign-in, or a code that it answers with, opens; fails when it stays. */
  moveDiary?: (signIn: () => Promise<string | { token: string }>) => Promise<unknown>
  /** Two diaries are being merged, and no answer has settled it yet. */
  isMerging: () => boolean
  /** A diary is on its way to another account. */
  isMoving: () => boolean
}

/** Nothing, until the diary connects itself. */
export const localSide: LocalSide = {
  covers: () => false,
  ready: async () => false,
  read: async () => undefined,
  write: async () => undefined,
  keep: async () => {},
  dashboardAt: async () => 0,
  photoState: () => undefined,
  uploadPhotos: async () => {},
  isMerging: () => false,
  isMoving: () => false,
}

export const connectLocalSide = (side: Partial<LocalSide>) => Object.assign(localSide, side)
