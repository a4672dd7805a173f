/** What the preview frame and the page around it tell each other, in window messages. */

import type { Story } from '../../../../shared/stories/records'
import { isRecord, listOf, recordOf, stringsOf, textFieldsOf } from '../../../core/platform/outside'
import { storyOf } from '../content/answers'
import { isVoice, type SharedVoice } from './sharedStory'

type Side = 'top' | 'right' | 'bottom' | 'left'
export type Insets = Record<Side, number>
export type Files = Record<string, Blob>

/**
 * The shape of `v` depends on `op`, and `playerMessageOf` checks it accordingly, so the tracker
 * can assign it without testing its type again.
 */
export type PlayerOrder =
  { op: 'volume' | 'rate' | 'seek'; v: number } | { op: 'loop'; v: boolean } | { op: 'pause' | 'toggle' }

export type ShownStory = {
  story: Story
  voices: (SharedVoice & { stale?: boolean })[]
  files: Files
  /** Paths of the page's own origin, by asset key. */
  urls: Record<string, string>
  /** The host is the page of a shared story, not the console. */
  shared: boolean
  /** What did not come in a message may be loaded from its public address. */
  publicMedia: boolean
  inlineControls: boolean
  langs: string[]
  hd: boolean
  /** The segment at which a book opens. */
  at?: number
  /** The scene of a play story to go to. */
  play?: { n: number; at: number }
}

export type HostMessage =
  | { type: 'device'; insets: Partial<Insets> | null }
  | { type: 'theme'; mode: 'light' | 'dark' | null }
  | { type: 'hd'; hd: boolean }
  | { type: 'share-ui'; inlineControls: boolean; langs: string[] }
  | ({ type: 'story' } & ShownStory)
  | { type: 'files'; files: Files }
  | { type: 'audio'; id: string; blob: Blob | null }
  | ({ type: 'player' } & PlayerOrder)

/** What a host sends; an absent field has its default. */
export type HostDraft =
  | Exclude<HostMessage, { type: 'story' | 'share-ui' }>
  | { type: 'share-ui'; inlineControls: boolean; langs?: string[] }
  | ({ type: 'story' } & Pick<ShownStory, 'story' | 'voices' | 'files' | 'shared'> & Partial<ShownStory>)

/**
 * A type that begins with `share-` is posted by `tellHost` to the page's own origin only, and any
 * other to whichever host embeds the frame. The prefix of a new message therefore decides who can
 * read it.
 */
export type FrameMessage =
  | { type: 'preview-ready' | 'preview-shown' | 'preview-close' }
  | { type: 'preview-theme'; theme: string }
  | { type: 'preview-key'; n: number }
  | { type: 'need-audio'; id: string }
  | { type: 'sound'; key: string | null; playing: boolean; at: number; len: number }
  | { type: 'share-theme'; mode: 'light' | 'dark' }
  | { type: 'share-hd'; hd: boolean }
  | { type: 'share-lang'; lang: string }

/** The message that a host sent; nothing for any other. */
export function hostMessageOf(data: unknown): HostMessage | undefined {
  const sent = recordOf(data)
  switch (sent.type) {
    case 'device':
      // Anything but a record becomes null, and null makes `setInsets` remove all the insets.
      return { type: 'device', insets: isRecord(sent.insets) ? insetsOf(sent.insets) : null }
    case 'theme':
      return { type: 'theme', mode: sent.mode === 'light' || sent.mode === 'dark' ? sent.mode : null }
    case 'hd':
      return { type: 'hd', hd: sent.hd === true }
    case 'share-ui':
      return {
        type: 'share-ui',
        inlineControls: sent.inlineControls === true,
        langs: stringsOf(sent.langs),
      }
    case 'story':
      return storyMessageOf(sent)
    case 'files':
      return { type: 'files', files: filesOf(sent.files) }
    case 'audio':
      // Without an id there is no voice whose waiting players could be released, so the message is
      // dropped.
      if (typeof sent.id !== 'string') return undefined
      // A missing sound is still passed on: null marks the voice as silent, and `findSound` then
      // fails instead of waiting on.
      return { type: 'audio', id: sent.id, blob: sent.blob instanceof Blob ? sent.blob : null }
    case 'player':
      return playerMessageOf(sent)
    default:
      return undefined
  }
}

function storyMessageOf(sent: Record<string, unknown>): HostMessage | undefined {
  const story = storyOf(sent.story)
  // A story that can't be read drops the whole message, so its files aren't taken either and no
  // `preview-shown` goes back.
  if (!story) return undefined
  const shared = sent.shared === true
  // Both numbers are needed: `{ n: 2 }` without `at` leaves `play` undefined.
  const { n, at } = recordOf(sent.play)
  // Flags count only when they are exactly true. `hd` differs: if it isn't a boolean it follows
  // `shared`, so a shared story starts in fine quality and one from the console doesn't, while an
  // explicit false stays false.
  return {
    type: 'story',
    story,
    voices: listOf(sent.voices).filter(isVoice),
    files: filesOf(sent.files),
    urls: textFieldsOf(sent.urls),
    shared,
    publicMedia: sent.publicMedia === true,
    inlineControls: sent.inlineControls === true,
    langs: stringsOf(sent.langs),
    hd: typeof sent.hd === 'boolean' ? sent.hd : shared,
    at: typeof sent.at === 'number' ? sent.at : undefined,
    play: typeof n === 'number' && typeof at === 'number' ? { n, at } : undefined,
  }
}

function playerMessageOf({ op, v }: Record<string, unknown>): HostMessage | undefined {
  if (op === 'pause' || op === 'toggle') return { type: 'player', op }
  if (op === 'loop') return { type: 'player', op, v: v === true }
  // A media element throws when its volume, rate or position is set to NaN or Infinity, so such
  // orders end here. The range isn't checked: a volume of 3 passes and is clamped to 1 by the
  // tracker.
  const isNumber = typeof v === 'number' && Number.isFinite(v)
  if ((op === 'volume' || op === 'rate' || op === 'seek') && isNumber) return { type: 'player', op, v }
  return undefined
}

/**
 * A side without a number is left out rather than set to 0, and `setInsets` leaves such a side as
 * it was: `{ top: 59, left: 'x' }` gives `{ top: 59 }`.
 */
const insetsOf = (sent: Record<string, unknown>): Partial<Insets> =>
  Object.fromEntries(
    (['top', 'right', 'bottom', 'left'] as const).flatMap((side) =>
      typeof sent[side] === 'number' ? [[side, sent[side]]] : [],
    ),
  )

/**
 * Entries that aren't blobs are dropped one by one, as `URL.createObjectURL` would throw on them
 * later; the rest of the message survives.
 */
const filesOf = (sent: unknown): Files =>
  Object.fromEntries(
    Object.entries(recordOf(sent)).filter((entry): entry is [string, Blob] => entry[1] instanceof Blob),
  )
