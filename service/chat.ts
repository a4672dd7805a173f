/*
 * Serves the family's side of the support chat. The messages are a list on the signed-in family;
 * sending appends to it, while reading and reacting change its entries in place. Videos and files
 * are uploaded first and get an id, which the later `/feedback` names, whereas photos travel
 * inside the message and are stored when it is accepted. A message may also carry a recovery card,
 * which can be exchanged for a code to a former account until it expires.
 */
import { Hono } from 'hono'
import * as z from 'zod/mini'
import {
  CHAT_FILE_NAME_MAX,
  CHAT_MEDIA_MAX_BYTES,
  CHAT_PHOTO_CHARACTERS_MAX,
  CHAT_PHOTOS_MAX,
  CHAT_TEXT_MAX,
  CHAT_TEXT_MIN,
  type FeedbackMessage,
} from '../shared/chat/records.ts'
import { A_YEAR, bodyOf, done, notFound, Refusal } from './answers.ts'
import { developersOf } from './developers.ts'
import { sendFile } from './files.ts'
import type { Desk } from './service.ts'

/** The support chat, as the app sees it. */
export function chatRoutes(desk: Desk) {
  const { families, pictures, codes, received, now } = desk
  const developers = developersOf(desk)
  const routes = new Hono()

  const messageOf = (request: Request, id: string) => {
    const message = families.signedIn(request).messages.find((each) => each.id === id)
    if (!message) throw notFound()
    return message
  }

  routes.get('/messages', (c) => {
    const { cards, recovery } = c.req.query()
    // `isRead` never leaves the service. Cards are sent only if the query asks for them, and the
    // recovery card only if it asks for that too: with `?cards=1` alone, `recovery` becomes
    // undefined and JSON omits it.
    const shown = ({ isRead: _, ...message }: FeedbackMessage & { isRead?: boolean }) => ({
      ...message,
      cards: cards && message.cards && { ...message.cards, ...(!recovery && { recovery: undefined }) },
    })
    return c.json(families.signedIn(c.req.raw).messages.map(shown))
  })
  routes.post('/feedback', async (c) => {
    const { id: account, messages } = families.signedIn(c.req.raw)
    const { id, text, photos = [], videos = [], files = [], replyTo } = await bodyOf(c, POST)
    // The app makes the id, so a resend after a lost answer is met with 204 and not stored twice.
    if (messages.some((message) => message.id === id)) return done()
    const words = text.trim()
    // Counted after trimming, so blanks don't help. An attachment makes up for short or absent
    // words, and a reply needs just one letter.
    const isEnough = words.length >= CHAT_TEXT_MIN || photos.length || videos.length || files.length
    if (!isEnough && !(replyTo && words)) throw new Refusal(400, 'The message is too short')
    // File names lose slashes and control characters on the way in: `a/b.txt` is kept as
    // `a_b.txt`.
    messages.push({
      id,
      fromDev: false,
      text: words,
      at: new Date(now()).toISOString(),
      photos: photos.map((photo) => pictures.keepUpload(photo, 'image/jpeg')),
      videos,
      files: files.map((file) => ({ ...file, name: file.name.replace(/[\\/\p{Cc}]/gu, '_') })),
      replyTo,
    })
    // The automatic answer goes out only while the list has no message from the developers.
    if (messages.every(({ fromDev }) => !fromDev)) {
      developers.write(
        { text: c.req.header('Accept-Language')?.startsWith('ru') ? REPLY.ru : REPLY.en },
        account,
      )
    }
    return done()
  })
  routes.post('/messages/read', (c) => {
    for (const message of families.signedIn(c.req.raw).messages) message.isRead = true
    return done()
  })
  routes.post('/messages/:id/reaction', async (c) => {
    // The message is looked up before the body is read, so an unknown id gives 404 whatever was
    // sent. A null emoji takes the reaction back.
    messageOf(c.req.raw, c.req.param('id')).reaction = (await bodyOf(c, REACTION)).emoji
    return done()
  })
  routes.post('/messages/:id/rate-tap', (c) => {
    received.rateTaps.push(messageOf(c.req.raw, c.req.param('id')).id)
    return done()
  })
  /** Opens the diary that a message offers the way back to. */
  routes.post('/messages/:id/recovery', (c) => {
    const recovery = messageOf(c.req.raw, c.req.param('id')).cards?.recovery
    const former = families.all().find(({ id }) => id === recovery?.userId)
    // Covers a message without the card and a former account that no longer exists.
    if (!recovery || !former) throw notFound()
    // The offer is already over at the very moment of `expiresAt`.
    if (now() >= Date.parse(recovery.expiresAt)) throw new Refusal(410, 'This offer is over')
    return c.json({ code: codes.transferCode(former) })
  })

  routes.post('/messages/:kind{videos|files}', async (c) => {
    families.signedIn(c.req.raw)
    const type = c.req.header('Content-Type') ?? 'application/octet-stream'
    const bytes = new Uint8Array(await c.req.arrayBuffer())
    // Measured on the bytes received, not on a header; a file of exactly the limit passes.
    if (bytes.length > CHAT_MEDIA_MAX_BYTES) throw new Refusal(413, 'Too large')
    return c.json({ id: pictures.keep({ bytes, type }) })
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

/**
 * `version`, `platform` and `topic` are checked but not stored with the message.
 */
const POST = z.object({
  id: z.uuid(),
  text: z.string().check(z.maxLength(CHAT_TEXT_MAX)),
  version: z.string().check(z.maxLength(40)),
  platform: z.string().check(z.maxLength(40)),
  photos: z.optional(
    z.array(z.string().check(z.maxLength(CHAT_PHOTO_CHARACTERS_MAX))).check(z.maxLength(CHAT_PHOTOS_MAX)),
  ),
  videos: z.optional(z.array(z.uuid()).check(z.maxLength(1))),
  files: z.optional(
    z
      .array(
        z.object({
          id: z.uuid(),
          name: z.string().check(z.minLength(1), z.maxLength(CHAT_FILE_NAME_MAX)),
        }),
      )
      .check(z.maxLength(1)),
  ),
  topic: z.optional(z.enum(['sound', 'import'])),
  replyTo: z.optional(z.uuid()),
})
const REACTION = z.object({ emoji: z.nullable(z.string()) })
