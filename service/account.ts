import { randomInt } from 'node:crypto'
import { Hono } from 'hono'
import * as z from 'zod/mini'
import { bodyOf, done, notFound, Refusal } from './answers.ts'
import { type Family, moveFamily } from './families.ts'
import type { Desk } from './service.ts'

/** Accounts, their profile, and what the app asks at its start. */
export function accountRoutes({ families, flags, codes, onMail, now }: Desk) {
  const routes = new Hono()
  /** Accounts used on a device, by the key of the device. */
  const devices = new Map<string, Map<string, number>>()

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
    const used = devices.get(c.req.header('X-Device-Key') ?? '') ?? new Map<string, number>()
    const found = families.all().flatMap(({ id, cast, stories }) => {
      const seen = used.get(id)
      const heroes = cast.filter(({ kind }) => kind === 'hero').map(({ name }) => name)
      if (seen === undefined || !(heroes.length || stories.length)) return []
      return [
        { userId: id, lastSeenAt: new Date(seen).toISOString(), stories: { heroes, count: stories.length } },
      ]
    })
    return c.json({ found })
  })
  routes.post('/auth/device/restore', async (c) => {
    const { userId } = await bodyOf(c, z.object({ userId: z.string() }))
    if (!devices.get(c.req.header('X-Device-Key') ?? '')?.has(userId))
      throw new Refusal(403, 'Not this device')
    return c.json({ token: families.newToken(userId) })
  })
  routes.post('/auth/sessions/adopt', (c) => c.json({}))
  routes.post('/auth/logout', done)
  routes.get('/auth/update-offer', (c) => c.json({}))
  routes.post('/auth/update-offer', done)

  /** There is no mail here: the terminal shows the code, and tests read it from the service. */
  function sendCode(email: string, family: Family) {
    const code = `${randomInt(100_000, 1_000_000)}`
    codes.set(code, { email, family })
    onMail(email, code)
  }
  function redeem(code: string) {
    const sent = codes.get(code)
    if (!sent) throw new Refusal(400, { en: 'That code didn’t work', ru: 'Код не подошёл' })
    codes.delete(code)
    return sent
  }
  routes.post('/me/email/start', async (c) => {
    sendCode((await bodyOf(c, EMAIL)).email, families.signedIn(c.req.raw))
    return done()
  })
  routes.post('/me/email/confirm', async (c) => {
    const { email = null, family } = redeem((await bodyOf(c, CODE)).code)
    family.loginEmail = email
    return c.json({ loginEmail: email })
  })
  routes.post('/auth/email/login', async (c) => {
    const { email } = await bodyOf(c, EMAIL)
    const family = families.all().find(({ loginEmail }) => loginEmail === email)
    if (!family) {
      throw new Refusal(404, { en: 'No account has this address', ru: 'С этим адресом нет учётной записи' })
    }
    sendCode(email, family)
    return done()
  })
  routes.post('/messages/:id/recovery', (c) => {
    const code = Array.from({ length: 6 }, () => CODE_LETTERS[randomInt(CODE_LETTERS.length)]).join('')
    codes.set(code, { family: families.signedIn(c.req.raw) })
    return c.json({ code })
  })
  routes.post('/auth/transfer/claim', async (c) => {
    const { family } = redeem((await bodyOf(c, CODE)).code)
    return c.json({ token: families.newToken(family.id) })
  })
  routes.post('/stories/adopt', async (c) => {
    const { token } = await bodyOf(c, z.object({ token: z.string() }))
    const from = families.byToken(token)
    const to = families.signedIn(c.req.raw)
    if (!from) throw new Refusal(400, 'Not a token', { code: 'stories.adopt' })
    if (from !== to) moveFamily(from, to)
    return done()
  })

  routes.get('/me', (c) => {
    const family = families.signedIn(c.req.raw)
    noteDevice(c.req.raw, family)
    const { id, babies, messages, loginEmail, profile } = family
    return c.json({
      user: { id, name: null, photoUrl: null, photoId: null, email: loginEmail, loginEmail, social: [] },
      spaceId: id,
      role: 'owner',
      writeUntil: null,
      babies,
      features: {},
      shared: false,
      units: null,
      lang: c.req.header('Accept-Language')?.split(',')[0] ?? null,
      prefs: null,
      mail: messages.filter(({ fromDev, isRead }) => fromDev && !isRead).length,
      review: null,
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
  routes.on(['PATCH', 'PUT'], ['/me/:setting', '/space/:setting'], async (c) => {
    Object.assign(families.signedIn(c.req.raw).profile, await bodyOf(c, z.record(z.string(), z.unknown())))
    return done()
  })

  routes.post('/babies', async (c) => {
    const baby = { id: crypto.randomUUID(), ...(await bodyOf(c, BABY)) }
    families.signedIn(c.req.raw).babies.push(baby)
    return c.json(baby)
  })
  routes.patch('/babies/:id', async (c) => {
    const baby = families.signedIn(c.req.raw).babies.find(({ id }) => id === c.req.param('id'))
    if (!baby) throw notFound()
    return c.json(Object.assign(baby, await bodyOf(c, z.partial(BABY))))
  })
  return routes
}

/** None that look like another. */
const CODE_LETTERS = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789'

const EMAIL = z.object({ email: z.string() })
const CODE = z.object({ code: z.string() })
const BABY = z.looseObject({
  id: z.optional(z.string()),
  name: z.string(),
  birthDate: z.optional(z.string()),
  sex: z.optional(z.string()),
})
