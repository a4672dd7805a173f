/** What parents write in the diary of an evening. */

import { listOf, recordOf } from '../../client/core/platform/outside'
import { DAY_MS, MINUTE_MS } from '../../client/core/platform/spans'
import type { DiaryRow, Kind } from '../../client/core/storage/diary'
import { breastAction, timedFeeding } from '../../client/diary/rules/breastTimer'
import { nextOccurrenceId } from '../../client/diary/rules/todos'
import type { Chance } from '../queue/chance'

type Fields = Record<string, unknown>

/** Something that a parent does on a phone. */
export type Deed = {
  method: string
  path: string
  body?: Fields
  /** The entry that it is about. */
  id: string
  /**
   * What is so from then on, until somebody says something else. Things go by names such as `weights/<id>/grams`; of
   * `weights/<id>` it tells whether there is such an entry.
   */
  says: Fields
  /** The first that is said about an entry. */
  isNew?: boolean
  /** The child that it is about, when that isn't the usual one. */
  child?: string
  /** The milk that it pumps. */
  pumpedMl?: number
  /** A medicine that it adds to the child's plan. */
  medicine?: string
  /** The photo that goes with a message, in bytes. */
  photoBytes?: number
  /** It begins something of which there is one at a time: the entry may become part of another phone's. */
  mayJoin?: boolean
}

/** It depends on what the other parent has done meanwhile. */
export const ANYTHING = 'anything'

/** What a deed can go by. */
export type Scene = {
  chance: Chance
  /** The right time. */
  now: () => number
  /** An id or a name that nobody else has. */
  newId: () => string
  /** A number from 10 on that nobody else says this evening. */
  newNumber: () => number
  babyId: string
  account: string
  /** A child that was added on this phone and can be seen there, or may be added. */
  child: { id?: string; isWelcome: boolean }
  /** What this phone shows, whoever wrote it. */
  rows: (kind: Kind) => Promise<DiaryRow[]>
  /** The plans that this phone shows, if it can. */
  plans: (path: string) => Promise<Fields[] | undefined>
  /** Keeps a photo, and answers its id. */
  photograph: () => Promise<string>
  /** The photos of the evening are large. */
  isLarge: boolean
  /** Milk that was poured together here, with what it was before. */
  poured: Map<string, DiaryRow[]>
}

const ago = ({ now }: Scene, minutes: number) => new Date(now() - minutes * MINUTE_MS).toISOString()
/** By the calendar of the place. */
const dayOf = ({ now }: Scene, daysAgo = 0) => new Date(now() - daysAgo * DAY_MS).toLocaleDateString('sv')

/** What each of these fields is from now on. */
const fieldsOf = (thing: string, fields: Fields): Fields =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [`${thing}/${name}`, value]))

// ---- Entries that stay as they are written ----

type Entry = {
  path: string
  kind: Kind
  /** What it says, by a number that nobody else says. */
  fields: (number: number) => Fields
  /** What may be corrected later. */
  corrected?: (number: number) => Fields
}

const note = (number: number) => ({ note: `Note ${number}` })

const ENTRIES: Entry[] = [
  {
    ...{ path: '/feedings', kind: 'feedings', fields: (amountMl) => ({ amountMl, milk: 'formula' }) },
    corrected: (amountMl) => ({ amountMl }),
  },
  { path: '/diapers', kind: 'diapers', fields: () => ({ kind: 'wet' }), corrected: note },
  {
    ...{ path: '/weights', kind: 'weights', fields: (number) => ({ grams: 3000 + number }) },
    corrected: (number) => ({ grams: 3000 + number }),
  },
  {
    ...{ path: '/marks', kind: 'marks', fields: (number) => ({ kind: 'bath', durationMs: number * 1000 }) },
    corrected: (number) => ({ durationMs: number * 1000 }),
  },
  { path: '/solids', kind: 'solids', fields: (number) => ({ food: `Pear ${number}` }), corrected: note },
  {
    ...{ path: '/health/events', kind: 'health' },
    ...{ fields: (number) => ({ kind: 'temp', tempTenths: 350 + (number % 60) }), corrected: note },
  },
  {
    ...{ path: '/visits', kind: 'visits', fields: (number) => ({ whom: `Doctor ${number}` }) },
    corrected: (number) => ({ whom: `Doctor ${number}` }),
  },
  {
    ...{
      path: '/moments',
      kind: 'moments',
      fields: (number) => ({ kind: 'moment', text: `Smile ${number}` }),
    },
    corrected: (number) => ({ text: `Laugh ${number}` }),
  },
  { path: '/pumpings', kind: 'pumpings', fields: (totalMl) => ({ totalMl }), corrected: note },
  { path: '/me/mood', kind: 'moods', fields: () => ({ kind: 'mood', mood: 3 }) },
]

