// What it costs to bring a phone's reminders and its widget in line with the diary. A story may be playing meanwhile.
import { runnerImport } from 'vite'
import { SLOWDOWN, tasksOf } from './work.mjs'

const DAYS = 60
const ROUNDS = 3

export default async function reminders() {
  /** @type {{ module: typeof import('../../tests/week/week.ts') }} */
  const { module } = await runnerImport(new URL('../../tests/week/week.ts', import.meta.url).pathname, {
    configFile: false,
    logLevel: 'error',
  })
  const { openPage, close } = await module.openWeek('ios')
  const page = await openPage()
  await page.evaluate(
    async (names) => {
      for (const name of names) {
        const child = { id: crypto.randomUUID(), name, sex: 'f', birthDate: '2026-01-15' }
        await window.week.write('POST', '/babies', child)
      }
    },
    ['Mia', 'Leo', 'Noa'],
  )
  await page.evaluate((days) => window.week.livedFor(days), DAYS)
  const runs = []
  for (let round = 0; round < ROUNDS; round++) {
    const tasks = await tasksOf(page, () => page.evaluate(() => window.week.open()))
    const whole = tasks.reduce((sum, ms) => sum + ms, 0)
    runs.push({ 'a whole run': Math.round(whole), 'longest hold': Math.round(Math.max(...tasks)) })
  }
  console.log(
    `Reminders of three children with ${DAYS} days each, on a processor ${SLOWDOWN} times slower, in ms:`,
  )
  console.table(runs)
  await close()
}
