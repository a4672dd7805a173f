// Measures how fast the built app is. `npm run bench -- --only start,pages` takes only those benches.
import { readdirSync } from 'node:fs'
import { basename } from 'node:path'
import { visitBuiltApp } from './visit.mjs'

const FOLDER = new URL('./benches/', import.meta.url)

const asked = process.argv.indexOf('--only')
const only = asked < 0 ? undefined : (process.argv[asked + 1] ?? '').split(',')
const app = await visitBuiltApp()
for (const file of readdirSync(FOLDER)) {
  if (only && !only.includes(basename(file, '.mjs'))) continue
  /** What several benches share has nothing to run. @type {{ default?: (visit: typeof app) => Promise<void> }} */
  const { default: measure } = await import(new URL(file, FOLDER).href)
  await measure?.(app)
}
await app.close()
