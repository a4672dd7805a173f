/** The stand-in service behind a bad line, and what the parents of these evenings do beside the app. */

import { createFaults, type FaultKind } from '../../service/faults'
import { listen } from '../../service/mount'
import { createService } from '../../service/service'
import { chanceOf } from '../queue/chance'

const TROUBLES: FaultKind[] = ['drop', 'lost', 'html503', 'json503', 'slow', 'cut']
const SLOWEST_MS = 20
/** More than the minute in which a code may be claimed again. */
const LATER_MS = 61_000

export async function listenOnBadLine(pages: Record<string, string>) {
  // Keyed by the `X-Install` header, so evenings that run side by side share neither accounts,
  // clock nor faults.
  const evenings = new Map<string, ReturnType<typeof createEvening>>()

  return listen({
    ...createService(),
    async respond(request) {
      const { pathname } = new URL(request.url)
      const page = pages[pathname]
      if (page !== undefined) {
        const type = pathname.endsWith('.js') ? 'text/javascript' : 'text/html'
        // The browser may reuse a page for an hour, so opening it again need not ask the service.
        return new Response(page, { headers: { 'Content-Type': type, 'Cache-Control': 'max-age=3600' } })
      }
      const install = request.headers.get('X-Install') ?? ''
      const evening = evenings.get(install) ?? createEvening(install)
      evenings.set(install, evening)
      // The entry goes, but `evening` still holds the service that answers this last request.
      if (pathname === '/test/over') evenings.delete(install)
      return evening.respond(request, pathname)
    },
  })
}

/** A service for one phone, with a clock that can be turned on. */
function createEvening(install: string) {
  // The last twelve hex digits of the install are the seed: an ending of `00000000003c` gives 60.
  // The same seed and the same order of requests bring the same troubles.
  const chance = chanceOf(Number.parseInt(install.slice(-12), 16))
  let isCalm = false
  let aheadMs = 0
  // The clock adds `aheadMs` at each reading, so the running service notices a jump at once; two
  // calls of `/test/later` put it 122,000 ms ahead.
  const { respond, familyApp, mailedCode } = createService({ now: () => Date.now() + aheadMs })

  const beside: Record<string, (wish: Record<string, string>) => unknown> = {
    '/test/account': ({ children }) => familyApp.openAccount(children ? {} : { children: [] }),
    '/test/transferCode': ({ id = '' }) => ({ code: familyApp.transferCode(id) }),
    '/test/mail': ({ email = '' }) => ({ code: mailedCode(email) }),
    '/test/scan': ({ id = '', session }) => familyApp.approve(id, { id: session }),
    '/test/calm': ({ calm }) => {
      isCalm = calm === 'yes'
    },
    '/test/later': () => {
      aheadMs += LATER_MS
    },
    '/test/over': () => {},
  }

  return {
    async respond(request: Request, path: string) {
      const wish = beside[path]
      // These wishes are answered before any fault can be drawn. Their body is read as JSON, so
      // even a wish without values has to send `{}`.
      if (wish) return Response.json((await wish(await request.json())) ?? {})
      // Made anew for each request, so a trouble that was drawn for one can't hit another that is
      // under way.
      const faults = createFaults()
      // The order matters: chance is asked only for the app's own requests on a bad line. Calm
      // requests and those from beside the app use up no draws and don't shift the troubles that
      // follow.
      if (!isCalm && !request.headers.has('X-Beside') && chance.is(0.4)) {
        faults.set({ kind: chance.pick(TROUBLES), times: 1, ms: chance.below(SLOWEST_MS) })
      }
      return faults.pass(request, path.replace('/api', ''), () => respond(request))
    },
  }
}