function entryOf(scene: Scene): Deed {
  const { path, kind, fields } = scene.chance.pick(ENTRIES)
  const body = fields(scene.newNumber())
  const child = scene.child.id && kind !== 'moods' && scene.chance.is(0.3) ? scene.child.id : undefined
  const deed = creation(
    scene,
    child ? `${path}?baby=${child}` : path,
    { at: ago(scene, 0), ...body },
    kind,
    body,
  )
  return { ...deed, child }
}

function creation(scene: Scene, path: string, body: Fields, kind: Kind, fields: Fields = {}): Deed {
  const id = scene.newId()
  const says = { [`${kind}/${id}`]: true, ...fieldsOf(`${kind}/${id}`, fields) }
  return { method: 'POST', path, body: { id, ...body }, id, isNew: true, says }
}

/** Whoever looks at an entry has its child open. */
const addressOf = (path: string, { id, babyId }: DiaryRow) =>
  babyId ? `${path}/${id}?baby=${babyId}` : `${path}/${id}`

const edit = (path: string, kind: Kind, row: DiaryRow, body: Fields, says = body): Deed => ({
  ...{ method: 'PATCH', path: addressOf(path, row), body, id: row.id },
  says: fieldsOf(`${kind}/${row.id}`, says),
})

const deletion = (path: string, kind: Kind, row: DiaryRow): Deed => ({
  ...{ method: 'DELETE', path: addressOf(path, row), id: row.id },
  says: { [`${kind}/${row.id}`]: false },
})

// ---- Something new, whatever the diary holds ----

type News = (scene: Scene) => Deed | Promise<Deed>

const NEWS: News[] = [
  ...[entryOf, entryOf, entryOf, entryOf, entryOf],
  (scene) => creation(scene, '/notes', { text: 'She has eaten' }, 'notes'),
  (scene) =>
    creation(scene, '/todos', { text: 'Bath', kind: 'do', repeat: 'day', due: dayOf(scene) }, 'todos'),
  (scene) => {
    const end = scene.chance.below(40)
    const times = { startedAt: ago(scene, end + 20), endedAt: ago(scene, end) }
    return creation(scene, '/sleeps', times, 'sleeps')
  },
  (scene) => {
    const begin = { startedAt: ago(scene, scene.chance.below(30)) }
    return { ...creation(scene, '/sleeps', begin, 'sleeps'), mayJoin: true }
  },
  (scene) => {
    const begin = { side: 'l', startedAt: ago(scene, scene.chance.below(30)) }
    return { ...creation(scene, '/breast', begin, 'feedings'), mayJoin: true }
  },
  async (scene) => {
    const photoId = await scene.photograph()
    return creation(scene, '/moments', { at: ago(scene, 0), photoId }, 'moments', { photoId })
  },
  ...[say, pump, pump, prescribe, prescribe, feedAnotherFormula, learn, learn, set, set, addChild],
  (scene) => {
    const items = [{ name: 'Porridge', time: `0${scene.chance.below(10)}:${(scene.newNumber() % 50) + 10}` }]
    return plan(scene, 'PUT', 'meal', { items }, { items })
  },
  (scene) => {
    const id = scene.newId()
    const item = { id, at: ago(scene, 0), key: 'diapers', type: 'add', amount: scene.newNumber() }
    return plan(scene, 'POST', 'supply', item, { [id]: true })
  },
]

function pump(scene: Scene): Deed {
  const pumpedMl = scene.newNumber()
  const portion = { amountMl: pumpedMl, place: 'fridge', pumpedAt: ago(scene, scene.chance.below(60)) }
  // It may be poured together with other milk; what counts is how much there is.
  return { ...creation(scene, '/stash', portion, 'stash'), says: {}, pumpedMl }
}

