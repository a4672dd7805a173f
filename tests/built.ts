import { execFileSync } from 'node:child_process'

/** The journeys go through the built app; `npm test` has built it already. */
export default function buildApp() {
  if (process.env.FENWYN_BUILT) return
  execFileSync('npx', ['--no-install', 'vite', 'build', '--logLevel', 'warn'], { stdio: 'inherit' })
}
