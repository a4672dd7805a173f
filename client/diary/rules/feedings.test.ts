/*
 * Pins down the rules of feedings on a fixed clock: `at` turns minutes since noon into an instant
 * and `timeOf` turns them into ISO text, so each expected value reads as plain minutes. The first
 * group covers the start, the end and the next feeding. The timer tests mostly go through `tap`,
 * which plays a row of button presses and hands the patched feeding from one press to the next.
 * Edits are a table of cases, each comparing the whole patch.
 */
import { describe, expect, it } from 'vitest'
import { MINUTE_MS } from '../../core/platform/spans'
import { breastAction, breastEndGuess, retimeBreast, type TimedFeeding, timeFieldsToIso } from './breastTimer'
import { feedingPatch } from './feedingEdits'
import { feedAnchorTime, ownFeedEstimate, withFeedStart } from './feedings'

const NOON = Date.parse('2026-03-09T12:00:00Z')
/** Minutes since noon. */
const at = (minute: number) => NOON + minute * MINUTE_MS
const timeOf = (minute: number) => new Date(at(minute)).toISOString()

/**
 * The left side has been running since noon. `durationMs` holds what was counted before
 * `resumedAt`, so it is still 0 here.
 */
const running: TimedFeeding = {
  kind: 'breast',
  side: 'l',
  at: at(0),
  startedAt: at(0),
  resumedAt: at(0),
  endedAt: null,
  durationMs: 0,
}
/**
 * It spans 30 minutes but counts only 20, so a test can tell the length of a feeding from the
 * distance between its start and its end.
 */
const finished: TimedFeeding = {
  ...running,
  at: at(30),
  resumedAt: null,
  endedAt: at(30),
  durationMs: 20 * MINUTE_MS,
}

describe('a feeding', () => {
  it('counts from its start, or from its end', () => {
    const breast = { at: timeOf(30), endedAt: timeOf(30), durationMs: 10 * MINUTE_MS }
    // Without `startedAt` the start is worked out backwards: 30 - 10 = minute 20. The next line
    // shows that a stored start wins over this sum.
    expect(feedAnchorTime(breast, 'start')).toBe(at(20))
    expect(feedAnchorTime({ ...breast, startedAt: timeOf(5) }, 'start')).toBe(at(5))
    expect(feedAnchorTime(breast, 'end')).toBe(at(30))
    // With no `endedAt` there is no end to count from, so even 'end' falls back to the start.
    expect(feedAnchorTime({ startedAt: timeOf(0), at: timeOf(0) }, 'end')).toBe(at(0))
    expect(ownFeedEstimate(breast, 'end', 180)?.at).toBe(timeOf(210))
  })

  it('without a readable time has no start and no next one', () => {
    // An unreadable time must not throw: the feeding comes back without a `startAt`. An estimate
    // from such a time is null, even with a valid interval.
    expect(withFeedStart({ at: 'noon' })).toEqual({ at: 'noon' })
    expect(ownFeedEstimate({ at: null }, 'start', 180)).toBeNull()
  })
})

