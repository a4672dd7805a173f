/** An evening without a browser: its pages are pretended, and so is the time, so that it costs next to none. */

import { createDatabases } from '../pretended/databases'
import { numbersBy } from '../pretended/numbers'
import { createLocks, openPage, type Program } from '../pretended/page'
import { createPageStorages } from '../pretended/pageStorage'
import { createTime, type Time } from '../pretended/time'
import { type Chance, chanceOf } from '../queue/chance'
import { type House, liveThrough, planOf } from './evening'
import type { DiaryPage } from './family'
import { createPhone, type Owner, type Stage } from './phone'

/**
 * The start of an evening whose plan sets none. It is fixed, so the same seed doesn't depend on
 * the real clock.
 */
const BEGIN = Date.parse('2026-06-10T18:00Z')
const SLOWEST_LINE_MS = 20
const SECOND_COPY = 'nuvika-queue'

/** Answers what went wrong; nothing, if all is well. */
export async function liveThroughInNode(program: Program, seed: number): Promise<string[]> {
  const before = process.env.TZ
  // Kept before the global one is replaced, so that the last step can put it back.
  const { randomUUID } = crypto
  const plan = planOf(seed)
  const { zone, begin = BEGIN } = plan
  // The zone and the drawn ids belong to the whole process, so two evenings must not overlap in
  // it.
  process.env.TZ = zone
  const time = createTime(begin)
  // The service draws its ids here, too.
  Object.assign(crypto, { randomUUID: numbersBy(chanceOf(seed + 4)).randomUUID })
  try {
    // Awaited here, so that a failure reaches the catch and the globals are put back only after
    // the evening has ended.
    return await time.until(liveThrough(plan, houseAt(time, program, chanceOf(seed + 3))))
  } catch (error) {
    return [`breaks off: ${error instanceof Error ? error.stack : error}`]
  } finally {
    process.env.TZ = before
    Object.assign(crypto, { randomUUID })
  }
}

/** `FENWYN_TELL=1` tells how an evening goes. */
const tell = (time: Time, who: string, what: string) => {
  // Seconds with three decimals, cut to the last nine characters: 1781114400.000 is told as
  // 14400.000.
  if (process.env.FENWYN_TELL) console.log(`${(time.now() / 1000).toFixed(3).slice(-9)} ${who} ${what}`)
}

function houseAt(time: Time, program: Program, chance: Chance): House {
  return {
    now: () => Math.floor(time.now()),
    pause: time.pause,
    during: time.during,
    handOut: async (owner, answer) => createPhone(stageOf(time, program, chance, owner, answer), owner),
  }
}

/**
 * What is created here outlives the pages: a page that is closed and opened again finds the same
 * databases, storages and locks.
 */
function stageOf(
  time: Time,
  program: Program,
  chance: Chance,
  { device: platform, number }: Owner,
  answer: (request: Request) => Promise<Response>,
): Stage {
  const databases = createDatabases()
  const storages = createPageStorages(databases.disk)
  const locks = createLocks()
  let isOnline = true
  const open = new Set<Pick<EventTarget, 'dispatchEvent'>>()
  const onTheWay = () => time.pause(chance.below(SLOWEST_LINE_MS))

  const who = `phone ${number}`
  // The network is checked once, before the first wait. A request already on its way still reaches
  // the service if the phone goes offline meanwhile.
  async function send(request: Request) {
    const { pathname, search } = new URL(request.url)
    const asked = `${request.method} ${pathname}${search}`
    if (!isOnline) throw new TypeError('Failed to fetch')
    await onTheWay()
    try {
      const answered = await answer(request)
      const kind = answered.headers.get('Content-Type')?.includes('html') ? ' (a page)' : ''
      tell(time, who, `hears ${answered.status}${kind} to ${asked}`)
      // A body can be read only once, so a clone is read and the page keeps its own.
      if (process.env.FENWYN_TELL === '2') tell(time, who, await answered.clone().text())
      await onTheWay()
      return answered
    } catch (error) {
      tell(time, who, `hears nothing to ${asked}`)
      throw error
    }
  }

  return {
    now: () => Math.floor(time.now()),
    tell: (what) => tell(time, who, what),
    pause: time.pause,
    // Goes past `send`, so it takes no time on the line and works while the phone is offline.
    ask: async (question) => (await answer(new Request(`http://family.test${question}`))).text(),
    async openPage(_, shell, aheadMs) {
      const device = { platform, shell, databases, storages, locks, fetch: send, isOnline: () => isOnline }
      const { window, close } = openPage(program, device, { time, chance, aheadMs })
      const family: DiaryPage = Reflect.get(window, 'family')
      open.add(window)
      // Taken out first, so that a closed page hears of no later change of the network.
      const end = () => {
        open.delete(window)
        close()
      }
      return { family, close: end }
    },
    setOnline(next) {
      if (next === isOnline) return
      // Set before the events go out, so that a listener that sends at once meets the new state.
      isOnline = next
      for (const window of open) window.dispatchEvent(new Event(next ? 'online' : 'offline'))
    },
    setFull(isFull) {
      databases.disk.isFull = isFull
    },
    forgetDatabase: async (name) => databases.forget(name),
    async forgetPage() {
      storages.forget()
      databases.forget(SECOND_COPY)
    },
    forgetPageStorage: storages.forget,
    pageStorage: storages.everything,
    isAllInShell: () => storages.getItem('nuvika.unsaved') === null,
    async hasWholeCopy() {
      // Of a diary that is on its way to another account there is no second note.
      if (storages.getItem('nuvika.merging') !== null) return false
      const copy = databases.peek(SECOND_COPY, 'q', 'nuvika:queue')
      // The revision is stored as text, so '7' matches a copy with rev 7. Without a copy, `Object`
      // gives an empty object, whose missing rev equals no number, and the answer is false.
      return Object(copy).rev === Number(storages.getItem('nuvika:queue.rev'))
    },
  }
}
