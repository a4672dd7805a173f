import { Hono } from 'hono'
import { done } from './answers.ts'
import type { Desk } from './service.ts'

/** Accounts, the profile, and the small things that the app asks at its start. */
export function accountRoutes({ families }: Desk) {
  const routes = new Hono()

  routes.get('/health', (c) => c.json({ ok: true }))
  routes.get('/flags', (c) => c.json({}))
  routes.get('/min-build', (c) => c.json({ required: false }))
  routes.get('/ota', (c) => c.json({}))

  routes.post('/auth/device', (c) => c.json({ token: families.newToken() }))
  routes.post('/auth/sessions/adopt', (c) => c.json({}))
  routes.post('/auth/logout', done)

  routes.get('/me', (c) => {
    const family = families.signedIn(c.req.raw)
    return c.json({
      user: {
        id: family.id,
        name: null,
        photoUrl: null,
        photoId: null,
        email: null,
        loginEmail: null,
        social: [],
      },
      spaceId: family.id,
      role: 'owner',
      writeUntil: null,
      babies: [],
      features: {},
      shared: false,
      units: null,
      lang: null,
      prefs: null,
      mail: 0,
      review: null,
      ...family.profile,
    })
  })
  routes.delete('/me', (c) => {
    families.forget(families.signedIn(c.req.raw).id)
    return done()
  })
  return routes
}
