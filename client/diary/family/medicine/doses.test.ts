/*
 * Runs the whole way from saved settings and the diary's answers to the notices waiting on the
 * phone and the facts given to the widget. `remind` stores the settings, `medicines`, `plans` and
 * `events` hold what the diary will answer, and `queueDoseReminders` does the work. `times` and
 * the shell's widget then show the result. Everything that the modules touch on loading is put in
 * place first, and they are imported after it. Each test starts on 27 March 2027 at 07:50 in
 * Berlin unless it sets the clock itself.
 */
import { afterAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'

// In the night to 28 March the clocks go forward.
process.env.TZ = 'Europe/Berlin'
/**
 * Every request ends here, so a test can change the answer to one path or make them all fail.
 */
const answer = vi.fn<(path: string) => unknown>()
vi.mock('../../../core/request/api', () => ({
  api: async (path: string) => answer(path),
}))
vi.mock('../../../core/reports/funnel', () => ({ funnelEvent: () => {} }))
const shell = putShell('ios')
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('document', new EventTarget())
vi.spyOn(console, 'error').mockImplementation(() => {})
/**
 * Imported only now: static imports would run before the lines above and find no shell, storage or
 * document.
 */
const { ApiError, NetError } = await import('../../../core/request/errors')
const { applyPause, onPauseChange } = await import('../../../core/platform/pause')
const { endFamilyWork } = await import('../familyWork')
const { heedPause } = await import('../notices/pauseChange')
const { saveSelfMedMarks, readSelfMeds } = await import('./ownMedicines')
const { queueDoseReminders } = await import('./scheduleDoses')
const { parseDoseReminders } = await import('./settings')

/**
 * Months count from zero, so 2 is March. The hours are Berlin's, while `given` writes the same
 * moment in UTC, as the diary keeps it.
 */
const day = (date: number, hour: number, minute = 0) => new Date(2027, 2, date, hour, minute)
const given = (date: number, hour: number, minute = 0) => day(date, hour, minute).toISOString()

/** What the diary answers, by the child. */
let medicines: Record<string, object[] | Error>
let plans: object[]
let events: object[]

// Only the date is held still. Real timers go on, which `vi.waitFor` relies on.
vi.useFakeTimers({ toFake: ['Date'] })
afterAll(() => void vi.useRealTimers())
beforeEach(() => {
  vi.setSystemTime(day(27, 7, 50))
  shell.renew()
  endFamilyWork()
  for (const key of Object.keys(localStorage)) localStorage.removeItem(key)
  medicines = { mia: [] }
  plans = []
  events = []
  // Paths have no host, and `URL` can't read them without one. An error listed for a child is
  // thrown, not returned.
  answer.mockReset().mockImplementation((path) => {
    const { pathname, searchParams } = new URL(path, 'http://diary')
    if (pathname === '/med-plans') return plans
    if (pathname === '/health/events') return events
    const ofChild = medicines[searchParams.get('baby') ?? '']
    if (ofChild instanceof Error) throw ofChild
    return ofChild
  })
})

/**
 * The time is in minutes since midnight: 480 is 08:00.
 */
const DAILY = { baby: 'mia', med: 'vitamin d', mode: 'daily', at: 480 }
const EVERY = { baby: 'mia', med: 'syrup', mode: 'every', hours: 6 }
const PLAN = { baby: 'mia', med: 'drops', mode: 'plan' }
const vitamin = { medName: 'Vitamin D', everyHours: 24, at: given(26, 8) }
const syrup = { medName: ' Syrup ', doseText: '5 ml', at: given(27, 6) }

const remind = (...settings: object[]) => localStorage.setItem('nuvika.notify.dose', JSON.stringify(settings))
const kept = () => parseDoseReminders(localStorage.getItem('nuvika.notify.dose')).map(({ med }) => med)
/** When it rings, on the phone's clock. */
const times = () =>
  shell.notices.waiting().map(({ rings }) => {
    const at = new Date(rings)
    return `${at.getDate()}. ${at.toTimeString().slice(0, 5)}`
  })

describe('doses are called for', () => {
  it('every day at one time, also when the clocks change', async () => {
    remind(DAILY)
    medicines.mia = [vitamin]
    await queueDoseReminders()
    expect(times()).toEqual(['27. 08:00', '28. 08:00', '29. 08:00'])
    // Given twenty minutes early, it still counts as today's dose, so the first call is
    // tomorrow's.
    medicines.mia = [{ ...vitamin, at: given(27, 7, 40) }]
    await queueDoseReminders()
    expect(times()).toEqual(['28. 08:00', '29. 08:00'])
  })

  it('again in the evening when the last one came soon after midnight', async () => {
    remind({ ...DAILY, at: 23 * 60 })
    // A dose at 00:30 is too far from 23:00 to stand for this evening's. The next evening comes
    // after the medicine's end at noon, so one call is left.
    medicines.mia = [{ ...vitamin, at: given(27, 0, 30), untilAt: given(28, 12) }]
    await queueDoseReminders()
    expect(times()).toEqual(['27. 23:00'])
  })

  it('some hours after the last one, with its amount', async () => {
    remind(EVERY)
    medicines.mia = [syrup]
    await queueDoseReminders()
    // Six hours after 06:00.
    expect(times()).toEqual(['27. 12:00'])
    expect(shell.notices.waiting()[0]?.notice).toMatchObject({
      title: 'Syrup',
      body: '6 h since the last dose · 5 ml',
      extra: { baby: 'mia', med: 'syrup', name: 'Syrup', dose: '5 ml' },
    })
    expect(shell.widget.reminders.get('dose')).toEqual([
      expect.objectContaining({ kind: 'dose', id: 60000, med: 'syrup', hours: 6, untilAt: null }),
    ])

    // The widget took a dose for given, and set the next one; then it was a mistake.
    shell.parts.LocalNotifications?.schedule?.({
      notifications: [{ id: 60000, title: '', body: '', schedule: { at: day(27, 14) } }],
    })
    // The notice waits under its known id but at 14:00. Queueing must go by the diary's last dose
    // at 06:00 and move it back.
    await queueDoseReminders()
    expect(times()).toEqual(['27. 12:00'])
  })

  it('at the times of the plan that are still open, whatever else is in it', async () => {
    remind(PLAN)
    plans = [
      {
        babyId: 'mia',
        items: [
          { name: 'Drops', dose: '2 drops', times: ['08:00', '20:00'], until: '2027-03-28' },
          { name: 'Cream', times: ['08:00'] },
        ],
      },
    ]
    // The dose of 08:00 was given early and is ticked off by its `slot`. The last day, the 28th,
    // still counts in full, and Cream has no reminder.
    events = [{ medName: 'Drops', at: given(27, 7, 45), slot: '08:00' }]
    await queueDoseReminders()
    expect(times()).toEqual(['27. 20:00', '28. 08:00', '28. 20:00'])
    // Only today's open dose goes to the widget, though with all times of the plan.
    expect(shell.widget.reminders.get('dose')).toMatchObject([
      { kind: 'dosePlan', id: 60000, time: '20:00', times: ['08:00', '20:00'] },
    ])
  })

  it('not at midnight, when that dose was given minutes before it', async () => {
    vi.setSystemTime(day(26, 23, 51))
    remind(PLAN, { ...DAILY, at: 5 })
    plans = [{ babyId: 'mia', items: [{ name: 'Drops', times: ['00:00', '08:00', '16:00'] }] }]
    // Given on the 26th, but for midnight of the 27th, so the plan goes on at 08:00. The daily
    // one, due at 00:05, is likewise done for the 27th and rings next on the 28th.
    events = [{ medName: 'Drops', at: given(26, 23, 50), slot: '00:00' }]
    medicines.mia = [{ ...vitamin, at: given(26, 23, 50) }]
    await queueDoseReminders()
    expect(times().slice(0, 4)).toEqual(['27. 08:00', '27. 16:00', '28. 00:00', '28. 00:05'])
  })

  it('with the amount that the plan has now, and not counted from a dose that a wrong clock noted', async () => {
    remind(EVERY)
    medicines.mia = [{ ...syrup, at: given(30, 6) }]
    plans = [{ babyId: 'mia', items: [{ name: 'Syrup', dose: '2.5 ml', times: ['06:00', '12:00'] }] }]
    // The diary holds both the dose noted three days ahead and the true one of 06:00 today.
    // Counting from the second gives 12:00. The plan's 2.5 ml goes before the 5 ml noted with the
    // dose.
    events = [medicines.mia[0] ?? {}, syrup]
    await queueDoseReminders()
    expect(times()).toEqual(['27. 12:00'])
    expect(shell.notices.waiting()[0]?.notice.body).toBe('6 h since the last dose · 2.5 ml')
  })

  it('by the child’s name in a family with several, and not during a pause', async () => {
    localStorage.setItem(
      'nuvika.me',
      JSON.stringify({
        user: {},
        babies: [
          { id: 'mia', name: 'Mia' },
          { id: 'noa', name: 'נועה' },
        ],
      }),
    )
    remind(EVERY, { ...EVERY, baby: 'noa' })
    medicines = { mia: [syrup], noa: [syrup] }
    await queueDoseReminders()
    const titles = () => shell.notices.waiting().map(({ notice }) => notice.title)
    // The marks around the name keep its right-to-left letters from changing the order of the rest
    // of the title.
    expect(titles()).toEqual(['Mia · Syrup', '\u2068נועה\u2069 · Syrup'])

    // Mia has had her last dose.
    remind({ ...EVERY, baby: 'noa' })
    const stop = onPauseChange(heedPause)
    applyPause({ at: 'now' })
    // The pause starts work that nobody here can await, so the result is polled. Both the notices
    // and the widget must be emptied, and the end of the pause must bring the notices back.
    await vi.waitFor(() => expect([titles(), shell.widget.reminders.get('dose')]).toEqual([[], []]))
    applyPause(null)
    await vi.waitFor(() => expect(titles()).toEqual(['\u2068נועה\u2069 · Syrup']))
    stop()
  })
})

it('a widget that doesn’t answer holds up no dose', async () => {
  // Here the timers are faked too, so that the wait for the widget can be run through at once.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: day(27, 7, 50) })
  const widget = shell.parts.NuvikaWidget ?? {}
  const { setReminders } = widget
  const asked = new Promise<void>((resolve) => {
    widget.setReminders = () => {
      resolve()
      // Never settles, like a widget that hangs.
      return new Promise(() => {})
    }
  })
  remind(EVERY)
  medicines.mia = [syrup]
  const first = queueDoseReminders()
  const second = queueDoseReminders()
  await asked
  // The first call is stuck by now. The second finds the working method again and must get through
  // once the first is given up.
  Object.assign(widget, { setReminders })
  await vi.advanceTimersByTimeAsync(10_000)
  await Promise.all([first, second])
  expect(shell.widget.reminders.get('dose')).toMatchObject([{ kind: 'dose' }])
  // Gives real timers back to the tests below.
  vi.useFakeTimers({ toFake: ['Date'] })
})

describe('a reminder ends', () => {
  it('with its medicine or its child', async () => {
    const old = { baby: 'gone', med: 'syrup', mode: 'every', hours: 8 }
    remind(DAILY, EVERY, PLAN, old)
    // Three of the four settings lose their ground: the syrup ended at 07:00, the drops stand in
    // no plan, and the diary says by its own code that the other child is missing.
    medicines = {
      mia: [vitamin, { ...syrup, untilAt: given(27, 7) }],
      gone: new ApiError(404, '', false, 'err.babyMissing'),
    }
    await queueDoseReminders()
    await vi.waitFor(() => expect(kept()).toEqual(['vitamin d']))
  })

  // None of these proves that a child or medicine is gone. Even a 404 must not delete a setting
  // unless it carries the code for a missing child.
  it.each([
    ['a page in place of the service', () => new ApiError(404, '', true)],
    ['no connection', () => new NetError()],
    ['an answer that is none', () => ({ hello: 'guest' })],
  ])('not with %s', async (_, broken) => {
    remind(EVERY)
    medicines.mia = [syrup]
    await queueDoseReminders()
    answer.mockImplementation(() => {
      const reply = broken()
      if (reply instanceof Error) throw reply
      return reply
    })
    await queueDoseReminders()
    // The notice set before the failure has to go on waiting as well.
    expect([kept(), times()]).toEqual([['syrup'], ['27. 12:00']])
  })
})

it('keeps only settings that make sense, and of two for one medicine the later one', () => {
  // Five hours isn't an accepted interval, and 1440 is past the last minute of a day, 1439. The
  // later syrup setting takes the place of the earlier one, so it still comes first.
  const settings = [EVERY, DAILY, { ...EVERY, hours: 5 }, { ...DAILY, at: 1440 }, { ...EVERY, hours: 8 }]
  expect(parseDoseReminders(JSON.stringify(settings))).toMatchObject([{ hours: 8 }, { at: 480 }])
  expect(parseDoseReminders('{')).toEqual([])
})

describe('a parent’s own medicines', () => {
  const store = {
    items: [
      { id: 'a', name: 'Iron' },
      { id: 'b', name: 'Iodine' },
    ],
    taken: {},
    remind: 540,
  }

  it('are called for until they are taken, on the widget too', async () => {
    localStorage.setItem('nuvika.self.meds', JSON.stringify(store))
    // Marks find their medicine by name, whatever the case, and are kept by its id: 'iron' becomes
    // 'a'. An unknown name or an unreadable time is passed over without spoiling the rest.
    saveSelfMedMarks([
      { name: 'iron', at: given(27, 7), on: true },
      { name: 'Magnesium', at: given(27, 7), on: true },
      { name: 'Iodine', at: 'soon', on: true },
    ])
    expect(readSelfMeds().taken).toEqual({ '2027-03-27': ['a'] })
    await queueDoseReminders()
    // Today's call leaves out the iron already taken. The next two days name both again.
    expect(shell.notices.waiting().map(({ notice }) => notice.body)).toEqual([
      'Iodine',
      'Iron, Iodine',
      'Iron, Iodine',
    ])
    // The widget gets the full list and, beside it, what is taken.
    expect(shell.widget.reminders.get('dose')).toMatchObject([
      { kind: 'self', meds: ['Iron', 'Iodine'], taken: ['Iron'] },
    ])
  })

  it('stay on the widget when they can’t be kept', () => {
    const full = {
      getItem: () => JSON.stringify(store),
      setItem() {
        throw new Error('full')
      },
    }
    vi.stubGlobal('localStorage', full)
    // The failure has to reach the caller, which otherwise would take the marks for saved. This
    // storage stays in place afterwards and lacks the `removeItem` that `beforeEach` calls, so the
    // test stands last.
    expect(() => saveSelfMedMarks([{ name: 'Iron', at: given(27, 7), on: true }])).toThrow('not saved')
  })
})