/** To the developers, at times with a photo as large as one that may wait. */
function say({ chance, newId, isLarge }: Scene): Deed {
  const id = newId()
  const photoBytes = isLarge ? 600_000 + chance.below(150_000) : 0
  const says = { [`messages/${id}`]: true }
  return {
    method: 'POST',
    path: '/feedback',
    body: { text: 'It was a long day' },
    id,
    isNew: true,
    says,
    photoBytes,
  }
}

const plan = ({ babyId }: Scene, method: string, kind: string, body: Fields, says: Fields): Deed => ({
  ...{ method, path: `/${kind}-plans/${babyId}`, body, id: babyId },
  says: fieldsOf(`${kind}Plans/${babyId}`, says),
})

/** Adds to what this phone knows of the plan; the other parent may do so at the same time. */
async function prescribe(scene: Scene): Promise<Deed> {
  const known = await planShown(scene, '/med-plans')
  if (!known) return pump(scene)
  const medicine = `drops ${scene.newId()}`
  const body = {
    items: [...known.items, { name: medicine, times: ['08:00'] }],
    baseRev: known.rev,
    seen: known.items.map(({ name }) => name),
  }
  return { ...plan(scene, 'PUT', 'med', body, { [medicine]: true }), medicine }
}

async function feedAnotherFormula(scene: Scene): Promise<Deed> {
  const known = await planShown(scene, '/formula-plans')
  if (!known) return pump(scene)
  const id = scene.newId()
  const formula = { id, name: 'Milk', from: dayOf(scene), to: null, sw: null, days: 0, verdict: null }
  const body = {
    items: [...known.items, { ...formula, reasons: [], ok: [] }],
    baseRev: known.rev,
    seen: known.items.map((item) => item.id),
    base: known.items,
  }
  return { ...plan(scene, 'PUT', 'formula', body, { [id]: true }), medicine: id }
}

async function planShown({ plans, babyId }: Scene, path: string) {
  const shown = await plans(path)
  if (!shown) return undefined
  const { items, rev = 0 } = shown.find((one) => one.babyId === babyId) ?? {}
  return { items: listOf(items).map(recordOf), rev }
}

/** A tooth, or a skill; sometimes it wasn't one after all. */
function learn(scene: Scene): Deed {
  const { babyId, chance, newNumber } = scene
  const date = chance.is(0.8) ? dayOf(scene, newNumber()) : null
  const [path, body] = chance.is(0.5)
    ? ['teeth', { tooth: 51 + chance.below(5), date }]
    : ['milestones', { skill: chance.pick(['smile', 'roll', 'sit']), date }]
  const thing = `${path}/${babyId}/${body.tooth ?? body.skill}`
  return { method: 'PUT', path: `/${path}`, body, id: thing, says: { [thing]: date } }
}

/** Changes a setting of this parent, of the family, or of the child. */
function set(scene: Scene): Deed {
  const { chance, babyId, account, newNumber } = scene
  const on = chance.is(0.5)
  const units = on ? 'us' : 'metric'
  const way = on ? 'wake' : 'cal'
  const name = `Mira ${newNumber()}`
  const [path, body, says] = chance.pick<[path: string, body: Fields, says: Fields]>([
    ['/me/units', { units }, { [`me/${account}/units`]: units }],
    ['/space/features', { key: 'ownPace', on }, { 'space/features/ownPace': on }],
    ['/space/day-way', { way }, { 'space/settings/dayWay': way }],
    [`/babies/${babyId}`, { name }, { [`babies/${babyId}/name`]: name }],
  ])
  return { method: 'PATCH', path, body, id: path, says }
}

/** Adds a child to the family, or takes it out again. */
function addChild(scene: Scene): Deed {
  const { child, newId, chance } = scene
  if (child.id && chance.is(0.5)) {
    const { id } = child
    child.id = undefined
    return { method: 'DELETE', path: `/babies/${id}`, id, says: { [`babies/${id}`]: false } }
  }
  if (!child.isWelcome) return entryOf(scene)
  child.isWelcome = false
  const id = newId()
  const body = { id, name: 'Tim', sex: 'm', birthDate: dayOf(scene, 30) }
  return { method: 'POST', path: '/babies', body, id, isNew: true, says: { [`babies/${id}`]: true } }
}

