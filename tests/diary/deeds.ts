/** What parents write in the diary of an evening. */

import { MINUTE_MS } from '../../client/core/platform/spans'
import type { DiaryRow, Kind } from '../../client/core/storage/diary'
import type { Chance } from '../queue/chance'

type Fields = Record<string, unknown>

/** Something that a parent does on a phone. */
export type Deed = {
  method: string
  path: string
  body?: Fields
  /** The entry that it is about. */
  id: string
  /** A field of this edit alone, which tells whether it has arrived. */
  mark?: string
  /** A medicine that it adds to the child's plan. */
  medicine?: string
  /** The milk that it pumps. */
  pumpedMl?: number
  /** The mother wrote it in another diary, which has come along into this one since. */
  isApart?: boolean
  /** It begins something of which there is one at a time: the entry may become part of another phone's. */
  mayJoin?: boolean
}

/** What a deed can go by. */
export type Scene = {
  chance: Chance
  /** An id or a name that nobody else has. */
  newId: () => string
  babyId: string
  /** What this phone shows, whoever wrote it. */
  rows: (kind: Kind) => Promise<DiaryRow[]>
  /** The plans that this phone shows, if it can. */
  medicines: () => Promise<Fields[] | undefined>
  /** Keeps a photo, and answers its id. */
  photograph: () => Promise<string>
  /** Milk that was poured together here, with what it was before. */
  poured: Map<string, DiaryRow[]>
}

const ago = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString()
/** By the calendar of the place. */
const today = () => new Date(Date.now()).toLocaleDateString('sv')

const creation = ({ newId }: Scene, path: string, body: Fields, more: Partial<Deed> = {}): Deed => {
  const id = newId()
  return { method: 'POST', path, body: { id, ...body }, id, ...more }
}

/** Something new, whatever the diary holds. */
const NEWS: ((scene: Scene) => Deed | Promise<Deed>)[] = [
  (scene) =>
    creation(scene, '/feedings', { at: ago(0), amountMl: 10 + scene.chance.below(200), milk: 'formula' }),
  (scene) => creation(scene, '/diapers', { at: ago(0), kind: 'wet' }),
  (scene) => creation(scene, '/moments', { at: ago(0), kind: 'moment', text: 'First smile' }),
  (scene) => creation(scene, '/me/mood', { at: ago(0), kind: 'mood', mood: 3 }),
  (scene) => creation(scene, '/notes', { text: 'She has eaten' }),
  (scene) => creation(scene, '/todos', { text: 'Bath', kind: 'do', repeat: 'day', due: today() }),
  (scene) => {
    const end = scene.chance.below(40)
    return creation(scene, '/sleeps', { startedAt: ago(end + 20), endedAt: ago(end) })
  },
  (scene) => creation(scene, '/sleeps', { startedAt: ago(scene.chance.below(30)) }, { mayJoin: true }),
  (scene) =>
    creation(scene, '/breast', { side: 'l', startedAt: ago(scene.chance.below(30)) }, { mayJoin: true }),
  async (scene) => creation(scene, '/moments', { at: ago(0), photoId: await scene.photograph() }),
  pump,
  pump,
  prescribe,
  prescribe,
  ({ babyId, chance }) => {
    const items = [{ name: 'Porridge', time: `0${6 + chance.below(3)}:00` }]
    return { method: 'PUT', path: `/meal-plans/${babyId}`, body: { items }, id: babyId }
  },
  ({ chance }) => {
    const tooth = 51 + chance.below(5)
    return { method: 'PUT', path: '/teeth', body: { tooth, date: today() }, id: `tooth ${tooth}` }
  },
]

function pump(scene: Scene): Deed {
  const pumpedMl = 10 + scene.chance.below(150)
  const portion = { amountMl: pumpedMl, place: 'fridge', pumpedAt: ago(scene.chance.below(60)) }
  return creation(scene, '/stash', portion, { pumpedMl })
}

/** Adds to what this phone knows of the plan; the other parent may do so at the same time. */
async function prescribe(scene: Scene): Promise<Deed> {
  const { babyId, newId, medicines } = scene
  const plans = await medicines()
  if (!plans) return pump(scene)
  const plan = plans.find((one) => one.babyId === babyId)
  const items: Fields[] = Array.isArray(plan?.items) ? plan.items : []
  const medicine = `drops ${newId()}`
  const body = {
    items: [...items, { name: medicine, times: ['08:00'] }],
    baseRev: plan?.rev ?? 0,
    seen: items.map(({ name }) => name),
  }
  return { method: 'PUT', path: `/med-plans/${babyId}`, body, id: babyId, medicine }
}

type Change = (row: DiaryRow, scene: Scene, others: DiaryRow[]) => Deed | undefined

const edit = (path: string, { id }: DiaryRow, body: Fields, mark?: string): Deed => ({
  method: 'PATCH',
  path: `${path}/${id}`,
  body,
  id,
  mark,
})
const deletion =
  (path: string) =>
  ({ id, deletedAt }: DiaryRow): Deed | undefined =>
    deletedAt ? undefined : { method: 'DELETE', path: `${path}/${id}`, id }

const isStored = ({ status }: DiaryRow) => status === 'stored'

/** What can be done with an entry of each kind. */
const CHANGES: [Kind, ...Change[]][] = [
  [
    'feedings',
    (row, { chance }) =>
      row.kind === 'bottle' ? edit('/feedings', row, { amountMl: 10 + chance.below(200) }) : undefined,
    ({ id, kind, endedAt }) =>
      kind === 'breast' && !endedAt
        ? { method: 'POST', path: `/breast/${id}`, body: { action: 'finish', at: ago(0) }, id }
        : undefined,
    deletion('/feedings'),
  ],
  [
    'moments',
    (row, { newId }) => {
      const mark = `edit${newId()}`
      return edit('/moments', row, { [mark]: true }, mark)
    },
    deletion('/moments'),
  ],
  [
    'sleeps',
    (row) =>
      row.endedAt
        ? edit('/sleeps', row, { note: 'Slept well' })
        : edit('/sleeps', row, { endedAt: ago(0), wake: true }),
    deletion('/sleeps'),
  ],
  [
    'todos',
    (row) => (row.deletedAt ? undefined : edit('/todos', row, { done: !row.doneAt, doneOn: today() })),
    deletion('/todos'),
  ],
  [
    'stash',
    (row, scene, others) => {
      const [second] = others.filter(isStored)
      if (!isStored(row) || !second) return undefined
      const deed = creation(scene, '/stash/merge', { ids: [row.id, second.id] })
      scene.poured.set(deed.id, [row, second])
      return deed
    },
    ({ id }, { poured }) => {
      const restore = poured
        .get(id)
        ?.map(({ id, amountMl, place, pumpedAt }) => ({ id, amountMl, place, pumpedAt }))
      return restore && { method: 'POST', path: '/stash/unmerge', body: { id, restore }, id }
    },
    (row, { chance, newId }) =>
      isStored(row)
        ? edit('/stash', row, { status: 'used', amountMl: 5 + chance.below(100), closeId: newId() })
        : undefined,
  ],
]

/** As often something new as a change of what somebody has written. */
export async function nextDeed(scene: Scene): Promise<Deed> {
  const { chance, rows } = scene
  const [kind, ...changes] = chance.pick(CHANGES)
  const shown = chance.is(0.6) ? await rows(kind) : []
  if (shown.length > 0) {
    const row = chance.pick(shown)
    const deed = chance.pick(changes)(
      row,
      scene,
      shown.filter((other) => other !== row),
    )
    if (deed) return deed
  }
  return chance.pick(NEWS)(scene)
}
