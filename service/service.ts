import { Hono } from 'hono'
import { accountRoutes } from './account.ts'
import { Refusal } from './answers.ts'
import { createFamilies, type Families } from './families.ts'
import { createFaults } from './faults.ts'
import { readingRoutes } from './reading.ts'

export type ServiceOptions = {
  /** The clock, in ms. */
  now?: () => number
}

/** What every part of the service works with. */
export type Desk = { now: () => number; families: Families }

export type Service = ReturnType<typeof createService>

/**
 * A stand-in of the story service: one function from a request to its answer, over real stories.
 * Everything that families make is kept in memory; each service starts empty.
 */
export function createService({ now = Date.now }: ServiceOptions = {}) {
  const faults = createFaults()
  const desk: Desk = { now, families: createFamilies(now) }

  const routes = new Hono().basePath('/api')
  routes.route('/', accountRoutes(desk))
  routes.route('/stories', readingRoutes(desk))
  routes.notFound((c) => c.json({ message: 'Not found' }, 404))
  routes.onError((error, c) => {
    if (error instanceof Refusal) return c.json({ message: error.message, ...error.detail }, error.status)
    console.error(error)
    return c.json({ message: 'Something went wrong' }, 500)
  })

  return {
    faults,
    respond(request: Request): Promise<Response> {
      const path = new URL(request.url).pathname.replace(/^\/api/, '')
      return faults.pass(request, path, async () => routes.fetch(request))
    },
  }
}