// ---- What can be done with an entry of each kind ----

type Change = (row: DiaryRow, scene: Scene, others: DiaryRow[]) => Deed | undefined

const isStored = ({ status }: DiaryRow) => status === 'stored'
const isBreast = ({ kind }: DiaryRow) => kind === 'breast'

const CHANGES: [Kind, ...Change[]][] = [
  ...ENTRIES.map(({ path, kind, corrected }): [Kind, ...Change[]] => [
    kind,
    (row, { newNumber }) =>
      corrected && !isBreast(row) ? edit(path, kind, row, corrected(newNumber())) : undefined,
    (row) => deletion(path, kind, row),
  ]),
  ['feedings', nurse, nurse],
  [
    'sleeps',
    (row, scene) =>
      row.endedAt
        ? edit('/sleeps', 'sleeps', row, note(scene.newNumber()))
        : edit('/sleeps', 'sleeps', row, { endedAt: ago(scene, 0), wake: true }, {}),
    (row) => deletion('/sleeps', 'sleeps', row),
  ],
  [
    'todos',
    (row, scene) => {
      if (row.deletedAt) return restored(row)
      const next = { [`todos/${nextOccurrenceId(row.id)}`]: ANYTHING }
      const deed = edit('/todos', 'todos', row, { done: !row.doneAt, doneOn: dayOf(scene) }, {})
      return { ...deed, says: next }
    },
    (row) => (row.deletedAt ? restored(row) : deletion('/todos', 'todos', row)),
  ],
  [
    'stash',
    (row, scene, others) => {
      const [second] = others.filter(isStored)
      if (!isStored(row) || !second) return undefined
      const deed = creation(scene, '/stash/merge', { ids: [row.id, second.id] }, 'stash')
      scene.poured.set(deed.id, [row, second])
      return { ...deed, says: {} }
    },
    ({ id }, { poured }) => {
      const restore = poured
        .get(id)
        ?.map(({ id, amountMl, place, pumpedAt }) => ({ id, amountMl, place, pumpedAt }))
      return restore && { method: 'POST', path: '/stash/unmerge', body: { id, restore }, id, says: {} }
    },
    (row, { chance, newId }) =>
      isStored(row)
        ? edit(
            '/stash',
            'stash',
            row,
            { status: 'used', amountMl: 5 + chance.below(100), closeId: newId() },
            {},
          )
        : undefined,
  ],
]

const restored = ({ id }: DiaryRow): Deed => ({
  ...{ method: 'PATCH', path: `/todos/${id}`, body: { restore: true }, id },
  says: { [`todos/${id}`]: true },
})

/** The child drinks at the breast, and makes a pause now and then; in the end it must be as long as it was. */
function nurse(row: DiaryRow, scene: Scene): Deed | undefined {
  if (!isBreast(row) || row.endedAt) return undefined
  const action = scene.chance.pick([row.resumedAt ? 'pause' : 'resume', 'finish'] as const)
  const now = scene.now()
  const alone = { open: () => false, newer: () => false }
  const outcome = breastAction(timedFeeding(row), action, now, now, undefined, alone)
  if ('fail' in outcome || !outcome.patch) return undefined
  const { durationMs } = outcome.patch
  return {
    ...{
      method: 'POST',
      path: `/breast/${row.id}`,
      body: { action, at: new Date(now).toISOString() },
      id: row.id,
    },
    says: durationMs === undefined ? {} : { [`feedings/${row.id}/durationMs`]: durationMs },
  }
}

/** As often something new as a change of what somebody has written. */
export async function nextDeed(scene: Scene): Promise<Deed> {
  const { chance, rows, isLarge } = scene
  if (isLarge && chance.is(0.3)) return say(scene)
  const [kind, ...changes] = chance.pick(CHANGES)
  const shown = chance.is(0.6) ? await rows(kind) : []
  if (shown.length > 0) {
    const row = chance.pick(shown)
    const others = shown.filter((other) => other !== row)
    const deed = chance.pick(changes)(row, scene, others)
    if (deed) return deed
  }
  return chance.pick(NEWS)(scene)
}