describe('the breast timer', () => {
  // No other feeding is open and none is newer. `breastAction` learns about other feedings through
  // these two answers, so a test can change one of them alone.
  const alone = { open: () => false, newer: () => false }
  type Tap = [action: Parameters<typeof breastAction>[1], now: number, sentAt?: number, side?: 'l' | 'r']
  // Each patch is merged before the next tap, so later taps see the result of earlier ones. A
  // refused tap leaves the feeding as it was, and so does a null patch, since spreading null adds
  // nothing.
  const tap = (feeding: TimedFeeding, ...taps: Tap[]) => {
    let known = feeding
    for (const [action, now, sentAt, side] of taps) {
      const sent = sentAt === undefined ? null : at(sentAt)
      const outcome = breastAction(known, action, at(now), sent, side, alone)
      if ('patch' in outcome) known = { ...known, ...outcome.patch }
    }
    return known
  }
  // Null means that a side has not been counted, which differs from 0, a side counted but not yet
  // used.
  const minutesOf = ({ durationMs, leftMs, rightMs }: TimedFeeding) =>
    [durationMs, leftMs, rightMs].map((ms) => (typeof ms === 'number' ? ms / MINUTE_MS : null))

  it('counts each side from the first change on', () => {
    expect(minutesOf(tap(running, ['pause', 10]))).toEqual([10, null, null])
    // The first switch gives the ten minutes so far to the left side and opens the right one at 0.
    const changed = tap(running, ['switch', 10, undefined, 'r'])
    expect([changed.side, ...minutesOf(changed)]).toEqual(['r', 10, 10, 0])
    // Switching to the side already in use changes nothing: the right side still counts from
    // minute 10 to 15.
    expect(minutesOf(tap(changed, ['switch', 12, undefined, 'r'], ['pause', 15]))).toEqual([15, 10, 5])
    // The break from 10 to 30 is not counted. The switch during it names no side and so takes the
    // other one, which then gets 35 - 30 = 5 minutes.
    expect(minutesOf(tap(running, ['pause', 10], ['switch', 20], ['resume', 30], ['finish', 35]))).toEqual([
      15, 10, 5,
    ])
  })

  it('stops by itself after three hours', () => {
    // Finished at minute 300, it ends at 180, and `at` moves along with the end.
    expect(tap(running, ['finish', 300])).toMatchObject({
      endedAt: at(180),
      at: at(180),
      durationMs: 180 * MINUTE_MS,
    })
  })

  it('believes when the parent tapped, within what is possible', () => {
    const paused = tap(running, ['pause', 10])
    // The reported tap time is kept between the pause and now: 5 lies before the pause and becomes
    // 10, 20 stands, and 40 lies ahead of now and becomes 30.
    expect(tap(paused, ['finish', 30, 5]).endedAt).toBe(at(10))
    expect(tap(paused, ['finish', 30, 20]).endedAt).toBe(at(20))
    expect(tap(paused, ['finish', 30, 40]).endedAt).toBe(at(30))
  })

  it('goes on after its end, unless another feeding came after it', () => {
    // Counting goes on from the tap at 32, not its arrival at 33. The 20 minutes stay as they
    // were, so the gap after the end at 30 is not added, and `at` returns to the start.
    expect(tap(finished, ['reopen', 33, 32])).toMatchObject({
      endedAt: null,
      at: at(0),
      resumedAt: at(32),
      durationMs: finished.durationMs,
    })
    const reopen = (others: Partial<typeof alone>) =>
      breastAction(finished, 'reopen', at(33), null, null, { ...alone, ...others })
    // A newer feeding makes reopening a quiet no-op, while one that is still open makes it fail
    // with 409.
    expect(reopen({ newer: () => true })).toEqual({ patch: null })
    expect(reopen({ open: () => true })).toEqual({ fail: [409, 'err.feedingOpen'] })
    expect(breastAction(null, 'pause', at(0), null, null, alone)).toEqual({ fail: [404, 'err.entryMissing'] })
  })

  it('moves its start, and takes the time from the sides', () => {
    const sides = {
      ...running,
      durationMs: 15 * MINUTE_MS,
      side: 'r',
      leftMs: 10 * MINUTE_MS,
      rightMs: 5 * MINUTE_MS,
    } as const
    // While it runs, the start and `resumedAt` both move by 5 minutes, so the 15 counted minutes
    // stay.
    expect(retimeBreast({ ...sides, resumedAt: at(20) }, at(5), at(30))).toMatchObject({
      resumedAt: at(25),
      durationMs: 15 * MINUTE_MS,
    })
    // While paused, a start 8 minutes later comes off the counted time: 15 - 8 = 7. The right side
    // loses all its 5 minutes and the left one 3 of its 10.
    expect(minutesOf({ ...running, ...retimeBreast({ ...sides, resumedAt: null }, at(8), at(30)) })).toEqual([
      7, 7, 0,
    ])
  })

  it('asks whether it still runs when it takes longer than such feedings do', () => {
    const open = { startedAt: timeOf(0), resumedAt: timeOf(0), durationMs: 0 }
    // One feeding an hour, newest first, all before noon.
    const history = (...minutes: number[]) =>
      minutes.map((length, index) => ({
        kind: 'breast' as const,
        at: timeOf(-60 * (index + 1)),
        endedAt: timeOf(-60 * (index + 1)),
        durationMs: length * MINUTE_MS,
      }))
    expect(breastEndGuess(open, history(5, 5, 5, 5))).toEqual({ at: at(90), guess: at(60) })
    expect(breastEndGuess(open, history(30, 60, 10, 20, 50))).toEqual({ at: at(90), guess: at(30) })
    const paused = { ...open, resumedAt: null, durationMs: 10 * MINUTE_MS }
    expect(breastEndGuess(paused, [])).toEqual({ at: at(100), guess: at(10) })
  })
})

