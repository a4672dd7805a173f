import { Hono } from 'hono'
import * as z from 'zod/mini'
import { A_YEAR, bodyOf, done, notFound, Refusal } from './answers.ts'
import { sendFile } from './files.ts'
import type { Desk } from './service.ts'

const LEAST_TEXT = 5

/** The support chat. Nobody sits at the other end of a stand-in, and it says so. */
export function chatRoutes({ families, pictures, now }: Desk) {
  const routes = new Hono()
  const time = () => new Date(now()).toISOString()

  routes.get('/messages', (c) =>
    c.json(families.signedIn(c.req.raw).messages.map(({ isRead: _, ...message }) => message)),
  )
  routes.post('/feedback', async (c) => {
    const { messages } = families.signedIn(c.req.raw)
    const { id, text, photos = [], videos, files, replyTo } = await bodyOf(c, POST)
    if (messages.some((message) => message.id === id)) return done()
    const words = text.trim()
    const isEnough = words.length >= LEAST_TEXT || photos.length || videos?.length || files?.length
    if (!isEnough && !(replyTo && words)) throw new Refusal(400, 'The message is too short')
    const kept = photos.map((photo) => pictures.keepUpload(photo, 'image/jpeg'))
    messages.push({ id, fromDev: false, text: words, at: time(), photos: kept, videos, files, replyTo })
    if (messages.every(({ fromDev }) => !fromDev)) {
      const reply = c.req.header('Accept-Language')?.startsWith('ru') ? REPLY.ru : REPLY.en
      messages.push({ id: crypto.randomUUID(), fromDev: true, text: reply, at: time() })
    }
    return done()
  })
  routes.post('/messages/read', (c) => {
    for (const message of families.signedIn(c.req.raw).messages) message.isRead = true
    return done()
  })
  routes.post('/messages/:id/reaction', async (c) => {
    const message = families.signedIn(c.req.raw).messages.find(({ id }) => id === c.req.param('id'))
    if (!message) throw notFound()
    message.reaction = (await bodyOf(c, REACTION)).emoji
    return done()
  })
  routes.post('/messages/:id/rate-tap', done)

  routes.post('/messages/:kind{videos|files}', async (c) => {
    families.signedIn(c.req.raw)
    const type = c.req.header('Content-Type') ?? 'application/octet-stream'
    return c.json({ id: pictures.keep({ bytes: new Uint8Array(await c.req.arrayBuffer()), type }) })
  })
  routes.get('/messages/:kind{photos|videos|files}/:id', (c) => {
    families.signedIn(c.req.raw)
    const file = pictures.get(c.req.param('id'))
    if (!file) throw notFound()
    return sendFile(c.req.raw, file.bytes, file.type, A_YEAR)
  })
  return routes
}

const REPLY = {
  en: 'Your message has arrived. This is a stand-in of the service, though, and nobody reads along here.',
  ru: 'Сообщение дошло. Но это пробный сервис, и по эту сторону никого нет.',
}

const POST = z.object({
  id: z.string(),
  text: z.string().check(z.maxLength(2000)),
  photos: z.optional(z.array(z.string()).check(z.maxLength(5))),
  videos: z.optional(z.array(z.string()).check(z.maxLength(1))),
  files: z.optional(z.array(z.object({ id: z.string(), name: z.string() })).check(z.maxLength(1))),
  replyTo: z.optional(z.string()),
})
const REACTION = z.object({ emoji: z.nullable(z.string()) })
