// Lives through a written week of a family on a pretend phone, prints what rang, what waits to ring, what the widget was
// given and what the lock screen says, and ends with what went wrong: `npm run week`, or `npm run week -- android`.
// `npm run week -- all` does so on both phones, in several time zones and where the clocks change, and prints only faults;
// `npm run week -- all Kolkata` keeps to one zone.
import { runnerImport } from 'vite'

const [choice = 'ios', place = ''] = process.argv.slice(2)
if (!['ios', 'android', 'all'].includes(choice)) throw new Error(`There is no phone with ${choice}.`)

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

/** @param {string} file */
const load = (file) =>
  runnerImport(new URL(`../tests/week/${file}`, import.meta.url).pathname, {
    configFile: false,
    logLevel: 'error',
  })
/** @type {{ module: typeof import('../tests/week/checks.ts') }} */
const {
  module: { faultsOf, liveWeek, timeOf, WEEKS },
} = await load('checks.ts')

const isTold = choice !== 'all'
/** @param {'ios' | 'android'} platform @param {import('../tests/week/family.ts').Week} week */
async function live(platform, week) {
  const faults = faultsOf(await liveWeek(platform, week, isTold ? teller() : undefined), week)
  console.log(`\n${platform}, ${week.zone}, from ${week.from}: ${faults.join('\n  ') || 'all is well'}`)
  if (faults.length > 0) process.exitCode = 1
}

const weeks = WEEKS.filter(({ zone }) => zone.includes(place))
for (const week of isTold ? weeks.slice(0, 1) : weeks) {
  // Both phones at once: they are in one time zone.
  await Promise.all([choice !== 'android' && live('ios', week), choice !== 'ios' && live('android', week)])
}

function teller() {
  /** @type {Record<string, unknown>} */
  let before = {}
  /** @param {import('../tests/week/week.ts').Told} told */
  return ({ at, what, rang, waits, lock, widget }) => {
    const changes = SHOWN.filter((name) => widget[name] !== before[name]).map((name) => {
      const value = widget[name]
      return `${name} ${typeof value === 'string' && name.endsWith('At') ? timeOf(value) : value}`
    })
    before = widget
    console.log(`\n${timeOf(at)}  ${what}`)
    print('rang', rang)
    print('waits', waits)
    print('widget', Object.keys(widget).length > 0 ? changes : ['nothing'])
    print('lock screen', lock)
  }
}

/** @param {string} name @param {string[]} lines */
function print(name, lines) {
  const more = lines.length - MOST_LINES
  const shown = more > 1 ? [...lines.slice(0, MOST_LINES), `and ${more} more`] : lines
  for (const [index, line] of shown.entries()) console.log(`  ${(index === 0 ? name : '').padEnd(13)}${line}`)
}
