import { randomInt } from 'node:crypto'
import { Hono } from 'hono'
import * as z from 'zod/mini'
import { bodyOf, done, Refusal } from './answers.ts'
import type { Families, Family } from './families.ts'

/** Whose login a code opens, when the person in front of it should say whether that is them. */
export type Who = { name: string; family: string[] }

type QrSession = {
  /** What the phone was given. Whoever scans the code knows only the id. */
  keys: z.infer<typeof KEYS>
  startedAt: number
  approved?: { family: Family; who?: Who }
  token?: string
  isUsed?: boolean
}

const VALID_MS = 5 * 60_000

export type QrSessions = ReturnType<typeof createQrSessions>

/** Sign-ins by a code on the screen, which somebody scans in the family app and approves there. */
export function createQrSessions(now: () => number) {
  const sessions = new Map<string, QrSession>()

  function running(id: string) {
    const session = sessions.get(id)
    if (!session || now() - session.startedAt >= VALID_MS) throw new Refusal(410, 'qr.gone')
    if (session.isUsed) throw new Refusal(409, 'qr.gone')
    return session
  }

  return {
    start() {
      const keys = {
        id: crypto.randomUUID(),
        secret: crypto.randomUUID(),
        verification: `${randomInt(100, 1000)} ${randomInt(100, 1000)}`,
        expiresInMs: VALID_MS,
      }
      sessions.set(keys.id, { keys, startedAt: now() })
      return keys
    },
    /** The session of a phone that shows all it was given. */
    ofPhone(keys: z.infer<typeof KEYS>) {
      const session = running(keys.id)
      const isWhole = session.keys.secret === keys.secret && session.keys.verification === keys.verification
      if (!isWhole) throw new Refusal(410, 'qr.gone')
      return session
    },
    close: (id: string) => sessions.delete(id),
    /** What the family app does after a scan. */
    approve(id: string, family: Family, who?: Who) {
      running(id).approved = { family, who }
    },
    /** Those that still wait for somebody to scan them, newest first. */
    waiting: () =>
      [...sessions.values()]
        .filter(({ approved, startedAt }) => !approved && now() - startedAt < VALID_MS)
        .map(({ keys }) => keys)
        .reverse(),
  }
}

export function qrRoutes({ qrSessions, families }: { qrSessions: QrSessions; families: Families }) {
  const routes = new Hono()
  routes.post('/start', (c) => c.json(qrSessions.start()))
  routes.post('/poll', async (c) => {
    const { approved } = qrSessions.ofPhone(await bodyOf(c, KEYS))
    return c.json(approved ? { status: 'approved', who: approved.who } : { status: 'waiting' })
  })
  routes.post('/claim', async (c) => {
    const session = qrSessions.ofPhone(await bodyOf(c, KEYS))
    // The same token until the phone has it for certain: an answer may get lost.
    if (session.approved) session.token ??= families.sharedToken(session.approved.family.id)
    return c.json({ token: session.token })
  })
  routes.post('/complete', async (c) => {
    const session = qrSessions.ofPhone(await bodyOf(c, KEYS))
    if (!session.token) throw new Refusal(409, 'Nothing has been claimed')
    session.isUsed = true
    return done()
  })
  routes.post('/close', async (c) => {
    qrSessions.close(qrSessions.ofPhone(await bodyOf(c, KEYS)).keys.id)
    return done()
  })
  return routes
}

const KEYS = z.object({
  id: z.string(),
  secret: z.string(),
  verification: z.string(),
  expiresInMs: z.number(),
})
