/*
 * Serves sounds to fall asleep to. The shelf in the list joins fixed entries, whose noise is
 * computed when their file is asked for, with recordings of families that were accepted. A
 * recording lives in its family's `sounds`; offering it makes it pending, and the family's next
 * look at the list decides on it. Likes are kept apart, by sound id, for as long as the service
 * lives.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import { A_YEAR, bodyOf, done, notFound, Refusal } from './answers.ts'
import type { OwnSound } from './families.ts'
import { publicFile, sendFile } from './files.ts'
import type { Desk } from './service.ts'
import { SAMPLE_RATE, wavFile } from './wav.ts'

/**
 * `softness` goes into `noise` and has to stay below 1: at 1 the scaling there would divide by
 * zero.
 */
type ShelfSound = { id: string; category: string; name: { en: string; ru: string }; softness: number }

const SHELF: ShelfSound[] = [
  {
    id: 'sleqrdwhkwe',
    category: 'nature',
    name: { en: 'Rain at the window', ru: 'Дождь за окном' },
    softness: 0.6,
  },
  { id: 'sezsqczkpel', category: 'home', name: { en: 'Hair dryer', ru: 'Фен' }, softness: 0.85 },
  { id: 'sygfiuymzav', category: 'home', name: { en: 'Dishwasher', ru: 'Посудомойка' }, softness: 0.97 },
  { id: 'squietglowx', category: 'lullaby', name: { en: 'Quiet glow', ru: 'Тихий свет' }, softness: 0.99 },
  {
    id: 'sgrandmahum',
    category: 'parents',
    name: { en: 'Grandma’s hush', ru: 'Бабушкино «шш»' },
    softness: 0.4,
  },
]
const SOUND_SECONDS = 20

/** Newer than the ones that the app has with it. */
const BUILTIN_VERSIONS = { white: 2 }

const OWN_ID = /^s[a-z]{10}$/
const MOST_OWN_SOUNDS = 20
const LARGEST_SOUND_BYTES = 6 * 1024 * 1024

/** A browser finds any name under `localhost` on its own machine. */
const MEDIA_HOSTS = ['silent.localhost', 'page.localhost', 'quick.localhost']

