/*
 * Runs diary days and diary time in several zones by setting the process's `TZ`, and once against
 * a stubbed shell clock. The clock keeps its choice of zone and the shell's answers until the
 * running code ends, so each move to a zone and each change of the shell waits for the next turn.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { diaryDate, diaryOffsetMinutes, parseDiaryLocal, setDiaryHours } from './clock'
import {
  daysBetween,
  diaryDayKey,
  historyStart,
  lastDayKeys,
  minBirthDay,
  minuteOfDay,
  parseDay,
} from './days'

const zoneOfTests = process.env.TZ
/**
 * A timeout runs after the waiting microtasks, and one of those drops the clock's cached turn.
 */
const nextTurn = () => new Promise((resolve) => setTimeout(resolve))
async function moveTo(zone: string) {
  process.env.TZ = zone
  await nextTurn()
}

afterEach(async () => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  // Assigning undefined to an environment variable would store the text `undefined`, hence UTC.
  await moveTo(zoneOfTests ?? 'UTC')
})

describe('days', () => {
  it('gives every day one key, also when the clocks change', async () => {
    await moveTo('Europe/Berlin')
    const shortDay = Date.parse('2026-03-29T20:30:00+02:00')
    expect(lastDayKeys(3, shortDay)).toEqual(['2026-03-27', '2026-03-28', '2026-03-29'])
    expect(lastDayKeys(3, Date.parse('2026-03-30T00:30:00+02:00'))).toEqual([
      '2026-03-28',
      '2026-03-29',
      '2026-03-30',
    ])
    // These midnights are 23 hours apart: 23 / 24 rounds to 1.
    expect(daysBetween(parseDay('2026-03-30'), parseDay('2026-03-29'))).toBe(1)
    expect(minuteOfDay(shortDay)).toBe(20 * 60 + 30)
    // Midnight less six hours wins, being earlier than twelve hours before 20:30.
    expect(historyStart(shortDay)).toEqual(new Date('2026-03-28T18:00:00+01:00'))
  })

  it('lets a child born on 29 February in up to nine years later', () => {
    expect(minBirthDay(new Date(2026, 2, 9))).toBe('2017-03-09')
    // 2015 has no 29 February, so the date rolls over to 1 March.
    expect(minBirthDay(new Date(2024, 1, 29))).toBe('2015-03-01')
  })
})

describe('diary time', () => {
  it('follows the new clocks of Kazakhstan on a phone that doesn’t know them', async () => {
    await moveTo('Asia/Almaty')
    // An old phone stays at six hours.
    vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(-360)
    expect(diaryOffsetMinutes(new Date('2024-02-29T17:59:59Z'))).toBe(360)
    expect(diaryOffsetMinutes(new Date('2024-02-29T18:00:00Z'))).toBe(300)
    expect(diaryDate(2024, 2, 1, 0, 30)).toEqual(new Date('2024-02-29T19:30:00Z'))
  })

  it('believes the shell’s clock until it fails, and tries it again in the next turn', async () => {
    let isBroken = false
    const offsetMinutes = vi.fn(() => (isBroken ? Number.NaN : 330))
    vi.stubGlobal('NuvikaClock', {
      offsetMinutes,
      at: (...wall: Parameters<typeof Date.UTC>) => Date.UTC(...wall) - 330 * 60_000,
    })
    // 18:30 UTC plus 330 minutes is exactly midnight, which already belongs to the 10th.
    expect(diaryDayKey(Date.parse('2026-03-09T18:30:00Z'))).toBe('2026-03-10')
    expect(parseDay('2026-03-09')).toEqual(new Date('2026-03-08T18:30:00Z'))
    await nextTurn()
    isBroken = true
    expect([diaryOffsetMinutes(1), diaryOffsetMinutes(2)]).toEqual([0, 0])
    // One call came from `diaryDayKey`, one from the failed question; the second instant went
    // straight to the page's clock.
    expect(offsetMinutes).toHaveBeenCalledTimes(2)
    await nextTurn()
    isBroken = false
    expect(diaryOffsetMinutes(1)).toBe(330)
  })

  it('reads times without a zone as diary time, and refuses what is no time', async () => {
    await moveTo('Asia/Tokyo')
    const times: [string, string][] = [
      ['2025-01-05T10:00', '2025-01-05T01:00:00.000Z'],
      ['2025-01-05T10:00:07.5', '2025-01-05T01:00:07.500Z'],
      ['2025-01-05T10:00Z', '2025-01-05T10:00:00.000Z'],
    ]
    for (const [text, instant] of times) expect(parseDiaryLocal(text).toISOString()).toBe(instant)
    // Unchecked, month 13 would roll over to January 2026.
    expect(parseDiaryLocal('2025-13-01T10:00').getTime()).toBeNaN()
    const evening = new Date('2025-01-05T03:04:05Z')
    // 03:04:05 UTC is 12:04:05 in Tokyo; only the hour changes, and minutes and seconds stay.
    setDiaryHours(evening, 20)
    expect(evening.toISOString()).toBe('2025-01-05T11:04:05.000Z')
  })
})
