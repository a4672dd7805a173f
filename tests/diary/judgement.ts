/** What must hold when an evening is over and both phones have come to rest. */

import { type DiaryRow, KINDS } from '../../client/core/storage/diary'
import { nextOccurrenceId } from '../../client/diary/rules/todos'
import type { Space } from '../../service/diary/spaces'
import type { DiaryPhone, Done } from './evenings'

type End = Awaited<ReturnType<DiaryPhone['end']>>

/** Short lists and plans, with the names under which a phone keeps them. */
const LEARNED = ['teeth', 'milestones']
/** So often can one to-do be done in an evening. */
const MOST_TICKS = 8
const PLANS = ['feedPlans', 'medPlans', 'mealPlans', 'formulaPlans', 'supplyPlans']

export function wrongsOf(ends: End[], account: Space, children: string[]): string[] {
  const deeds = ends.flatMap((end) => end.deeds)
  return [
    ...ends.flatMap((end, index) =>
      differencesOf(end, deeds, account).map((wrong) => `phone ${index + 1}: ${wrong}`),
    ),
    ...deeds.flatMap((deed) => lostOf(deed, deeds, account)),
    ...spilt(deeds, account),
    ...twice(account, deeds),
    ...KINDS.flatMap((kind) => account.all(kind))
      .filter(({ babyId }) => babyId && !children.includes(babyId))
      .map((row) => `${textOf(row)} is of an unknown child`),
  ]
}

/** Each story belongs to one account, and a phone has that account open. */
export function strayStories(ends: End[], stories: [account: string, ids: string[]][]): string[] {
  const owners = (story: string) =>
    stories.flatMap(([account, ids]) => (ids.includes(story) ? [account] : []))
  const isRead = (story: string) => ends.some(({ account }) => owners(story).includes(account))
  const all = new Set(stories.flatMap(([, ids]) => ids))
  return [
    ...(all.size === 2 ? [] : [`${all.size} stories instead of 2`]),
    ...[...all].filter((story) => owners(story).length > 1).map((story) => `${story} is there twice`),
    ...[...all].filter((story) => !isRead(story)).map((story) => `nobody can read ${story}`),
  ]
}

// ---- Both phones show what the account holds ----

function differencesOf({ rows, meta, isStuck, ofGuest }: End, deeds: Done[], account: Space): string[] {
  const lists = LEARNED.flatMap((kind) =>
    account.all(kind).map(({ id, items }) => [`${kind}:${id}`, items, meta[`${kind}:${id}`]] as const),
  )
  // Killed over the deletion of an entry that was never sent, a phone shows it until it is deleted again.
  const isCutOff = (id: string) =>
    deeds.some((deed) => deed.id === id && deed.method === 'DELETE' && !deed.isSafe && !deed.error)
  const plans = PLANS.map((kind) => [kind, account.all(kind).map(planOf), meta[kind] ?? []] as const)
  return [
    ...(isStuck ? ['something still waits to be sent'] : []),
    ...ofGuest.map((word) => `it still knows of a guest: ${word}`),
    ...KINDS.flatMap((kind) => {
      // What was deleted before it was sent is nobody's but this phone's.
      const isShown = ({ id, deletedAt }: DiaryRow) => account.get(kind, id) || !(deletedAt || isCutOff(id))
      const shown = (rows[kind] ?? []).filter(isShown)
      return differences(account.all(kind), shown).map((one) => `${kind} ${one}`)
    }),
    ...[...lists, ...plans]
      .filter(([, wanted, found]) => inOrder(wanted) !== inOrder(found))
      .map(([name, wanted, found]) => `${name} ${inOrder(found)} instead of ${inOrder(wanted)}`),
  ]
}

function differences(account: DiaryRow[], phone: DiaryRow[]): string[] {
  const here = new Map(phone.map((row) => [row.id, row]))
  const there = new Set(account.map(({ id }) => id))
  return [
    ...phone.filter(({ id }) => !there.has(id)).map((row) => `${textOf(row)} is only here`),
    ...account.flatMap((row) => {
      const own = here.get(row.id)
      if (!own) return [`${textOf(row)} is missing`]
      const [wanted, found] = [textOf(row), textOf(own)]
      return wanted === found ? [] : [`${found} instead of ${wanted}`]
    }),
  ]
}

