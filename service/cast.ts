/*
 * Keeps the family's cast: its members, their portraits and voice samples, and copies of heroes
 * from library tales and worlds. Routes for one member go through `memberOf`, which looks only in
 * the caller's own cast, and then change that object in place. An ask token leads through the
 * shared `asks` map to the same object, so a sample given by someone without a session appears in
 * the cast at once. Library heroes arrive through `take`, which notes their origin in
 * `family.taken`; deleting a member clears that note.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import type { CastMember, TaleHero } from '../shared/stories/records.ts'
import { A_YEAR, bodyOf, done, notFound, Refusal } from './answers.ts'
import type { Family } from './families.ts'
import { sendFile } from './files.ts'
import { libraryStory, roleOf, worldOf } from './library.ts'
import { artFile, faceOf } from './pictures.ts'
import type { Desk } from './service.ts'

const MOST_TALES = 40
/**
 * Base64 writes three bytes as four letters, so 8,000,000 bytes need 10,666,667 letters, rounded
 * up; with the 4 added the limit is 10,666,671.
 */
const MAX_SAMPLE_LETTERS = Math.ceil((8_000_000 * 4) / 3) + 4

/** The family's heroes and places, their portraits and their own voices. */
export function castRoutes({ families, asks, pictures, make, faults }: Desk) {
  const routes = new Hono()

  routes.get('/cast', (c) => c.json(families.signedIn(c.req.raw).cast))
  routes.post('/cast', async (c) => {
    const family = families.signedIn(c.req.raw)
    const { likes, ...fields } = await bodyOf(c, NEW_MEMBER)
    // `likes` may be missing or null in the request but is stored as a list.
    const member: CastMember = { ...fields, likes: likes ?? [], id: crypto.randomUUID() }
    family.cast.push(member)
    return c.json(member)
  })
  routes.post('/cast/from-diary', (c) => {
    const family = families.signedIn(c.req.raw)
    const known = new Set(family.cast.map(({ name }) => name))
    // Children are matched to the cast by name alone, so a second call adds nobody, and a renamed
    // child counts as new.
    const added = family.babies.filter(({ name }) => !known.has(name))
    for (const { name, birthDate, sex } of added) {
      // Only `m` gives a boy; a missing `sex` gives a girl.
      const role = sex === 'm' ? 'boy' : 'girl'
      family.cast.push({ id: crypto.randomUUID(), kind: 'hero', role, name, born: birthDate, likes: [] })
    }
    return c.json({ added: added.length })
  })
  routes.patch('/cast/:id', async (c) => {
    const member = memberOf(families.signedIn(c.req.raw), c.req.param('id'))
    const { likes, ...fields } = await bodyOf(c, z.partial(NEW_MEMBER))
    // Missing `likes` leave the stored list alone, because `Object.assign` ignores `false`; null
    // empties it. The object itself must stay the same one, as `askOf` compares by identity.
    return c.json(Object.assign(member, fields, likes !== undefined && { likes: likes ?? [] }))
  })
  routes.delete('/cast/:id', (c) => {
    const family = families.signedIn(c.req.raw)
    const { id } = memberOf(family, c.req.param('id'))
    family.cast = family.cast.filter((member) => member.id !== id)
    // Forgets where the copy came from, so `taken` doesn't keep the id of a deleted member. A Map
    // may lose entries while it is being walked.
    for (const [origin, copy] of family.taken) if (copy === id) family.taken.delete(origin)
    return done()
  })

  routes.post('/cast/:id/portrait', async (c) => {
    const member = memberOf(families.signedIn(c.req.raw), c.req.param('id'))
    const { photo } = await bodyOf(c, PORTRAIT)
    await make()
    // Refusing before the assignment leaves the former portrait in place.
    if (faults.spoils('/stories/cast')) throw new Refusal(409, 'No portrait', { code: 'stories.portraits' })
    // With a photo the upload becomes the portrait; without one, a picture is picked by `faceOf`.
    member.portrait = photo
      ? pictures.keepUpload(photo, 'image/jpeg')
      : await pictures.keepArt(faceOf(member))
    return c.json(member)
  })
  routes.get('/cast/:id/portrait', (c) => {
    const picture = pictures.get(c.req.query('f'))
    if (!picture) throw notFound()
    return sendFile(c.req.raw, picture.bytes, picture.type, A_YEAR)
  })

  routes.put('/cast/:id/sample', async (c) => {
    const member = memberOf(families.signedIn(c.req.raw), c.req.param('id'))
    // Called for its check alone: the recording is not kept, and the member only gets a flag. A
    // body without consent or above the size limit throws here, before the flag is set.
    await bodyOf(c, SAMPLE, 'stories.sample')
    return c.json(Object.assign(member, { sample: true }))
  })
  routes.delete('/cast/:id/sample', (c) => {
    delete memberOf(families.signedIn(c.req.raw), c.req.param('id')).sample
    return done()
  })

  routes.post('/cast/:id/ask', (c) => {
    const family = families.signedIn(c.req.raw)
    const member = memberOf(family, c.req.param('id'))
    member.asked = true
    const token = crypto.randomUUID()
    // Holds the live family and member, not copies. Asking again makes another token, and the
    // earlier one stays in the map.
    asks.set(token, { family, member, isDone: false })
    return c.json({ token })
  })
  const askOf = (token: string) => {
    const ask = asks.get(token)
    // Covers an unknown token and a member deleted since. `family.cast` is read afresh because
    // deleting replaces the array.
    if (!ask?.family.cast.includes(ask.member)) throw notFound()
    return ask
  }
  routes.get('/ask/:token', (c) => {
    // No session is needed here or in the sample route below; the token alone finds the member.
    const { family, member, isDone } = askOf(c.req.param('token'))
    const kids = family.cast.filter(({ role }) => role === 'girl' || role === 'boy').map(({ name }) => name)
    return c.json({ name: member.name, kids, done: isDone })
  })
  routes.put('/ask/:token/sample', async (c) => {
    const ask = askOf(c.req.param('token'))
    await bodyOf(c, SAMPLE, 'stories.sample')
    ask.isDone = true
    ask.member.sample = true
    return done()
  })

  routes.get('/heroes', async (c) => {
    // Each id loads a tale, so the number is capped; ids after the fortieth are dropped without an
    // error.
    const ids = (c.req.query('ids') ?? '').split(',').slice(0, MOST_TALES)
    const tales = await Promise.all(ids.map(async (id) => [id, await heroesOf(id)] as const))
    // An unknown tale has no heroes and is left out of the answer rather than sent as an empty
    // list.
    return c.json(Object.fromEntries(tales.filter(([, heroes]) => heroes.length)))
  })
  routes.post('/:storyId/heroes/:heroId', async (c) => {
    const { storyId, heroId } = c.req.param()
    const hero = (await heroesOf(storyId)).find(({ id }) => id === heroId)
    if (!hero) throw notFound()
    const { name, role, portrait } = hero
    return c.json(await take(families.signedIn(c.req.raw), hero, { name, role, portrait, tale: storyId }))
  })
  routes.post('/worlds/:worldId/cast/:castId', async (c) => {
    const { worldId, castId } = c.req.param()
    const { lang } = await bodyOf(c, LANGUAGE)
    const hero = (await worldOf(worldId, lang))?.cast.find(({ id }) => id === castId)
    if (!hero) throw notFound()
    const { kind, name, traits, voice, portrait } = hero
    // Places get no role.
    const role = kind === 'hero' ? await roleOf(castId) : undefined
    // `kind` is passed on because a world's cast can hold places, while `take` assumes a hero when
    // none is given.
    const copy = { kind, role, name, traits, voice, portrait, world: worldId }
    const { id } = await take(families.signedIn(c.req.raw), hero, copy)
    return c.json({ id })
  })

  /** Copies a hero into the family's cast, once. */
  async function take(family: Family, hero: { id: string }, copy: Partial<CastMember> & { name: string }) {
    // The source is part of the key: hero `fox` of world `w1` is `w1/fox`, so a `fox` from tale
    // `t1` becomes a separate member.
    const origin = `${copy.world ?? copy.tale}/${hero.id}`
    // An origin never taken gives undefined, which matches no member. Neither does the id of a
    // deleted copy, so the hero can be taken again.
    const known = family.cast.find(({ id }) => id === family.taken.get(origin))
    if (known) return known
    const portrait = copy.portrait && (await pictures.keepArt(copy.portrait))
    // Order matters: the copy may replace the default kind, while the kept portrait and the new id
    // replace whatever the copy holds.
    const member: CastMember = { kind: 'hero', ...copy, portrait, id: crypto.randomUUID() }
    family.cast.push(member)
    family.taken.set(origin, member.id)
    return member
  }
  return routes
}

