/** What the families have written in their diaries, with a growing number on each change, for phones to ask after. */

export type Row = { id: string; babyId?: string | null; [field: string]: unknown }

/** The newest state of an entry; without its row it has been deleted. */
type Change = { kind: string; id: string; rev: number; by: string; row?: Row }

const PAGE = 200
/** Lists that go to the phones whole, whenever something in them has changed. */
const WHOLE = ['feedPlans', 'medPlans', 'mealPlans', 'formulaPlans', 'supplyPlans']
/** Lists of a child that the phones fetch by themselves. */
const ASKED_FOR = ['teeth', 'milestones']

export type Space = ReturnType<typeof createSpace>

function createSpace(id: string, newsPage = PAGE) {
  let rev = 0
  let isReset = false
  /** The latest change of each entry, in the order of their revisions. */
  const changes = new Map<string, Change>()

  function note(kind: string, id: string, by: string, row?: Row) {
    const key = `${kind}/${id}`
    changes.delete(key)
    changes.set(key, { kind, id, by, rev: ++rev, row })
  }
  const all = (kind: string): Row[] =>
    [...changes.values()].flatMap((change) => (change.kind === kind && change.row) || [])

  return {
    id,
    all,
    get: (kind: string, id: string) => changes.get(`${kind}/${id}`)?.row,
    /** Whether there is such an entry or ever was: a write that comes late must not bring it back. */
    isKnown: (kind: string, id: string) => changes.has(`${kind}/${id}`),
    /** Whether it has been deleted. */
    isGone: (kind: string, id: string) => changes.has(`${kind}/${id}`) && !changes.get(`${kind}/${id}`)?.row,
    rev: () => rev,
    put: (kind: string, row: Row, by: string) => note(kind, row.id, by, row),
    remove: (kind: string, id: string, by: string) => note(kind, id, by),
    /** All that is written about a child goes with it. */
    removeBaby(babyId: string, by: string) {
      for (const { kind, id, row } of [...changes.values()]) {
        if (row && (row.babyId === babyId || id === babyId)) note(kind, id, by)
      }
      note('babies', babyId, by)
    },
    /** Lets the next phone that asks for news fetch the diary anew. */
    reset() {
      isReset = true
    },
    /** What a phone has missed since a revision, page by page. */
    news(since: number, reader: string) {
      const missed = [...changes.values()].filter((change) => change.rev > since)
      const page = missed.slice(0, newsPage)
      const more = missed.length > page.length
      const rows: Record<string, Row[]> = {}
      const touched = Object.fromEntries(ASKED_FOR.map((kind): [string, string[]] => [kind, []]))
      const lists: Record<string, object[]> = {}
      const deleted: { kind: string; id: string }[] = []
      for (const { kind, id, rev, row } of page) {
        if (touched[kind]) touched[kind].push(id)
        else if (kind === 'cheatsheets') lists.shelf = all(kind)
        else if (WHOLE.includes(kind)) lists[kind] = all(kind).map(planOf)
        else if (!row) deleted.push({ kind, id })
        else rows[kind] = [...(rows[kind] ?? []), { ...row, rev }]
      }
      const reset = isReset && since > 0
      if (reset) isReset = false
      const others = page.some(({ by }) => by !== reader)
      const next = (more ? page.at(-1)?.rev : undefined) ?? Math.max(rev, since)
      return { next, more, space: id, others, rows, deleted, touched, ...lists, ...(reset && { reset }) }
    },
  }
}

/** A plan goes by its child. */
export const planOf = ({ id: babyId, ...plan }: Row): object => ({ ...plan, babyId })

export type Spaces = ReturnType<typeof createSpaces>

export function createSpaces(newsPage?: number) {
  const spaces = new Map<string, Space>()
  return {
    of({ spaceId }: { spaceId: string }): Space {
      const space = spaces.get(spaceId) ?? createSpace(spaceId, newsPage)
      spaces.set(spaceId, space)
      return space
    },
  }
}
