// Lives through a written week of a family on a pretend phone, and prints what rang, what waits to ring, what the
// widget was given and what the lock screen says: `npm run week -- ios` or `npm run week -- android`.
import { runnerImport } from 'vite'

const [platform = 'ios'] = process.argv.slice(2)
if (platform !== 'ios' && platform !== 'android') throw new Error(`There is no phone with ${platform}.`)

/** The widget has far more; these say how the day goes. */
const SHOWN = [
  'sleepStartedAt',
  'lastFeedingAt',
  'feedNextAt',
  'todayFeedings',
  'doseMed',
  'doseAt',
  'dueKind',
]
const MOST_LINES = 8

/** @type {{ module: typeof import('../tests/week/week.ts') }} */
const { module } = await runnerImport(new URL('../tests/week/week.ts', import.meta.url).pathname, {
  configFile: false,
  logLevel: 'error',
})
/** @type {Record<string, unknown>} */
let before = {}
const { complaints } = await module.liveWeek(platform, ({ at, what, rang, waits, lock, widget }) => {
  const changes = SHOWN.filter((name) => widget[name] !== before[name]).map((name) => {
    const value = widget[name]
    return `${name} ${typeof value === 'string' && name.endsWith('At') ? module.timeOf(value) : value}`
  })
  before = widget
  console.log(`\n${module.timeOf(at)}  ${what}`)
  print('rang', rang)
  print('waits', waits)
  print('widget', Object.keys(widget).length > 0 ? changes : ['nothing'])
  print('lock screen', lock)
})
if (complaints.length > 0) console.log(`\nThe page complained:\n${complaints.join('\n')}`)

/** @param {string} name @param {string[]} lines */
function print(name, lines) {
  const more = lines.length - MOST_LINES
  const shown = more > 1 ? [...lines.slice(0, MOST_LINES), `and ${more} more`] : lines
  for (const [index, line] of shown.entries()) console.log(`  ${(index === 0 ? name : '').padEnd(13)}${line}`)
}
