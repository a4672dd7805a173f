import { execFileSync } from 'node:child_process'
import { installUpdateKey } from '../scripts/updateKey.mjs'

/** The journeys go through the built app; `npm test` has built it already. */
export default function buildApp() {
  if (process.env.FENWYN_BUILT) return
  installUpdateKey()
  execFileSync('npx', ['--no-install', 'vite', 'build', '--logLevel', 'warn'], {
    stdio: 'inherit',
    // The test runner's own setting would build the app for developers.
    env: { ...process.env, NODE_ENV: 'production' },
  })
}
