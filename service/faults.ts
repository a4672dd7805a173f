/** What can go wrong between the app and the service. */
export const FAULT_KINDS = {
  drop: 'the connection breaks before the service hears of it',
  lost: 'the work is done, but the connection breaks before the answer',
  half: 'the connection breaks over what the app sends, and the service keeps the half that came',
  blocked: 'no answer ever comes, as from a blocked host',
  html503: '503 with a page instead of data',
  html404: '404 with a page, as of a server that knows no such address',
  html200: 'a page in place of an answer, as of a hotel that wants a signature',
  json503: '503 with an error as data',
  refuse: 'nothing is done, and the answer is an error of the status that you add, such as 429',
  slow: 'the answer comes late',
  cut: 'the answer breaks off halfway',
  spoil: 'what is ordered (a story, a narration, a picture, a video) fails while it is made',
} as const

export type FaultKind = keyof typeof FAULT_KINDS

export const isFaultKind = (text: string): text is FaultKind => Object.hasOwn(FAULT_KINDS, text)

export type Fault = {
  kind: FaultKind
  /** Only paths that begin like this, without `/api`; all when absent. */
  path?: string
  /** Only requests of this method, such as `POST`; all when absent. */
  method?: string
  /** Only requests to this host name; all when absent. */
  host?: string
  /** How many requests it meets; until it is reset when absent. */
  times?: number
  /** How late a slow answer comes. */
  ms?: number
  /** What a refusal answers; 400 when absent. */
  status?: number
}

const SLOW_MS = 5000
const PAGES = {
  html200: { status: 200, text: 'Welcome to our network' },
  html404: { status: 404, text: 'Not Found' },
  html503: { status: 503, text: 'Service Temporarily Unavailable' },
}

export type Faults = ReturnType<typeof createFaults>

export function createFaults() {
  let faults: Fault[] = []

  /** The first fault that is met, counted. */
  function meet(isMet: (fault: Fault) => boolean) {
    const fault = faults.find(isMet)
    if (fault?.times === undefined) return fault
    fault.times -= 1
    if (fault.times <= 0) faults = faults.filter((each) => each !== fault)
    return fault
  }

  return {
    set: (...added: Fault[]) => {
      faults = [...added.map((fault) => ({ ...fault })), ...faults]
    },
    reset: () => {
      faults = []
    },
    /** Whether something that is ordered at this path comes to nothing. */
    spoils: (path: string) =>
      meet((each) => each.kind === 'spoil' && path.startsWith(each.path ?? '')) !== undefined,
    list: (): readonly Fault[] => faults,
    /** Answers a request as the first fault that meets it would have it. */
    async pass(
      request: Request,
      path: string,
      answer: (heard?: Request) => Promise<Response>,
    ): Promise<Response> {
      const host = new URL(request.url).hostname
      const fault = meet(
        (each) =>
          each.kind !== 'spoil' &&
          path.startsWith(each.path ?? '') &&
          (!each.method || each.method === request.method) &&
          (!each.host || each.host === host),
      )
      if (!fault) return answer()
      if (fault.kind === 'drop') throw new ConnectionLost()
      if (fault.kind === 'lost') {
        await answer()
        throw new AnswerLost()
      }
      if (fault.kind === 'half') {
        const sent = await request.arrayBuffer()
        await answer(new Request(request, { body: sent.slice(0, Math.floor(sent.byteLength / 2)) }))
        throw new AnswerLost()
      }
      if (fault.kind === 'blocked') return neverAnswered(request.signal)
      if (fault.kind === 'html200' || fault.kind === 'html404' || fault.kind === 'html503') {
        const { status, text } = PAGES[fault.kind]
        const headers = { 'Content-Type': 'text/html' }
        return new Response(`<!doctype html><title>${status}</title><h1>${text}</h1>`, { status, headers })
      }
      if (fault.kind === 'json503') return Response.json({ message: 'Out of order' }, { status: 503 })
      if (fault.kind === 'refuse') {
        return Response.json({ message: 'Refused' }, { status: fault.status ?? 400 })
      }
      if (fault.kind === 'cut') return cutOff(await answer())
      await new Promise((resolve) => setTimeout(resolve, fault.ms ?? SLOW_MS))
      return answer()
    },
  }
}

/** A connection that broke; a server closes the socket, and `fetch` reports it as a `TypeError`. */
class ConnectionLost extends TypeError {
  constructor() {
    super('fetch failed')
  }
}

/** The same, once the service has done what was asked. */
export class AnswerLost extends ConnectionLost {}

const neverAnswered = (signal: AbortSignal) =>
  new Promise<Response>((_, reject) => {
    signal.addEventListener('abort', () => reject(new ConnectionLost()))
  })

async function cutOff(whole: Response) {
  const bytes = new Uint8Array(await whole.arrayBuffer())
  const pieces = [bytes.slice(0, Math.floor(bytes.length / 2))]
  const body = new ReadableStream<Uint8Array>({
    pull(controller) {
      const piece = pieces.pop()
      if (piece?.length) controller.enqueue(piece)
      else controller.error(new ConnectionLost())
    },
  })
  return new Response(body, { status: whole.status, headers: whole.headers })
}
