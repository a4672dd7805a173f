/** A service on a bad line: it keeps what arrives, and notes what a family would call wrong. */

import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { text } from 'node:stream/consumers'
import { type Chance, chanceOf } from './chance'

type Fields = Record<string, unknown>

export type Account = {
  /**
   * Keyed by path. A POST to '/notes' with the id 'a' is kept under '/notes/a', where later writes
   * to that path find it.
   */
  rows: Record<string, Fields>
  /**
   * A key stays here after its deletion, which is how a later creation under the same id is
   * noticed.
   */
  deleted: string[]
  /** Values that went back to older ones, and entries that came back to life. */
  wrongs: string[]
  isCalm: boolean
}

/** An account, and the bad line to it. */
type Line = Account & { chance: Chance; taken: Set<string> }

/**
 * Serves the given pages by exact path, and any number of accounts. An account is made when its
 * name is first heard and lives in memory.
 */
export async function listen(pages: Record<string, string>) {
  const accounts = new Map<string, Line>()
  const accountOf = (name: string) => {
    const known = accounts.get(name)
    if (known) return known
    // The digits at the end of the name choose the troubles: 'family12' gives chanceOf(13), and a
    // name without digits gives chanceOf(1).
    const seed = Number(/\d+$/.exec(name)?.[0] ?? 0)
    const account = {
      rows: {},
      deleted: [],
      wrongs: [],
      isCalm: false,
      chance: chanceOf(seed + 1),
      taken: new Set<string>(),
    }
    accounts.set(name, account)
    return account
  }

  const server = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? '/', 'http://queue.test')
    const page = pages[pathname]
    if (page !== undefined) return sendPage(response, pathname, page)
    // The bearer token names the family; a request without one may name it in the query.
    const name = request.headers.authorization?.replace('Bearer ', '') ?? searchParams.get('family') ?? ''
    const account = accountOf(name)
    if (pathname === '/calm') account.isCalm = true
    // JSON leaves out undefined fields, so the chance and the set of taken writes are not sent.
    if (pathname === '/account')
      return sendJson(response, 200, { ...account, chance: undefined, taken: undefined })
    if (!pathname.startsWith('/api/') || pathname === '/api/fault') return sendJson(response, 200, {})
    try {
      await answer(account, pathname.slice(4), request, response)
    } catch {
      // The page was closed while it spoke.
      response.destroy()
    }
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = server.address()
  return {
    url: `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`,
    close() {
      server.close()
      server.closeAllConnections()
    },
  }
}

/**
 * About half of the requests to an account that is not calm meet one of these. 'lost' and 'down'
 * keep nothing, nor do 'ill' and 'strict' with a write not seen before. With 'unheard', 'cut' and
 * 'late' the write is kept first and only the answer suffers.
 */
const TROUBLES = ['lost', 'slow', 'unheard', 'cut', 'down', 'ill', 'strict', 'late']
const SLOWEST_MS = 20

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

async function answer(account: Line, path: string, request: IncomingMessage, response: ServerResponse) {
  const { chance, taken } = account
  const body = await text(request)
  const isTroubled = !account.isCalm && chance.is(0.5)
  const write = `${request.method} ${path} ${body}`
  const trouble = isTroubled ? chance.pick(TROUBLES) : ''
  if (trouble === 'lost') return response.destroy()
  if (trouble === 'down') return response.writeHead(503, { 'Content-Type': 'text/html' }).end('<h1>503</h1>')
  // Whoever took a write once does not refuse it when it comes again.
  const isKnown = taken.has(write)
  if (trouble === 'ill' && !isKnown) return sendJson(response, 500, { message: 'Out of order' })
  if (trouble === 'strict' && !isKnown) return sendJson(response, 422, { message: 'Not like this' })

  if (trouble === 'slow') {
    await pause(chance.below(SLOWEST_MS))
    // Whoever has hung up by then was never heard.
    if (response.destroyed) return
  }
  // Noted before it is carried out, so a write that ends in 404 counts as known too.
  taken.add(write)
  const status = take(account, request.method ?? '', path, body ? JSON.parse(body) : {})
  if (trouble === 'unheard') return response.destroy()
  if (trouble === 'cut') {
    // Promises 100 bytes and sends 6: the page sees a status of 200 and then a body that breaks
    // off.
    response.writeHead(200, { 'Content-Type': 'application/json', 'Content-Length': 100 }).write('{"ok":')
    return setTimeout(() => response.destroy(), 1)
  }
  if (trouble === 'late') await pause(chance.below(SLOWEST_MS))
  sendJson(response, status, {})
}

/** Keeps a write as the real service does: what is created twice under one id exists once. */
function take({ rows, deleted, wrongs }: Account, method: string, path: string, body: Fields): number {
  const isCreation = method === 'POST' && typeof body.id === 'string'
  const key = isCreation ? `${path}/${body.id}` : path
  const known = rows[key]
  if (method === 'DELETE') {
    if (!known) return 404
    delete rows[key]
    deleted.push(key)
    return 200
  }
  if (isCreation) {
    if (deleted.includes(key)) wrongs.push(`${key} came back`)
    // A repeated creation leaves the row alone, with whatever has changed in it since.
    rows[key] ??= body
    return 200
  }
  // A note must be created before it can be changed; under other paths the first write makes the
  // row.
  if (!known && path.startsWith('/notes/')) return 404
  for (const [field, value] of Object.entries(body)) {
    const before = known?.[field]
    // Compared as numbers: 3 after 5 is a wrong. A field that was missing, or text that is no
    // number, becomes NaN, and the comparison is false.
    if (Number(before) > Number(value)) wrongs.push(`${key} went back from ${before} to ${value}`)
  }
  // Fields that the body does not name keep their values.
  rows[key] = { ...known, ...body }
  return 200
}

function sendJson(response: ServerResponse, status: number, body: object) {
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body))
}

function sendPage(response: ServerResponse, path: string, page: string) {
  const type = path.endsWith('.js') ? 'text/javascript' : 'text/html'
  response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'max-age=3600' }).end(page)
}
