import type { Context } from 'hono'
import type * as z from 'zod/mini'

/** An error answer: a status below 500, a text, and a code that the app knows. */
export class Refusal extends Error {
  constructor(
    readonly status: 400 | 401 | 403 | 404 | 409 | 413 | 422 | 429,
    message: string,
    readonly detail: { code?: string; reason?: string } = {},
  ) {
    super(message)
  }
}

export const notFound = () => new Refusal(404, 'Not found')

/** A write that has nothing to tell: an empty 200 would read as a broken answer. */
export const done = () => new Response(null, { status: 204 })

/** The JSON body of a request, checked. */
export async function bodyOf<Schema extends z.ZodMiniType>(
  c: Context,
  schema: Schema,
): Promise<z.infer<Schema>> {
  const body: unknown = await c.req.json().catch(() => undefined)
  const read = schema.safeParse(body)
  if (read.success) return read.data
  throw new Refusal(400, `${read.error.issues[0]?.path.join('.')}: ${read.error.issues[0]?.message}`)
}
