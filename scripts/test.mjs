// Everything that has to hold before a change lands: types, lint, format, tests, and what a start may weigh.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { hasWebKit, installBrowsers } from './browser.mjs'
import { installPackages } from './install.mjs'

installPackages()
installBrowsers()
const { installUpdateKey } = await import('./updateKey.mjs')
installUpdateKey()

const results = mkdtempSync(join(tmpdir(), 'fenwyn-'))
const report = join(results, 'tests.json')

const failedChecks = [
  check('types', 'tsc', '--noEmit'),
  check('lint and format', 'biome', 'ci', '--reporter=summary'),
  check('build', 'vite', 'build', '--logLevel', 'warn'),
].filter((passed) => !passed).length

run('vitest', 'run', '--reporter=default', '--reporter=json', `--outputFile.json=${report}`)
const tests = countTests()
const sizeHolds = check('size', 'node', 'scripts/size.mjs')

const failed = tests.failed + failedChecks + (sizeHolds ? 0 : 1)
rmSync(results, { recursive: true })
for (const name of tests.late) console.log(`! only at another try: ${name}`)
if (!hasWebKit()) console.log('! left out: the tests in WebKit, which is installed only as root on Debian')
console.log(`\n${tests.passed} passed, ${failed} failed`)
process.exitCode = failed === 0 ? 0 : 1

/** @param {string} command @param {string[]} args */
function run(command, ...args) {
  const [program, rest] =
    command === 'node' ? [process.execPath, args] : ['npx', ['--no-install', command, ...args]]
  return spawnSync(program, rest, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
    env: { ...process.env, FENWYN_BUILT: '1' },
  }).status
}

/** @param {string} name @param {string} command @param {string[]} args */
function check(name, command, ...args) {
  const passed = run(command, ...args) === 0
  console.log(`${passed ? '✓' : '✗'} ${name}`)
  return passed
}

/** A run that ended without a report counts as one failure. */
function countTests() {
  try {
    const { numPassedTests, numFailedTests, success, testResults } = JSON.parse(readFileSync(report, 'utf8'))
    return {
      passed: numPassedTests,
      failed: Math.max(numFailedTests, success ? 0 : 1),
      late: testResults.flatMap(lateIn),
    }
  } catch {
    return { passed: 0, failed: 1, late: [] }
  }
}

/**
 * What failed at first and then passed: a busy machine, or a fault that shows only now and then.
 * @param {{ assertionResults: { status: string, fullName: string, failureMessages: string[] }[] }} file
 */
function lateIn({ assertionResults }) {
  return assertionResults
    .filter(({ status, failureMessages }) => status === 'passed' && failureMessages.length > 0)
    .map(({ fullName, failureMessages }) => `${fullName} (${failureMessages[0]?.split('\n')[0]})`)
}