describe('a changed feeding', () => {
  const now = at(60)
  // The two add up to 20 minutes, the length of `finished`, so they fit it without changing its
  // total.
  const sides = { leftMs: 8 * MINUTE_MS, rightMs: 12 * MINUTE_MS }
  // It has no `durationMs`; its length is the 20 minutes between start and end, which a move has
  // to keep.
  const bottle: TimedFeeding = { kind: 'bottle', at: at(20), startedAt: at(0), endedAt: at(20) }
  // Changing a length holds the end and moves the start: 30 - 25 = minute 5. Twenty seconds more
  // still show as 20 minutes, so length and sides stay out of the patch. The last start lies 24
  // hours and one minute before the bottle's time, just over the limit, so start and end are
  // cleared while the amount is still taken.
  const CASES: [
    name: string,
    stored: TimedFeeding,
    edit: Parameters<typeof feedingPatch>[1],
    patch: object,
  ][] = [
    ['moves as a whole', finished, { at: at(40) }, { at: at(40), endedAt: at(40), startedAt: at(10) }],
    [
      'keeps its end when it gets longer, and forgets its sides',
      { ...finished, ...sides },
      { durationMs: 25 * MINUTE_MS },
      {
        at: at(30),
        endedAt: at(30),
        startedAt: at(5),
        durationMs: 25 * MINUTE_MS,
        leftMs: null,
        rightMs: null,
      },
    ],
    [
      'keeps its sides when it shows the same minute',
      { ...finished, ...sides },
      { durationMs: 20 * MINUTE_MS + 20_000 },
      { at: at(30), endedAt: at(30), startedAt: at(0) },
    ],
    [
      'takes its sides',
      finished,
      { ...sides, durationMs: 20 * MINUTE_MS },
      { at: at(30), endedAt: at(30), startedAt: at(10), durationMs: 20 * MINUTE_MS, ...sides },
    ],
    ['takes no sides while it runs', running, { ...sides, durationMs: 20 * MINUTE_MS }, { at: at(0) }],
    [
      'runs from another start on',
      running,
      { at: at(-5) },
      { at: at(-5), startedAt: at(-5), resumedAt: at(-5), durationMs: 0, leftMs: null, rightMs: null },
    ],
    ['keeps a bottle’s length', bottle, { at: at(30) }, { at: at(30), startedAt: at(10), endedAt: at(30) }],
    [
      'forgets a start that is more than a day ago',
      bottle,
      { startedAt: at(19 - 24 * 60), amountMl: 90 },
      { at: at(20), startedAt: null, endedAt: null, amountMl: 90 },
    ],
  ]

  it.each(CASES)('%s', (_, stored, edit, patch) => {
    // `toEqual` also fails on an extra key with a value, so a patch may not touch fields that a
    // case leaves out.
    expect(feedingPatch(stored, edit, now)).toEqual(patch)
  })

  // A null time stays null, and fields that are not times pass through unchanged.
  it('is stored with its times as texts', () => {
    expect(timeFieldsToIso({ id: 'a', at: at(0), endedAt: null })).toEqual({
      id: 'a',
      at: timeOf(0),
      endedAt: null,
    })
  })
})
