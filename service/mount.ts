import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { join, normalize } from 'node:path'
import { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import type { Connect, Plugin } from 'vite'
import { AnswerLost } from './faults.ts'
import { readIfThere, sendFile, typeOf } from './files.ts'
import { createService, type Service } from './service.ts'

type Respond = (request: Request) => Promise<Response>

/** Long enough to see the app wait. */
const MAKING_MS = 6000

/** Serves the stand-in of the story service under `/api` of the page's own server. */
export function mountService(): Plugin {
  const service = createService({
    makingMs: MAKING_MS,
    onMail: (email, code) => console.info(`The code for ${email} is ${code}`),
  })
  const answerApi: Connect.NextHandleFunction = (incoming, outgoing, next) => {
    if (isApi(incoming)) void answer(service.respond, incoming, outgoing)
    else next()
  }
  return {
    name: 'story-service',
    // The service answers preflights itself; the server's own answers would stand in front of them.
    config: () => ({ server: { cors: false }, preview: { cors: false } }),
    configureServer: (server) => void server.middlewares.use(answerApi),
    configurePreviewServer: (server) => void server.middlewares.use(answerApi),
  }
}

/** A server of its own for a service; with `root`, also for the built app in that folder. */
export async function listen(
  service: Pick<Service, 'respond'>,
  options: { port?: number; host?: string; root?: string } = {},
) {
  const { port = 0, host = '127.0.0.1', root } = options
  const server = createServer((incoming, outgoing) => {
    const respond = isApi(incoming) || !root ? service.respond : (request: Request) => builtApp(root, request)
    void answer(respond, incoming, outgoing)
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, resolve)
  })
  const address = server.address()
  const openPort = typeof address === 'object' && address ? address.port : port
  return {
    url: `http://${host}:${openPort}`,
    close: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

const isApi = ({ url = '/' }: IncomingMessage) => /^\/api(\/|\?|$)/.test(url)

/** The built file of a path; any path that names no file is the page itself. */
async function builtApp(root: string, request: Request) {
  const path = normalize(decodeURIComponent(new URL(request.url).pathname))
  const file = await readIfThere(join(root, path))
  if (file) return sendFile(request, file, typeOf(path))
  const page = await readIfThere(join(root, 'index.html'))
  if (!page || /\.\w+$/.test(path)) return new Response('Not found', { status: 404 })
  return sendFile(request, page, typeOf('index.html'))
}

async function answer(respond: Respond, incoming: IncomingMessage, outgoing: ServerResponse) {
  const gone = new AbortController()
  outgoing.once('close', () => gone.abort())
  try {
    const response = await respond(await requestOf(incoming, gone.signal))
    outgoing.writeHead(response.status, Object.fromEntries(response.headers))
    if (response.body && incoming.method !== 'HEAD') await pipeline(Readable.from(response.body), outgoing)
    else outgoing.end()
  } catch (error) {
    // A browser that has heard nothing at all on a used connection sends its request again by itself.
    if (error instanceof AnswerLost) outgoing.socket?.end('?')
    // Whatever stops an answer halfway, a broken connection is what the app sees of it.
    else outgoing.socket?.destroy()
  }
}

async function requestOf(incoming: IncomingMessage, signal: AbortSignal) {
  const { method = 'GET', headers, url = '/' } = incoming
  const hasBody = method !== 'GET' && method !== 'HEAD'
  return new Request(new URL(url, `http://${headers.host ?? 'localhost'}`), {
    method,
    signal,
    headers: Object.entries(headers).flatMap(([name, value]): [string, string][] =>
      value === undefined || name.startsWith(':') ? [] : [[name, [value].flat().join(', ')]],
    ),
    body: hasBody ? new Uint8Array(await buffer(incoming)) : undefined,
  })
}