function memberOf(family: Family, id: string) {
  const member = family.cast.find((each) => each.id === id)
  if (!member) throw notFound()
  return member
}

/** The heroes of a library tale; some of them have a portrait. */
export async function heroesOf(storyId: string): Promise<TaleHero[]> {
  // An unknown tale and one without a cast both give an empty list.
  const heroes = (await libraryStory(storyId))?.cast?.filter(({ kind }) => kind === 'hero') ?? []
  return Promise.all(
    heroes.map(async ({ id, name }) => {
      const portrait = `face-${id}`
      const hero = { id, name, role: await roleOf(id) }
      // The portrait is named only if its art exists, so `take` isn't sent to keep a missing
      // picture.
      return (await artFile(portrait)) ? { ...hero, portrait } : hero
    }),
  )
}

/**
 * Null is allowed besides a missing value, so a PATCH can clear a text as well as leave it.
 */
const maybeText = z.nullish(z.string())

const NEW_MEMBER = z.object({
  kind: z.enum(['hero', 'place']),
  name: z.string(),
  role: maybeText,
  traits: maybeText,
  look: maybeText,
  born: maybeText,
  voice: maybeText,
  likes: z.nullish(z.array(z.string())),
})
const PORTRAIT = z.object({ photo: z.optional(z.string()) })
const LANGUAGE = z.object({ lang: z.string() })
const SAMPLE = z.object({
  data: z.string().check(z.minLength(1), z.maxLength(MAX_SAMPLE_LETTERS)),
  consent: z.literal(true),
  text: z.optional(z.string()),
  lang: z.optional(z.string()),
})
