import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { extname } from 'node:path'

/** @typedef {{ status?: number, json?: unknown, body?: string, path?: string, response?: Response }} Answer */
/** @typedef {{ fetch: () => Promise<Response>, fulfill: (answer: Answer) => Promise<void> }} Route */
/** @typedef {{ isFor: (url: string) => boolean, handle: (route: Route) => unknown }} Way */

/** What belongs to one connection, not to what is sent over it; and what an answer without a body would depend on. */
const NOT_PASSED = [
  'host',
  'connection',
  'content-length',
  'transfer-encoding',
  'keep-alive',
  'if-none-match',
  'if-modified-since',
]

/**
 * Stands between a page and the served app, since WebDriver can neither run a script before those of a page nor change
 * an answer. `script` runs first in each page; the latest of the `ways` that is for an address answers it.
 * @param {string} target
 * @param {string} script
 */
export async function openDoor(target, script) {
  /** @type {Way[]} */
  const ways = []
  const server = createServer(async (request, response) => {
    const url = `http://${request.headers.host}${request.url}`
    /** @param {Response} answer */
    const send = async (answer) => {
      const isPage = answer.headers.get('content-type')?.startsWith('text/html')
      const body = isPage
        ? (await answer.text()).replace('<head>', () => `<head><script>${script}</script>`)
        : new Uint8Array(await answer.arrayBuffer())
      response.writeHead(answer.status, headersOf(Object.fromEntries(answer.headers)))
      response.end(body)
    }
    try {
      const body = Buffer.concat(await request.toArray())
      const pass = () =>
        fetch(new URL(request.url ?? '/', target), {
          method: request.method,
          headers: { ...headersOf(request.headers), 'accept-encoding': 'identity' },
          redirect: 'manual',
          ...(body.length > 0 && { body }),
        })
      const way = ways.findLast(({ isFor }) => isFor(url))
      if (!way) await send(await pass())
      else await way.handle({ fetch: pass, fulfill: async (answer) => send(await responseOf(answer)) })
    } catch {
      request.socket.destroy()
    }
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address())
  return {
    url: `http://127.0.0.1:${port}`,
    ways,
    close() {
      server.close()
      server.closeAllConnections()
    },
  }
}

/** @param {import('node:http').IncomingHttpHeaders} headers @returns {Record<string, string>} */
const headersOf = (headers) =>
  Object.fromEntries(
    Object.entries(headers).flatMap(([name, value]) =>
      value === undefined || NOT_PASSED.includes(name) ? [] : [[name, String(value)]],
    ),
  )

/** @param {Answer} answer */
async function responseOf({ status = 200, json, body, path, response }) {
  if (json !== undefined) return Response.json(json, { status })
  if (path)
    return new Response(await readFile(path), {
      status,
      headers: { 'Content-Type': `image/${extname(path).slice(1)}` },
    })
  return new Response(body ?? response?.body, { status, headers: response?.headers })
}
