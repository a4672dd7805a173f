import type { Context } from 'hono'
import type * as z from 'zod/mini'
import { textFor } from './texts.ts'

/** For files whose address changes when they do. */
export const A_YEAR = 'public, max-age=31536000, immutable'

/**
 * An error answer: a status below 500, a text, and a code that the app knows. Where one of the two names a text of the
 * app, such as `err.badCode`, the family reads that, in its own language.
 */
export class Refusal extends Error {
  constructor(
    readonly status: 400 | 401 | 403 | 404 | 409 | 410 | 413 | 422 | 429,
    readonly text: string | { en: string; ru: string },
    readonly detail: { code?: string; [field: string]: unknown } = {},
  ) {
    super(typeof text === 'string' ? text : text.en)
  }

  async textIn(languages = '') {
    const { text, detail } = this
    if (typeof text !== 'string') return languages.startsWith('ru') ? text.ru : text.en
    const named = [text, detail.code ?? ''].map((key) => textFor(languages, key))
    return (await Promise.all(named)).find((found) => found) ?? text
  }
}

export const notFound = () => new Refusal(404, 'Not found')

/** A write that has nothing to tell: an empty 200 would read as a broken answer. */
export const done = () => new Response(null, { status: 204 })

/** The service sends no empty lists. */
export const withoutEmptyLists = (answer: object): object =>
  JSON.parse(
    JSON.stringify(answer, (_, value) => (Array.isArray(value) && value.length === 0 ? undefined : value)),
  )

/** The JSON body of a request, checked; `code` is what the app is told about a wrong one. */
export async function bodyOf<Schema extends z.ZodMiniType>(
  c: Context,
  schema: Schema,
  code?: string,
): Promise<z.infer<Schema>> {
  const body: unknown = await c.req.json().catch(() => undefined)
  const read = schema.safeParse(body)
  if (read.success) return read.data
  const [issue] = read.error.issues
  throw new Refusal(400, `${issue?.path.join('.')}: ${issue?.message}`, { code })
}