const planOf = ({ id: babyId, ...plan }: DiaryRow) => ({ ...plan, babyId })
/** Only sync knows the revision of a row. */
const textOf = ({ rev: _, ...row }: DiaryRow) => inOrder({ ...row, babyId: row.babyId ?? '' })

/** As text, whatever the order of fields and entries. */
function inOrder(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(inOrder).sort().join()}]`
  if (typeof value !== 'object' || value === null) return JSON.stringify(value) ?? 'null'
  const fields = Object.entries(value).filter(([, field]) => field !== undefined)
  return `{${fields
    .map(([name, field]) => `${name}:${inOrder(field)}`)
    .sort()
    .join()}}`
}

// ---- Nothing is lost, or comes back ----

const kindOf = (path: string) => {
  const [first = '', second = ''] = path.slice(1).split('/')
  const names: Record<string, string> = { breast: 'feedings', me: `${second}s` }
  return names[first] ?? first
}

/** What the app called safe and the account doesn't have. */
function lostOf(deed: Done, deeds: Done[], account: Space): string[] {
  const { method, path, id, body, mark, medicine, isSafe, isApart } = deed
  const kind = kindOf(path)
  // The diary that another one joins keeps its own plan.
  if (isSafe && medicine && !isApart && !inOrder(account.get('medPlans', id)).includes(medicine))
    return [`${medicine} are lost`]
  // Milk changes its portions, and is measured as a whole.
  if (!isSafe || kind === 'stash' || method === 'PUT') return []
  const row = account.get(kind, id)
  if (method === 'DELETE') {
    const isMadeAnew = deeds.some((other) => other.body?.done === true && comesOf(other).includes(id))
    return row && !row.deletedAt && !isMadeAnew ? [`${path} is still there`] : []
  }
  if (!row) {
    // Everybody has one note, and only the last one moves.
    const isOldNote =
      isApart &&
      deeds.slice(deeds.indexOf(deed) + 1).some((other) => other.isApart && other.path === '/notes')
    if (kind === 'notes' && isOldNote) return []
    const isDeleted = deeds.some(
      (other) =>
        (other.method === 'DELETE' && [other.id, ...comesOf(other)].includes(id)) ||
        (other.body?.done === false && comesOf(other).includes(id)),
    )
    const begun = deeds.filter((other) => other.mayJoin && kindOf(other.path) === kind)
    const isJoined = begun.length > 1 && begun.some((other) => other.id === id)
    return isDeleted || isJoined ? [] : [`${method} ${path} ${id} is lost`]
  }
  if (body?.photoId && !row.photoId) return [`${path} lost its photo`]
  return mark && !row[mark] ? [`${path} lost ${mark}`] : []
}

/** The to-dos that come of one, each when the last is done. */
function comesOf({ path, id }: Done): string[] {
  const ids: string[] = []
  for (let last = id; path.startsWith('/todos') && ids.length < MOST_TICKS; ids.push(last)) {
    last = nextOccurrenceId(last)
  }
  return ids
}

/** Whatever was poured together, told apart or used: there is as much milk as was pumped. */
function spilt(deeds: Done[], account: Space): string[] {
  const pumped = (some: Done[]) => some.reduce((sum, { pumpedMl = 0 }) => sum + pumpedMl, 0)
  const found = account.all('stash').reduce((sum, { amountMl }) => sum + Number(amountMl), 0)
  const [least, most] = [pumped(deeds.filter(({ isSafe }) => isSafe)), pumped(deeds)]
  return found >= least && found <= most ? [] : [`${found} ml of milk, but ${least} to ${most} were pumped`]
}

/** A child sleeps once at a time, and drinks so; two diaries may each have it begun. */
function twice(account: Space, deeds: Done[]): string[] {
  const most = deeds.some(({ isApart }) => isApart) ? 2 : 1
  const open = {
    sleeps: account.all('sleeps').filter(({ endedAt }) => !endedAt),
    feedings: account.all('feedings').filter(({ kind, endedAt }) => kind === 'breast' && !endedAt),
  }
  return Object.entries(open).flatMap(([kind, rows]) =>
    rows.length > most ? [`${rows.length} open ${kind}`] : [],
  )
}
