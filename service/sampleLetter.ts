/*
 * Builds a letter from the developers with just the enclosures asked for. Photos, films, files and
 * sounds are first kept in `pictures`, and the letter carries the versions that come back, so they
 * can be fetched later. Enclosures that were not asked for stay as empty lists, `false` or
 * `undefined`.
 */
import { DAY_MS } from '../client/core/platform/spans.ts'
import type { FeedbackCards, FeedbackMessage } from '../shared/chat/records.ts'
import { libraryFile } from './files.ts'
import { chime } from './musicBox.ts'
import type { Desk } from './service.ts'

/** A letter of the developers with their markup, to try the chat with. */
export const SAMPLE_TEXT = `**Good evening!** Thank you for writing to us.

- The new voices are in the app
- More about them: https://fenwyn.test/voices.

| Voice | From age |
| --- | --- |
| Grandma | 2 |
| Number Nine | 4 |`

/** What a letter can bring along. */
export const ENCLOSURES = [
  'photo',
  'video',
  'file',
  'clips',
  'sounds',
  'answers',
  'rate',
  'recovery',
] as const
export type Enclosure = (typeof ENCLOSURES)[number]

/** A letter with the enclosures asked for; `formerAccount` is what a recovery leads back to. */
export async function sampleLetter(
  { pictures, now }: Pick<Desk, 'pictures' | 'now'>,
  {
    text = SAMPLE_TEXT,
    enclosures,
    formerAccount,
  }: { text?: string; enclosures: Enclosure[]; formerAccount: string },
): Promise<
  Pick<FeedbackMessage, 'text' | 'photos' | 'videos' | 'files'> & { cards: Partial<FeedbackCards> }
> {
  const has = (enclosure: Enclosure) => enclosures.includes(enclosure)
  // The check comes first, so nothing is kept for a letter without a photo. A missing library file
  // gives `undefined`, and the letter then goes without it.
  const photo = has('photo') && (await pictures.keepArt('mitten'))
  const film = has('video') && (await libraryFile('.', 'video.mp4'))
  // Each call keeps another sound under a new version, so it is called only once clips are known
  // to be wanted.
  const clip = (title: string) => ({
    id: pictures.keep({ bytes: chime(title), type: 'audio/wav' }),
    title,
    ms: 1400,
  })
  const note = { bytes: new TextEncoder().encode('Sleep well.'), type: 'text/plain' }
  // Counts from the service's own clock, so a test that moves the time moves this too.
  const expiresAt = new Date(now() + DAY_MS).toISOString()
  return {
    text,
    photos: photo ? [photo] : [],
    videos: film ? [pictures.keep({ bytes: film, type: 'video/mp4' })] : [],
    files: has('file') ? [{ id: pictures.keep(note), name: 'Good night.txt' }] : [],
    cards: {
      audio: has('clips') ? [clip('Grandma'), clip('Number Nine')] : [],
      sounds: has('sounds') ? ['squietglowx', 'sleqrdwhkwe'] : [],
      choices: has('answers') ? ['Much better', 'The same', 'Not yet'] : [],
      rate: has('rate'),
      recovery: has('recovery') ? { userId: formerAccount, epoch: 1, expiresAt } : undefined,
    },
  }
}