/** Sounds to fall asleep to: a small shelf, and those that a family recorded. */
export function soundRoutes({ families, faults }: Desk) {
  const routes = new Hono()
  const likes = new Map<string, Set<string>>()
  const ownSounds = () => families.all().flatMap(({ sounds }) => [...sounds])
  const likesOf = (id: string, family: string | undefined) => {
    const fans = likes.get(id) ?? new Set()
    return { likes: fans.size, liked: family !== undefined && fans.has(family) }
  }

  /** What is proposed is listened to by the next time that the family looks. */
  function review(sound: OwnSound) {
    // Both are read before the decision below, so the answer that triggers it still says pending.
    // The outcome shows in the next list.
    const { status, reason } = sound
    if (status === 'pending') {
      const isRefused = faults.spoils('/sounds')
      Object.assign(sound, isRefused ? { status: 'rejected', reason: 'personal' } : { status: 'accepted' })
    }
    return { status, reason }
  }

  routes.get('/', (c) => {
    const family = families.of(c.req.raw)
    const lang = c.req.query('lang') === 'ru' ? 'ru' : 'en'
    const { protocol, port } = new URL(c.req.url)
    // Gathered before `review` runs on the family's own sounds, so one accepted in this request
    // reaches the shelf with the next.
    const fromParents = ownSounds().filter(([, { status }]) => status === 'accepted')
    return c.json({
      cdns: MEDIA_HOSTS.map((host) => `${protocol}//${host}:${port}`),
      shelf: [
        ...SHELF.map(({ id, category, name }) => ({
          id,
          category,
          name: name[lang],
          ms: SOUND_SECONDS * 1000,
        })),
        ...fromParents.map(([id, { name, bytes }]) => ({
          id,
          category: 'parents',
          name,
          ms: lengthOf(bytes),
        })),
      ].map((sound) => ({ ...sound, kind: 'ours', format: 'wav', ...likesOf(sound.id, family?.id) })),
      own: [...(family?.sounds ?? [])].map(([id, sound]) => ({
        id,
        name: sound.name,
        ms: lengthOf(sound.bytes),
        ...review(sound),
      })),
    })
  })
  routes.get('/builtin', (c) => c.json(BUILTIN_VERSIONS))
  routes.get('/:id/file', async (c) => {
    const { hostname } = new URL(c.req.url)
    // This promise never settles: the request hangs, as with a host that does not answer.
    if (hostname === 'silent.localhost') return new Promise(() => {})
    // A page with a success status where a sound is expected: a client that goes by the status
    // alone takes it for the sound.
    if (hostname === 'page.localhost') return c.html('<h1>Welcome to our network</h1>')
    const id = c.req.param('id')
    if (id in BUILTIN_VERSIONS) {
      const copy = await publicFile('sounds', `${id}.m4a`)
      if (copy) return sendFile(c.req.raw, copy, 'audio/mp4', A_YEAR)
    }
    const shelved = SHELF.find((sound) => sound.id === id)
    const bytes = shelved ? noise(shelved.softness) : ownSounds().find(([own]) => own === id)?.[1].bytes
    if (!bytes) throw notFound()
    return sendFile(c.req.raw, bytes, 'audio/wav', A_YEAR)
  })
  routes.on(['PUT', 'DELETE'], '/:id/like', (c) => {
    const family = families.signedIn(c.req.raw).id
    const id = c.req.param('id')
    const fans = likes.get(id) ?? new Set()
    if (c.req.method === 'PUT') fans.add(family)
    else fans.delete(family)
    likes.set(id, fans)
    return c.json(likesOf(id, family))
  })
  routes.post('/', async (c) => {
    const { sounds } = families.signedIn(c.req.raw)
    const { id, name, data, offer } = await bodyOf(c, NEW_SOUND)
    const bytes = new Uint8Array(Buffer.from(data, 'base64'))
    // The app sends it again when the answer got lost.
    if (sounds.has(id)) return done()
    // A repeat by the same family has been answered above, so a match here is another family's
    // sound. Ids have to be unique across families, as the file route finds a recording by its id
    // alone.
    if (!OWN_ID.test(id) || ownSounds().some(([other]) => other === id))
      throw new Refusal(400, 'id: not a new one')
    if (bytes.length > LARGEST_SOUND_BYTES) throw new Refusal(400, 'data: too long')
    if (sounds.size >= MOST_OWN_SOUNDS) throw new Refusal(409, 'Too many sounds')
    sounds.set(id, { name, bytes, status: offer ? 'pending' : null, reason: null })
    return done()
  })
  const mine = (request: Request, id: string) => {
    const sound = families.signedIn(request).sounds.get(id)
    if (!sound) throw notFound()
    return sound
  }
  routes.patch('/:id', async (c) => {
    const { offer } = await bodyOf(c, OFFER)
    // Changes the stored sound in place. Withdrawing an accepted one takes it off the shelf;
    // offering a rejected one clears the reason and has it decided anew.
    Object.assign(mine(c.req.raw, c.req.param('id')), { status: offer ? 'pending' : null, reason: null })
    return done()
  })
  routes.delete('/:id', (c) => {
    const isThere = families.signedIn(c.req.raw).sounds.delete(c.req.param('id'))
    if (!isThere) throw notFound()
    return done()
  })
  return routes
}

const NEW_SOUND = z.object({ id: z.string(), name: z.string(), data: z.string(), offer: z.boolean() })
const OFFER = z.object({ offer: z.boolean() })

/**
 * Two bytes a sample. At 16,000 samples a second, for example, that makes 32 bytes per ms, and
 * 64,000 bytes last 2,000 ms.
 */
const BYTES_PER_MS = (SAMPLE_RATE * 2) / 1000
const lengthOf = (bytes: Uint8Array) => Math.round(bytes.length / BYTES_PER_MS)

/** Even noise, the duller the softer. */
function noise(softness: number) {
  let level = 0
  const samples = Int16Array.from({ length: SOUND_SECONDS * SAMPLE_RATE }, () => {
    // Each sample keeps a share of the one before, which dampens the high tones. The samples have
    // to be made in order, as `level` carries over.
    level = softness * level + (1 - softness) * (Math.random() * 2 - 1)
    // Smoothing also makes the noise quieter, on average by this root, so dividing by it brings
    // every softness to about the same loudness. At 0.6 the root is √(0.4 / 1.6) = 0.5, and the
    // level is doubled.
    return (level / Math.sqrt((1 - softness) / (1 + softness))) * 4000
  })
  return wavFile(samples)
}
