import { listOf } from '../platform/outside'

type Body = Record<string, unknown>

const HEALTH_PATH =
  /^\/(visits|vaccinations|milestones|teeth|weights|health|med-plans|solids|moments|labs)([/?]|$)/
const MOOD_PATH = /^\/me\/mood([/?]|$)/

const counts = { health: 0, mood: 0 }

/** Screens that show a summary compare these to learn that it has grown old. */
export const healthWriteCount = () => counts.health
export const moodWriteCount = () => counts.mood

export function countWrite(path: string): void {
  if (HEALTH_PATH.test(path)) counts.health++
  if (MOOD_PATH.test(path)) counts.mood++
}

/** Whether an edit opens an entry again that had ended. */
export const reopensEntry = (body: Body) => 'wake' in body || body.endedAt === null

/** Two queued edits of one plan: the later one still builds on what the service had before the first. */
export function keepBaseOfQueued(earlier: Body | undefined, later: Body): Body {
  if (earlier?.baseRev === undefined || later.baseRev === undefined) return later
  return {
    ...later,
    baseRev: earlier.baseRev,
    seen: [...new Set([...listOf(earlier.seen), ...listOf(later.seen)])],
    from: earlier.from ?? earlier.seen ?? [],
    // What the later one was made from holds the earlier one's changes already.
    base: earlier.base,
  }
}
