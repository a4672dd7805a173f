// Lives through thousands of evenings on a bad line, to find what a family could lose
// by writing, by signing in, by moving its diary or by keeping it on two phones: `npm run soak -- 20000`.
import { spawnSync } from 'node:child_process'

const [evenings = '20000', first = '1'] = process.argv.slice(2)
const { status } = spawnSync(
  'npx',
  [
    '--no-install',
    'vitest',
    'run',
    '--project',
    'journeys',
    'tests/queue.journey.test.ts',
    'tests/signIn.journey.test.ts',
    'tests/move.journey.test.ts',
    'tests/diary.journey.test.ts',
  ],
  {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: {
      ...process.env,
      FENWYN_BUILT: '1',
      FENWYN_EVENINGS: evenings,
      FENWYN_FIRST_EVENING: first,
      FENWYN_STRIDE: '1',
    },
  },
)
process.exitCode = status ?? 1
