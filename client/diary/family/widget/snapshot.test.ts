/*
 * Checks what the app hands to the home screen widget and the lock screen: the day's snapshot, the
 * sleep card's texts, the reminder payload and the pictures. The shell, storage and mocks come
 * first, and the tested modules are imported afterwards. The text tests share one fixed moment, so
 * their clock times and counts can be worked out by hand. The last test instead records what
 * reaches the widget's own calls, and its steps build on each other.
 */
import { expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { HOUR_MS } from '../../../core/platform/spans'
import type { Dashboard } from '../dashboard'

const shell = putShell('android')
vi.stubGlobal('localStorage', new TestStorage())
const picture = vi.fn<() => Promise<string>>()
// Vitest lifts this call above the constants, so the factory must only mention `picture` inside a
// function that runs later.
vi.mock('../pictures', () => ({ squarePicture: () => picture() }))
vi.mock('../../../core/storage/photos', () => ({ photoUrl: async (id: string) => id }))
vi.mock('../weather/cutout', () => ({ cutoutOf: async () => 'cutout' }))

/**
 * Static imports would be evaluated before the shell and the storage are in place, so these
 * modules are loaded dynamically.
 */
const { loadDiaryTexts } = await import('../../texts')
const { endFamilyWork, familyWork } = await import('../familyWork')
const { pushClothesPictures } = await import('../weather/clothesPictures')
const { pushBabyPhoto } = await import('./photos')
const { reminderPayload } = await import('./reminders')
const { widgetSnapshot } = await import('./snapshot')
const { sleepStatusText, statusCardLabels } = await import('./statusCard')
await Promise.all([loadDiaryTexts('en'), loadDiaryTexts('ru')])

/**
 * Made from local parts, 10 March at 22:30, so that `ago(1)` is 21:30 on the local clock, as the
 * texts below expect.
 */
const now = new Date(2026, 2, 10, 22, 30).getTime()
/**
 * A negative number lies ahead: `ago(-1)` is 23:30.
 */
const ago = (hours: number) => new Date(now - hours * HOUR_MS).toISOString()
const mia = { id: 'mia', name: 'Mia', birthDate: '2025-11-10', sex: 'f' as const }
const feeding = (hours: number, amountMl = 0) => ({
  ...{ id: `${hours}`, kind: 'bottle' as const, at: ago(hours), startedAt: ago(hours), amountMl },
})
const wake = { usualMs: 2 * HOUR_MS, bedWindow: [0, 1] as const }
/**
 * `mia` comes first, so a test can replace her through its own dashboard.
 */
const told = (dashboard: Dashboard) =>
  widgetSnapshot(
    { baby: mia, ...dashboard },
    'en',
    { sex: 'f', features: {}, showName: true, feedNowQueued: false },
    now,
  )

it('foretells nothing from what is long past, nor during a pause', () => {
  const feedNext = { at: ago(-1), plan: false }
  const sleep = { id: 's', startedAt: ago(4), endedAt: ago(2) }
  const fresh = { lastFeeding: feeding(2), feedNext, sleep, wake }
  expect(told(fresh)).toMatchObject({ feedNextAt: ago(-1), wakeUsualMs: wake.usualMs, bedWindowMs: [0, 1] })
  // A pause blanks the forecasts even though the same entries were fresh enough a line before.
  expect(told({ ...fresh, pause: { at: ago(1) } })).toMatchObject({
    ...{ paused: true, feedNextAt: null, feedNextPlan: false, wakeUsualMs: null, bedWindowMs: null },
  })
  // Fifteen hours since the feeding and thirteen since waking are both too long to foretell from.
  const old = { ...fresh, lastFeeding: feeding(15), sleep: { ...sleep, endedAt: ago(13) } }
  expect(told(old)).toMatchObject({ feedNextAt: null, wakeUsualMs: null })
  // A planned feeding doesn't depend on how old the last one is, so it survives.
  expect(told({ ...old, feedNext: { ...feedNext, plan: true } })).toMatchObject({ feedNextAt: ago(-1) })
  expect(told({ ...fresh, sleep: { ...sleep, endedAt: null } })).toMatchObject({
    sleepId: 's',
    wakeUsualMs: null,
  })
})

it('counts the day, and leaves a sleep that goes on to the widget', () => {
  const since = {
    feedings: [feeding(30, 100), feeding(8), feeding(3)],
    portions: [{ id: 'p', at: ago(5), food: 'Apple' }],
    diapers: [{ at: ago(2) }, { at: ago(1), potty: true }],
    sleeps: [
      { id: 'nap', startedAt: ago(9.5), endedAt: ago(8.5) },
      { id: 'night', startedAt: ago(1.5), endedAt: null },
    ],
  }
  // Feedings at 14:30 and 19:30 and the portion at 17:30 make three; the one from 30 hours ago is
  // yesterday's, and so are its 100 ml. The potty isn't a diaper. Only the nap from 13:00 to 14:00
  // counts as sleep.
  expect(told({ since, dayWay: 'cal' })).toMatchObject({
    ...{ todayFeedings: 3, todayDiapers: 1, todaySleepMs: HOUR_MS, todayMl: 0, todayVolume: null },
    ...{ babyName: 'Mia', startLLabel: 'Start: Left', agoPrefix: '', agoSuffix: ' ago', inPrefix: 'in ' },
  })
  expect(told({ since: { feedings: [feeding(1, 120)] }, lastFeeding: feeding(1, 120) })).toMatchObject({
    ...{ todayVolume: '120 ml', lastFeedVolume: '120 ml', lastFeedingAt: ago(1) },
  })
})

it('has a title for whoever sleeps, with verbs for a girl and a boy', () => {
  const kids = [
    mia,
    { id: 'leo', name: 'Leo', sex: 'm' as const },
    { id: 'noa', name: 'נועה', sex: 'f' as const },
  ]
  const card = (count: number) =>
    statusCardLabels(kids.slice(0, count), 'ru', { live: 'live1', plain: 'status2' })
  // Two children can fall asleep in 2 orders. Three give 6 ordered pairs and 6 ordered triples,
  // hence 12.
  expect([1, 2, 3].map((count) => Object.keys(card(count).titles).length)).toEqual([0, 2, 12])
  expect(card(3).titles['leo,mia']).toBe('Спят: Leo и Mia')
  expect(card(2).kids).toMatchObject({
    mia: { sub: 'Уснула в {time}', button: 'Mia · Проснулась', actionId: 'woke:mia' },
    leo: { sub: 'Уснул в {time}', button: 'Leo · Проснулся' },
  })
  // With one child, neither the button nor the action needs to say who woke up.
  expect(card(1).kids.mia).toMatchObject({ button: 'Проснулась', actionId: 'woke' })
  // The Unicode isolates keep a right-to-left name from reordering the text around it.
  expect(card(3).kids.noa?.button).toBe('\u2068נועה\u2069 · Проснулась')

  const sleep = { id: 's', startedAt: ago(1), endedAt: null }
  expect(sleepStatusText({ sleep, lastFeeding: feeding(2) }, 'ru', 'f')).toEqual({
    title: 'Уснула в 21:30',
    body: 'Последнее кормление в 20:30',
  })
  expect(sleepStatusText({ sleep: { ...sleep, endedAt: ago(0) } }, 'ru', 'f')).toBeUndefined()
})

it('hands the widget what it may set anew, and what it must silence', () => {
  const answer = { sleep: { id: 's', startedAt: ago(1), endedAt: null } }
  // The `sleep` reminder yields nothing, and the question about a walk is dropped because `answer`
  // has no walk going on.
  const planned = [
    { id: 1, kind: 'feed' as const, at: now },
    { id: 2, kind: 'sleep' as const, since: now },
    { id: 15, kind: 'bed' as const, at: now, bed: now, woke: 5 },
    { id: 10, kind: 'ask' as const, what: 'sleep' as const, at: now, since: now },
    { id: 14, kind: 'ask' as const, what: 'walk' as const, at: now, since: now },
  ].map((one) => ({ planned: one, answer, childId: 'mia' }))
  const payload = (everyMs: number | null) =>
    reminderPayload({ planned, everyMs, feeds: [{ id: 1, title: 'Feed' }], feedBody: '{time}', fed: 'fed' })
  const rest = [
    { kind: 'bed', id: 15, baby: 'mia', woke: 5 },
    { kind: 'ask', id: 10, baby: 'mia', what: 'sleep', entry: 's' },
  ]
  // Without an interval the planned feeding can't be set anew, so its id is passed on only to be
  // silenced.
  expect(payload(null)).toEqual([{ kind: 'quiet', id: 1, baby: null }, ...rest])
  // With an interval the entry comes from `feeds`, and the planned one is left out, so id 1
  // appears once.
  expect(payload(HOUR_MS)).toEqual([
    {
      ...{ kind: 'feed', id: 1, baby: null, everyMs: HOUR_MS, notBefore: 0 },
      n: { title: 'Feed', body: '{time}', actionTypeId: 'fed' },
    },
    ...rest,
  ])
})

it('sends a photo once, again after a failure, and never for a family that has signed out', async () => {
  const sent: unknown[] = []
  const widget = shell.parts.NuvikaWidget ?? {}
  widget.setPhoto = ({ jpeg }) => void sent.push(jpeg)
  widget.setClothes = ({ add, keep }) => void sent.push([add, keep])
  picture.mockRejectedValueOnce(new Error('offline')).mockResolvedValue('jpeg')
  // The first 'a' fails without throwing, the second is sent, the third is already there. The
  // first null clears the photo and the second changes nothing.
  for (const photoId of ['a', 'a', 'a', null, null]) await pushBabyPhoto(photoId)
  expect(sent).toEqual(['jpeg', null])

  const hat = { id: 'hat', item: 'hatDemi', photoId: 'p', maskId: 'm' }
  const push = (items: { own?: string }[]) => pushClothesPictures('mia', { items }, [hat])
  for (const items of [[{ own: 'hat' }], [{ own: 'hat' }], []]) await push(items)
  // Three pushes make two sends: the repeated hat is skipped, and the empty list keeps nothing.
  expect(sent.slice(2)).toEqual([
    [{ hat: 'jpeg' }, ['hat']],
    [{}, []],
  ])

  const work = familyWork()
  // The family's work ends while the picture is still being made, so 'late' must not go out and
  // the count stays at four.
  picture.mockImplementation(async () => {
    endFamilyWork()
    return 'late'
  })
  await expect(pushBabyPhoto('b', work)).rejects.toThrow()
  expect(sent).toHaveLength(4)
})
