import { beforeAll, beforeEach, expect, it, test, vi } from 'vitest'
import { TestStorage } from '../../../../tests/phone/nodeShell'
import { HOUR_MS } from '../../../core/platform/spans'
import { loadDiaryTexts } from '../../texts'
import type { Dashboard, FamilyChild } from '../dashboard'
import { endFamilyWork } from '../familyWork'
import { updateFeedPins } from './expected'
import { planAllChildren, planReminders } from './plan'
import { readNotifySettings } from './settings'
import { reminderTitleBody } from './texts'

beforeAll(() => loadDiaryTexts('en'))
beforeEach(() => {
  endFamilyWork()
  vi.stubGlobal('localStorage', new TestStorage())
})

const local = (hour: number, minute = 0, day = 10) => new Date(2026, 2, day, hour, minute)
const iso = (...time: Parameters<typeof local>) => local(...time).toISOString()
const NOW = local(12).getTime()

const mia: FamilyChild = { id: 'mia', name: 'Mia', sex: 'f', birthDate: '2026-01-15' }
const fed = (hour: number, next: string): Dashboard => ({
  lastFeeding: { id: 'bottle', kind: 'bottle', at: iso(hour) },
  feedNext: { at: next },
})

function plan(answer: Dashboard, settings: Record<string, string>, now = NOW) {
  for (const [key, value] of Object.entries(settings)) localStorage.setItem(`nuvika.${key}`, value)
  return planReminders({ baby: mia, ...answer }, readNotifySettings(), now).map((planned) => {
    const { title, body } = reminderTitleBody({ planned, answer: { baby: mia, ...answer } })
    const at = 'at' in planned ? planned.at : planned.kind === 'due' ? planned.due.at : undefined
    const time = at && new Date(at).toTimeString().slice(0, 5)
    return [planned.id, time, title, body].join(' | ')
  })
}

const nap = { id: 'nap', startedAt: iso(9), endedAt: iso(11) }
const sleeping = { id: 'nap', startedAt: iso(9), endedAt: null }

test.each<[what: string, answer: Dashboard, settings: Record<string, string>, planned: string[]]>([
  [
    'a feeding, before it is due',
    fed(10, iso(14)),
    { 'notify.feedLead': '15' },
    ['1 | 13:45 | Feeding soon | At 02:00 PM, last time at 10:00 AM'],
  ],
  ['no feeding at night', fed(10, iso(22, 30)), { 'notify.feedLead': '0' }, []],
  [
    'a feeding at night, when the family wants it',
    fed(10, iso(22, 30)),
    { 'notify.feedLead': '0', 'notify.feedNight': 'on' },
    ['1 | 22:30 | Time to feed | Last fed at 10:00 AM'],
  ],
  [
    'an interval, at any hour',
    fed(11, iso(14)),
    { 'notify.feed': '720' },
    ['1 | 23:00 | Time to feed | Last fed at 11:00 AM'],
  ],
  [
    'a snooze beyond the due time',
    fed(10, iso(14)),
    { 'notify.feedLead': '15', 'notify.snooze': String(local(15).getTime()) },
    ['1 | 15:00 | Time to feed | Last fed at 10:00 AM'],
  ],
  [
    'the bedtime that has come',
    { sleep: nap, wake: { usualMs: 2 * HOUR_MS } },
    { 'notify.bed': '0' },
    ['15 | 13:00 | Time to sleep | Awake for 2 h, usually 2 h'],
  ],
  [
    'the bedtime that a parent has moved',
    { sleep: nap, wake: { usualMs: 2 * HOUR_MS } },
    { 'notify.bed': '0', bedShift: JSON.stringify({ nap: { at: iso(14) } }) },
    ['15 | 14:00 | Time to sleep | Awake for 3 h, usually 3 h'],
  ],
  [
    'a question at night waits until the morning',
    { sleep: sleeping, ask: { sleep: { at: iso(23, 10) } } },
    {},
    ['2 |  | Sleep | Fell asleep at 09:00 AM', '10 | 07:00 | Still asleep? | Fell asleep at 09:00 AM'],
  ],
  [
    'nothing during a pause but the sleep',
    { ...fed(10, iso(14)), sleep: sleeping, pause: { at: iso(8) } },
    { 'notify.feedLead': '15' },
    ['2 |  | Sleep | Fell asleep at 09:00 AM'],
  ],
  [
    'a vaccination by its day, in any time zone',
    { nextCare: { kind: 'shot', at: '2026-03-20T12:00:00.000Z', label: 'MMR' } },
    { 'notify.care': '3' },
    ['6 | 10:00 | Vaccination soon | MMR · March 20'],
  ],
  [
    'clothes only three weeks ahead',
    {},
    { clothesSoon: JSON.stringify({ item: 'hat', size: '74', until: iso(12, 0, 20) }) },
    [],
  ],
])('reminds of %s', (_, answer, settings, planned) => {
  const texts = plan(answer, settings).map((line) => line.replace(/[\u202f\u00a0]/g, ' '))
  expect(texts).toEqual(planned)
})

it('keeps to the first forecast for a feeding', () => {
  const pins = updateFeedPins([fed(10, iso(14))], {}, NOW)
  const changed = fed(10, iso(16))
  localStorage.setItem('nuvika.notify.feedPin', JSON.stringify(pins))
  expect(plan(changed, { 'notify.feedLead': '0' })).toMatchObject([/14:00/])
})

it('gives each child ids of its own, and names it', () => {
  const [leo, rotem] = [
    { ...mia, id: 'leo', name: 'Leo' },
    { ...mia, id: 'rotem', name: 'רותם' },
  ]
  localStorage.setItem('nuvika.notify.diaper', '180')
  const answer = { baby: mia, lastDiaper: { at: iso(10) }, stashSoonestAt: iso(12, 0, 14) }
  const all = planAllChildren(answer, [mia, leo, rotem], () => answer, readNotifySettings(), NOW, 'mia')
  expect(all.map((entry) => `${entry.planned.id} ${reminderTitleBody(entry).title}`)).toEqual([
    '8 A portion of milk will soon spoil',
    '17 Mia · Time for a fresh diaper',
    '117 Leo · Time for a fresh diaper',
    '217 \u2068רותם\u2069 · Time for a fresh diaper',
  ])
})
