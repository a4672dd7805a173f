/*
 * Registers the routes for accounts: signing in by device, mail code or social token, reading and
 * changing the profile and settings, and keeping the list of children. Handlers find the caller's
 * family through `families.signedIn` and change that object in place, so there is no save step
 * here. The one piece of state that belongs to these routes is `devices`: it is written when a
 * device gets a token and when it asks for `/me`, and the two restore routes read it to decide
 * which accounts that device may return to. Refusals are thrown rather than returned.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import { bodyOf, done, notFound, Refusal } from './answers.ts'
import { CODE_GONE } from './codes.ts'
import { MOST_BABIES } from './diary/merge.ts'
import { type Family, type Identity, moveFamily } from './families.ts'
import { identityIn } from './identities.ts'
import { qrRoutes } from './qrSessions.ts'
import type { Desk } from './service.ts'

/** Accounts, their profile, and what the app asks at its start. */
export function accountRoutes({ families, spaces, flags, codes, qrSessions, now }: Desk) {
  const routes = new Hono()
  /** Accounts used on a device, by the key of the device. */
  const devices = new Map<string, Map<string, number>>()

  // Does nothing without the header. `Map.set` returns the map, so one expression makes the inner
  // map on first use, stores it back and records the time; a later visit overwrites the time of
  // the same family.
  function noteDevice(request: Request, family: Family) {
    const key = request.headers.get('X-Device-Key')
    if (key) devices.set(key, (devices.get(key) ?? new Map()).set(family.id, now()))
  }

  routes.get('/health', (c) => c.json({ ok: true }))
  routes.get('/flags', (c) => c.json(flags))
  routes.get('/min-build', (c) => c.json({ required: false }))
  routes.get('/ota', (c) => c.json({}))

  routes.post('/auth/device', (c) => {
    const token = families.newToken()
    const family = families.byToken(token)
    if (family) noteDevice(c.req.raw, family)
    return c.json({ token })
  })
  routes.post('/auth/device/restore/find', (c) => {
    // `noteDevice` stores nothing without a key, so a request that lacks the header gets an empty
    // map and finds no account.
    const used = devices.get(c.req.header('X-Device-Key') ?? '') ?? new Map<string, number>()
    const found = families.all().flatMap(({ id, cast, stories }) => {
      const seen = used.get(id)
      const heroes = cast.filter(({ kind }) => kind === 'hero').map(({ name }) => name)
      // An empty array makes `flatMap` drop the family. That happens when this device never used
      // it, or when it has neither heroes nor stories; a family with two stories and no hero is
      // still listed, with count 2.
      if (seen === undefined || !(heroes.length || stories.length)) return []
      return [
        { userId: id, lastSeenAt: new Date(seen).toISOString(), stories: { heroes, count: stories.length } },
      ]
    })
    return c.json({ found })
  })
  routes.post('/auth/device/restore', async (c) => {
    const { userId } = await bodyOf(c, z.object({ userId: z.string() }))
    // The id comes from the client, so it is checked again here instead of relying on an earlier
    // `find`. An unknown device yields undefined and is refused like a wrong id.
    if (!devices.get(c.req.header('X-Device-Key') ?? '')?.has(userId))
      throw new Refusal(403, 'Not this device')
    return c.json({ token: families.newToken(userId) })
  })
  routes.post('/auth/sessions/adopt', (c) => {
    families.signedIn(c.req.raw)
    return c.json({ token: families.ownToken(c.req.raw) })
  })
  routes.post('/auth/logout', (c) => {
    // The session must still exist when it is looked up, so this comes before `endSession`.
    families.signedIn(c.req.raw)
    families.endSession(c.req.raw)
    return done()
  })
  routes.route('/auth/qr', qrRoutes({ qrSessions, families }))
  routes.get('/auth/update-offer', (c) => c.json({}))
  routes.post('/auth/update-offer', done)

  const ownerOf = (email: string) => families.all().find(({ loginEmail }) => loginEmail === email)
  routes.post('/me/email/start', async (c) => {
    // Arguments are evaluated from left to right: a malformed address is answered with 400 before
    // the session is looked up.
    codes.mailToAttach((await bodyOf(c, EMAIL)).email, families.signedIn(c.req.raw))
    return done()
  })
  routes.post('/me/email/confirm', async (c) => {
    const family = families.signedIn(c.req.raw)
    // The address comes out of `codes`, not out of this request, so the client can't confirm one
    // address and attach another.
    const email = codes.confirm(family, (await bodyOf(c, CODE)).code)
    // Only who reads an address's mail learns that it has an account.
    const owner = ownerOf(email)
    // Confirming an address that the family already has passes and writes the same value again.
    if (owner && owner !== family) throw new Refusal(409, TAKEN)
    family.loginEmail = email
    return c.json({ loginEmail: email })
  })
  routes.post('/auth/email/login', async (c) => {
    const { email } = await bodyOf(c, EMAIL)
    const family = ownerOf(email)
    if (!family) {
      throw new Refusal(404, { en: 'No account has this address', ru: 'С этим адресом нет учётной записи' })
    }
    // The install goes in with the mail and is given again at `/auth/transfer/claim`, so both
    // requests need the same `X-Install` header.
    codes.mailToLogin(email, family, installOf(c.req.raw))
    return done()
  })
  routes.post('/auth/transfer/claim', async (c) => {
    const { code } = await bodyOf(c, CODE)
    const token = codes.claim(installOf(c.req.raw), code, ({ id }) => families.newToken(id))
    // Whoever logs out at once and types the same code again has used it up.
    if (!families.byToken(token)) throw new Refusal(410, CODE_GONE)
    return c.json({ token })
  })
  routes.post('/auth/social', async (c) => {
    const { provider, idToken } = await bodyOf(c, SOCIAL)
    const identity = identityIn(idToken)
    // One comparison covers two cases: `identityIn` found nothing, or the token is from another
    // provider than the body says.
    if (identity?.provider !== provider) throw new Refusal(400, 'err.socialFailed')
    // A subject only means something within its provider, so both must match.
    const isTheirs = (each: Identity) => each.provider === provider && each.subject === identity.subject
    const known = families.all().find(({ identities }) => identities.some(isTheirs))
    // A known identity leads to its own account, even if the caller is signed in to a different
    // one; nothing is merged here.
    if (known) return c.json({ token: families.newToken(known.id) })
    // For a new identity the caller's present account is kept and gains it. `of` may find nobody,
    // unlike `signedIn`; then `newToken` gets undefined, as if called without an id in
    // `/auth/device`.
    const token = families.newToken(families.of(c.req.raw)?.id)
    families.byToken(token)?.identities.push(identity)
    return c.json({ token })
  })
  routes.post('/stories/adopt', async (c) => {
    const { token } = await bodyOf(c, z.object({ token: z.string() }))
    const from = families.byToken(token)
    const to = families.signedIn(c.req.raw)
    if (!from) throw new Refusal(400, 'Not a token', { code: 'stories.adopt' })
    // The token in the body names the source and the session names the target. Where both are one
    // family there is nothing to move, and the answer is still 204.
    if (from !== to) moveFamily(from, to)
    return done()
  })

  routes.get('/me', (c) => {
    const family = families.signedIn(c.req.raw)
    noteDevice(c.req.raw, family)
    const { id, spaceId, babies, messages, loginEmail, identities, shared, role, profile, settings } = family
    // Two identities of one provider show up as one entry.
    const social = [...new Set(identities.map(({ provider }) => provider))]
    // The order matters: `settings` and `profile` are spread last and replace the defaults above
    // them. After `/me/review-shown`, `review` is a time instead of null, and after
    // `/space/features` the stored switches replace the empty `features`.
    return c.json({
      user: { id, name: null, photoUrl: null, photoId: null, email: loginEmail, loginEmail, social },
      spaceId,
      role,
      writeUntil: null,
      babies,
      features: {},
      shared,
      units: null,
      lang: c.req.header('Accept-Language')?.split(',')[0] ?? null,
      prefs: null,
      mail: messages.filter(({ fromDev, isRead }) => fromDev && !isRead).length,
      review: null,
      ...settings,
      ...profile,
    })
  })
  routes.delete('/me', (c) => {
    families.close(families.signedIn(c.req.raw).id)
    return done()
  })
  routes.post('/me/review-shown', (c) => {
    families.signedIn(c.req.raw).profile.review = new Date(now()).toISOString()
    return c.json({ ms: now(), done: true })
  })
  routes.on(['POST', 'DELETE'], '/me/push/token', done)
  routes.patch('/space/features', async (c) => {
    const { key, on } = await bodyOf(c, z.object({ key: z.string(), on: z.boolean() }))
    const { settings } = families.signedIn(c.req.raw)
    // `Object(undefined)` is an empty object, so the first switch needs no special case. Other
    // switches stay: `{ a: true }` with key `b` off becomes `{ a: true, b: false }`.
    settings.features = { ...Object(settings.features), [key]: on }
    return done()
  })
  routes.get('/space/members', (c) => {
    const { spaceId } = families.signedIn(c.req.raw)
    const members = families.all().filter((family) => family.spaceId === spaceId)
    return c.json(members.map(({ id, role }) => ({ userId: id, name: role })))
  })
  routes.patch('/space/pause', async (c) => {
    const { id, settings } = families.signedIn(c.req.raw)
    const { on } = await bodyOf(c, z.object({ on: z.boolean() }))
    // Pausing twice keeps the first time and the first account. Resuming stores null, so the next
    // pause gets a fresh time.
    settings.pause = on ? (settings.pause ?? { at: new Date(now()).toISOString(), by: id }) : null
    return done()
  })
  routes.patch('/space/day-way', async (c) => {
    const { way } = await bodyOf(c, z.object({ way: z.string() }))
    families.signedIn(c.req.raw).settings.dayWay = way
    return done()
  })
  // Must stay below the routes with fixed names, since Hono takes the first match that answers.
  // Placed above them, it would catch `/space/pause` and store `{ on: true }` as a setting called
  // `on`.
  routes.on(['PATCH', 'PUT'], ['/me/:setting', '/space/:setting'], async (c) => {
    const { profile, settings } = families.signedIn(c.req.raw)
    const kept = c.req.path.includes('/space/') ? settings : profile
    // The names of the stored fields come from the body; `:setting` in the path is not read.
    Object.assign(kept, await bodyOf(c, z.record(z.string(), z.unknown())))
    return done()
  })

  routes.post('/babies', async (c) => {
    // The spread comes after the random id, so an id sent by the app wins. That lets a repeated
    // request be recognised below.
    const baby = { id: crypto.randomUUID(), ...(await bodyOf(c, BABY)) }
    const family = families.signedIn(c.req.raw)
    const { babies } = family
    const known = babies.find(({ id }) => id === baby.id)
    // A repeat gets the child as stored, not as sent. This precedes the limit, so resending the
    // last allowed child is no error.
    if (known) return c.json(known, 201)
    // A late repeat must not bring back a child that was removed.
    if (spaces.of(family).isGone('babies', baby.id)) return done()
    if (babies.length >= MOST_BABIES)
      throw new Refusal(409, 'Three children at most', { code: 'err.babyLimit' })
    babies.push(baby)
    return c.json(baby, 201)
  })
  routes.patch('/babies/:id', async (c) => {
    const baby = families.signedIn(c.req.raw).babies.find(({ id }) => id === c.req.param('id'))
    if (!baby) throw notFound()
    return c.json(Object.assign(baby, await bodyOf(c, z.partial(BABY))))
  })
  routes.delete('/babies/:id', (c) => {
    const family = families.signedIn(c.req.raw)
    const place = family.babies.findIndex(({ id }) => id === c.req.param('id'))
    // Without this check, `splice(-1, 1)` would remove the last child when the id is unknown.
    if (place < 0) throw notFound()
    family.babies.splice(place, 1)
    spaces.of(family).removeBaby(c.req.param('id'), family.id)
    return done()
  })
  return routes
}

const installOf = (request: Request) => request.headers.get('X-Install') ?? ''

const TAKEN = { en: 'This address belongs to another account', ru: 'Этот адрес уже у другой учётной записи' }

const EMAIL = z.object({ email: z.email() })
const CODE = z.object({ code: z.string() })
const SOCIAL = z.object({ provider: z.enum(['apple', 'google']), idToken: z.string() })
/**
 * Loose, so fields not listed here survive the check and are stored; a plain `z.object` would
 * strip them.
 */
const BABY = z.looseObject({
  id: z.optional(z.string()),
  name: z.string(),
  birthDate: z.optional(z.string()),
  sex: z.optional(z.string()),
})
