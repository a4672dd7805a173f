/** A bad line between a phone and the service. */

import { createFaults } from '../../service/faults'
import type { Service } from '../../service/service'
import type { Chance } from '../queue/chance'

export type Line = {
  isCalm: boolean
  /** Nothing gets through. */
  isDown: boolean
  /** The service refuses a write now and then. */
  refuses: boolean
  /** What it has refused. */
  refused: string[]
  /** How many writes it has brought to the service. */
  writes: number
  chance: Chance
  now: () => number
  pause: (ms: number) => Promise<void>
}

const TROUBLES = ['drop', 'lost', 'cut', 'html503', 'html404', 'html200', 'json503', 'slow'] as const
const SLOW_MS = 30
const REFUSALS = [400, 401, 403, 409, 413, 422, 429, 500]

/** Without these there is no evening. */
const OF_SESSION = /\/(auth|import|fault|e)\b/

/** Answers a request to the service as the line lets it. */
export const lineTo = (service: Service, line: Line) => async (request: Request) => {
  const { isCalm, isDown, refuses, refused, chance, now, pause } = line
  const faults = createFaults()
  const isWrite = request.method !== 'GET' && !OF_SESSION.test(request.url)
  if (isWrite) line.writes++
  if (isDown) faults.set({ kind: 'drop' })
  else if (!isCalm && refuses && isWrite && chance.is(0.1)) {
    refused.push(`${request.url} ${await request.clone().text()}`)
    faults.set({ kind: 'refuse', status: chance.pick(REFUSALS) })
  } else if (!isCalm && chance.is(0.3)) {
    const kind = chance.pick(TROUBLES)
    if (kind === 'slow') await pause(SLOW_MS)
    else faults.set({ kind })
  }
  const answer = await faults.pass(request, '', async (heard = request) => service.respond(heard))
  const told = new Headers(answer.headers)
  told.set('Date', new Date(now()).toUTCString())
  return new Response(answer.body, { status: answer.status, headers: told })
}
