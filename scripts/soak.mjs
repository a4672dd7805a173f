// Lives through thousands of evenings on a bad line, to find what a family could lose
// by writing, by signing in, by moving its diary or by keeping it on two phones: `npm run soak -- 20000`.
// `npm run soak -- 2000 1 webkit` plays in the engine of iPhones those that take place in one page.
// `npm run soak -- 1 4711 node` plays evening 4711 alone, without a browser, and `FENWYN_TELL=1` tells how it goes.
import { spawnSync } from 'node:child_process'
import { playEvenings } from './evenings.mjs'

const [evenings = '20000', first = '1', where = 'node,browser'] = process.argv.slice(2)

const IN_ONE_PAGE = ['tests/queue.journey.test.ts', 'tests/signIn.journey.test.ts']
const IN_MORE = ['tests/move.journey.test.ts', 'tests/diary.journey.test.ts']

const bad = where.includes('node') ? await playEvenings(Number(first), Number(evenings)) : 0
const passed = [
  !where.includes('browser') || play('chromium', [...IN_ONE_PAGE, ...IN_MORE]),
  !where.includes('webkit') || play('webkit', IN_ONE_PAGE),
]
process.exitCode = bad === 0 && passed.every(Boolean) ? 0 : 1

/** @param {string} engine @param {string[]} tests */
function play(engine, tests) {
  const { status } = spawnSync('npx', ['--no-install', 'vitest', 'run', '--project', 'journeys', ...tests], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: {
      ...process.env,
      FENWYN_BUILT: '1',
      FENWYN_ENGINE: engine,
      FENWYN_EVENINGS: evenings,
      FENWYN_FIRST_EVENING: first,
      FENWYN_STRIDE: '1',
    },
  })
  return status === 0
}
