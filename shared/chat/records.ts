/** What a family and the developers write to each other, as the app and the service exchange it. */

/** A message of the thread. */
export type FeedbackMessage = {
  id: string
  /** Written by the developers, not by the family. */
  fromDev: boolean
  /** May be empty. The developers' texts use a small markup, the family's are plain. */
  text: string
  /** ISO time. */
  at: string
  /** Ids of `/messages/photos/‹id›`. */
  photos?: string[]
  /** Ids of `/messages/videos/‹id›`. */
  videos?: string[]
  /** Each is at `/messages/files/‹id›`. */
  files?: ChatFile[]
  /** The family's answer to a message of the developers, in one emoji. */
  reaction?: string | null
  /** The message that this one answers. */
  replyTo?: string
  /** What the developers put under their words. */
  cards?: FeedbackCards
  /** Object URLs of the photos and the video that this device has just sent; the service knows none. */
  previews?: string[]
  videoPreview?: string
}

export type ChatFile = { id: string; name: string }

/** Things to listen to, tap and answer with. The lists are always there, possibly empty. */
export type FeedbackCards = {
  audio: ChatClip[]
  /** Ids of sounds to fall asleep to. */
  sounds: string[]
  /** Answers that take one tap. */
  choices: string[]
  /** Offer the app's page in the store. */
  rate?: boolean
  /** Offer the way back to an earlier diary. */
  recovery?: { userId: string; epoch: number; expiresAt: string }
}

/** A recording at `/messages/videos/‹id›`. */
export type ChatClip = { id: string; title: string; ms?: number }

/** What the app posts to `/feedback`. */
export type FeedbackPost = {
  /** Chosen by the app and kept for every new try, so that a message arrives once. */
  id: string
  text: string
  /** The build that wrote it. */
  version: string
  platform: 'app' | 'web'
  /** JPEGs as plain base64. */
  photos: string[]
  /** What the upload to `/messages/videos` answered. */
  videos: string[]
  /** What the upload to `/messages/files` answered, under the file's own name. */
  files?: ChatFile[]
  topic?: 'sound' | 'import'
  replyTo?: string
}

export const CHAT_TEXT_MAX = 2_000
/** A shorter text says something only with an attachment, or as an answer. */
export const CHAT_TEXT_MIN = 5
export const CHAT_PHOTOS_MAX = 5
/** Of one photo, in characters of base64. */
export const CHAT_PHOTO_CHARACTERS_MAX = 2_000_000
export const CHAT_FILE_NAME_MAX = 200
/** Of the one video and of the one file, in bytes. */
export const CHAT_MEDIA_MAX_BYTES = 52_428_800

/** What a family can answer the developers with. */
export const REACTION_EMOJIS = ['👍', '❤️', '🙏', '😂', '😮', '😢'] as const
