import { beforeAll, expect, it } from 'vitest'
import { bundle } from '../../../tests/bundle'
import { liveThroughInNode } from '../../../tests/diary/inNode'
import { type Program, programOf } from '../../../tests/pretended/page'

const FIRST = 101
const EVENINGS = 24
/** A full phone showed an entry as deleted though it had said that it can't keep that. */
const ONCE_WRONG = 20073067
/** Far more than they need on the busiest machine. */
const LIMIT_MS = 400_000

let program: Program

beforeAll(async () => {
  program = programOf(await bundle('diary/family'))
})

it('keeps one diary on two phones, whatever breaks off', { timeout: LIMIT_MS }, async () => {
  const wrongs: string[] = []
  for (const seed of [...Array.from({ length: EVENINGS }, (_, index) => FIRST + index), ONCE_WRONG]) {
    const found = await liveThroughInNode(program, seed)
    wrongs.push(...found.map((wrong) => `evening ${seed}: ${wrong}`))
  }
  expect(wrongs).toEqual([])
})

it.each([
  ['refuses', async () => Promise.reject(new Error('No'))],
  ['forgets', async () => {}],
])('finds an app wrong that %s what it is told', async (_, write) => {
  const idle: Program = (page) => {
    program(page)
    Object.assign(Reflect.get(page, 'family'), { write })
  }
  expect(await liveThroughInNode(idle, 1)).not.toEqual([])
})
