// Plays evenings of a family without a browser: as many at once as there are processors, or as
// `FENWYN_AT_ONCE` says, and after everybody else.
// Each process is called with what it shall play.
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { availableParallelism, setPriority, tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'

const LOW = 10
const OWN = fileURLToPath(import.meta.url)

/** @param {string} file */
const load = (file) =>
  runnerImport(fileURLToPath(new URL(`../tests/${file}`, import.meta.url)), {
    configFile: false,
    logLevel: 'error',
  })

/**
 * Tells of each evening that went wrong, and answers how many there were.
 * @param {number} first @param {number} count
 */
export async function playEvenings(first, count) {
  const folder = mkdtempSync(join(tmpdir(), 'fenwyn-'))
  const program = join(folder, 'family.js')
  /** @type {{ module: typeof import('../tests/bundle.ts') }} */
  const { module } = await load('bundle.ts')
  writeFileSync(program, await module.bundle('diary/family'))
  const players = Math.min(Number(process.env.FENWYN_AT_ONCE) || availableParallelism(), count)
  let bad = 0
  let played = 0
  /** @param {string} line */
  const hear = (line) => {
    if (!line.startsWith('{"seed"')) return console.log(line)
    const { seed, hardships, wrongs } = JSON.parse(line)
    played++
    if (wrongs.length === 0) return
    bad++
    console.log(`\nevening ${seed} (${hardships.join(', ')}): npm run soak -- 1 ${seed} node`)
    for (const wrong of wrongs.slice(0, 5)) console.log(`  ${wrong.slice(0, 4000)}`)
  }
  await Promise.all(
    Array.from({ length: players }, (_, player) => {
      const share = Math.ceil((count - player) / players)
      const told = [program, first + player, share, players].map(String)
      const flags = ['--max-semi-space-size=32', '--single-threaded-gc']
      const child = spawn(process.execPath, [...flags, OWN, ...told], {
        stdio: ['ignore', 'pipe', 'inherit'],
      })
      createInterface({ input: child.stdout }).on('line', hear)
      return new Promise((resolve) => child.on('close', resolve))
    }),
  )
  rmSync(folder, { recursive: true })
  console.log(`\n${played} evenings without a browser, ${bad} of them went wrong`)
  return bad + count - played
}

if (process.argv[1] === OWN) {
  setPriority(LOW)
  await load('diary/play.ts')
}
