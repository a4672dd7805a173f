import { Hono } from 'hono'
import * as z from 'zod/mini'
import { A_YEAR, bodyOf, done, notFound } from './answers.ts'
import { sendFile } from './files.ts'
import type { Desk } from './service.ts'
import { SAMPLE_RATE, wavFile } from './wav.ts'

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
]
const SOUND_SECONDS = 20

/** Sounds to fall asleep to: a small shelf, and those that a family recorded. */
export function soundRoutes({ families }: Desk) {
  const routes = new Hono()
  const likes = new Map<string, Set<string>>()
  const ownSounds = new Map<
    string,
    { family: string; name: string; bytes: Uint8Array<ArrayBuffer>; offer: boolean }
  >()
  const likesOf = (id: string, family: string | undefined) => {
    const fans = likes.get(id) ?? new Set()
    return { likes: fans.size, liked: family !== undefined && fans.has(family) }
  }

  routes.get('/', (c) => {
    const family = families.of(c.req.raw)?.id
    const lang = c.req.query('lang') === 'ru' ? 'ru' : 'en'
    return c.json({
      shelf: SHELF.map(({ id, category, name }) => ({
        id,
        kind: 'ours',
        category,
        name: name[lang],
        ms: SOUND_SECONDS * 1000,
        format: 'wav',
        ...likesOf(id, family),
      })),
      own: [...ownSounds].flatMap(([id, { name, bytes, offer, ...sound }]) =>
        sound.family === family
          ? [{ id, name, ms: lengthOf(bytes), status: offer ? 'pending' : null, reason: null }]
          : [],
      ),
    })
  })
  routes.get('/builtin', (c) => c.json({}))
  routes.get('/:id/file', (c) => {
    const id = c.req.param('id')
    const shelved = SHELF.find((sound) => sound.id === id)
    const bytes = shelved ? noise(shelved.softness) : ownSounds.get(id)?.bytes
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
    const family = families.signedIn(c.req.raw).id
    const { id, name, data, offer } = await bodyOf(c, NEW_SOUND)
    ownSounds.set(id, { family, name, offer, bytes: new Uint8Array(Buffer.from(data, 'base64')) })
    return done()
  })
  const mine = (request: Request, id: string) => {
    const sound = ownSounds.get(id)
    if (sound?.family !== families.signedIn(request).id) throw notFound()
    return sound
  }
  routes.patch('/:id', async (c) => {
    mine(c.req.raw, c.req.param('id')).offer = (await bodyOf(c, OFFER)).offer
    return done()
  })
  routes.delete('/:id', (c) => {
    mine(c.req.raw, c.req.param('id'))
    ownSounds.delete(c.req.param('id'))
    return done()
  })
  return routes
}

const NEW_SOUND = z.object({ id: z.string(), name: z.string(), data: z.string(), offer: z.boolean() })
const OFFER = z.object({ offer: z.boolean() })

const BYTES_PER_MS = (SAMPLE_RATE * 2) / 1000
const lengthOf = (bytes: Uint8Array) => Math.round(bytes.length / BYTES_PER_MS)

/** Even noise, the duller the softer. */
function noise(softness: number) {
  let level = 0
  const samples = Int16Array.from({ length: SOUND_SECONDS * SAMPLE_RATE }, () => {
    level = softness * level + (1 - softness) * (Math.random() * 2 - 1)
    return (level / Math.sqrt((1 - softness) / (1 + softness))) * 4000
  })
  return wavFile(samples)
}
