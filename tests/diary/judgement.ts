/** What must hold when an evening is over and both phones have come to rest. */

import { isRecord, listOf, recordOf } from '../../client/core/platform/outside'
import { type DiaryRow, KINDS } from '../../client/core/storage/diary'
import type { Space } from '../../service/diary/spaces'
import { type Account, lossesOf } from './losses'
import type { DiaryPhone, Done } from './phone'

type End = Awaited<ReturnType<DiaryPhone['end']>>

/** Short lists and plans, with the names under which a phone keeps them. */
const LEARNED = ['teeth', 'milestones']
const PLANS = ['feedPlans', 'medPlans', 'mealPlans', 'formulaPlans', 'supplyPlans']
/** Of the profile, what the evenings change. */
const SETTINGS = ['units', 'features', 'dayWay']

export function wrongsOf(ends: End[], account: Account): string[] {
  const deeds = ends.flatMap((end) => end.deeds)
  return [
    ...ends.flatMap((end, index) =>
      differencesOf(end, account).map((wrong) => `phone ${index + 1}: ${wrong}`),
    ),
    ...lossesOf(
      ends.map((end) => end.deeds),
      account,
    ),
    ...(account.refused.some((write) => write.includes('/stash')) ? [] : spilt(deeds, account.diary)),
    ...twice(account.diary, deeds),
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

function differencesOf(end: End, { diary, profiles }: Account): string[] {
  const { rows, meta, isStuck, ofGuest, deeds, profile } = end
  const lists = LEARNED.flatMap((kind) =>
    diary.all(kind).map(({ id, items }) => [`${kind}:${id}`, items, meta[`${kind}:${id}`]] as const),
  )
  // Killed over the deletion of an entry that was never sent, a phone shows it until it is deleted again.
  const isCutOff = (id: string) =>
    deeds.some((deed) => deed.id === id && deed.method === 'DELETE' && !deed.isSafe && !deed.error)
  const plans = PLANS.map((kind) => [kind, diary.all(kind).map(planOf), meta[kind] ?? []] as const)
  const copied = { ...recordOf(meta.user), ...recordOf(meta.space), babies: meta.babies }
  return [
    ...(isStuck ? ['something still waits to be sent'] : []),
    ...ofGuest.map((word) => `it still knows of a guest: ${word}`),
    ...KINDS.flatMap((kind) => {
      // What was deleted before it was sent is nobody's but this phone's.
      const isShown = ({ id, deletedAt }: DiaryRow) => diary.get(kind, id) || !(deletedAt || isCutOff(id))
      const shown = (rows[kind] ?? []).filter(isShown)
      return differences(diary.all(kind), shown).map((one) => `${kind} ${one}`)
    }),
    ...[
      ...lists,
      ...plans,
      ...settingsOf(profiles[end.account], profile),
      ...settingsOf(profiles[end.account], copied),
    ]
      .filter(([, wanted, found]) => inOrder(wanted) !== inOrder(found))
      .map(([name, wanted, found]) => `${name} ${inOrder(found)} instead of ${inOrder(wanted)}`),
  ]
}

/** What a phone has of the profile, as far as the service says anything about it. */
function settingsOf(wanted: Record<string, unknown> = {}, shown: unknown) {
  const own = recordOf(shown)
  const named = SETTINGS.filter((name) => (wanted[name] ?? null) !== null)
  const childrenIn = (from: Record<string, unknown>) =>
    listOf(from.babies)
      .map(recordOf)
      .map(({ id, name, sex, birthDate }) => ({ id, name, sex, birthDate }))
  return [
    ...named.map((name) => [name, wanted[name], own[name]] as const),
    ['children', childrenIn(wanted), childrenIn(own)] as const,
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

/** As text, whatever the order of fields and entries; an empty field says as much as none. */
function inOrder(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(inOrder).sort().join()}]`
  if (!isRecord(value)) return JSON.stringify(value) ?? 'null'
  const fields = Object.entries(value).filter(([, field]) => (field ?? undefined) !== undefined)
  return `{${fields
    .map(([name, field]) => `${name}:${inOrder(field)}`)
    .sort()
    .join()}}`
}

// ---- What is counted as a whole ----

/** Whatever was poured together, told apart or used: there is as much milk as was pumped. */
function spilt(deeds: Done[], diary: Space): string[] {
  const pumped = (some: Done[]) => some.reduce((sum, { pumpedMl = 0 }) => sum + pumpedMl, 0)
  const found = diary.all('stash').reduce((sum, { amountMl }) => sum + Number(amountMl), 0)
  const [least, most] = [pumped(deeds.filter(({ isSafe }) => isSafe)), pumped(deeds)]
  return found >= least && found <= most ? [] : [`${found} ml of milk, but ${least} to ${most} were pumped`]
}

/** A child sleeps once at a time, and drinks so; two diaries may each have it begun. */
function twice(diary: Space, deeds: Done[]): string[] {
  const most = deeds.some(({ isApart }) => isApart) ? 2 : 1
  const open = {
    sleeps: diary.all('sleeps').filter(({ endedAt }) => !endedAt),
    feedings: diary.all('feedings').filter(({ kind, endedAt }) => kind === 'breast' && !endedAt),
  }
  return Object.entries(open).flatMap(([kind, rows]) =>
    rows.length > most ? [`${rows.length} open ${kind}`] : [],
  )
}
