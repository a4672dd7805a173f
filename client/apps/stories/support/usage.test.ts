/*
 * Checks what the device remembers about stories and launches, and when that makes a family ready
 * for a review. What is remembered lives both in storage and in the module's own variables, so
 * each test begins with new storage and imports the module afresh.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { TestStorage } from '../../../../tests/phone/nodeShell'
import { DAY_MS } from '../../../core/platform/spans'

vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
const LISTENED = { own: false, familyVoice: false, kid: false }

beforeEach(() => {
  // Every new app registers its plugins again.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('localStorage', new TestStorage())
  vi.resetModules()
})

it('finds a family ready for a review after two different stories, or one of its own', async () => {
  const { markStoryFinished, readFinishedStories } = await import('./usage')
  // The second owl adds nothing, and the child's game isn't noted at all. The fox answers 'own'
  // but counts as a story too, so the hare finds enough of them.
  expect([
    markStoryFinished('owl', LISTENED),
    markStoryFinished('owl', LISTENED),
    markStoryFinished('game', { ...LISTENED, kid: true }),
    markStoryFinished('fox', { ...LISTENED, familyVoice: true }),
    markStoryFinished('hare', LISTENED),
  ]).toEqual([undefined, undefined, undefined, 'own', 'listen'])
  // With owl, fox and hare that makes 43; the oldest three drop out and '0' comes first.
  for (let story = 0; story < 40; story++) markStoryFinished(`${story}`, LISTENED)
  expect([readFinishedStories().length, readFinishedStories()[0]]).toEqual([40, '0'])
})

it('notices when a family comes back after a week', async () => {
  // The gap counts from the launch before, not from the first: 6.9 days are too few, and from 6.9
  // to 13.9 is exactly a week, which is enough.
  for (const [day, isBack] of [
    [0, null],
    [6.9, null],
    [13.9, '1'],
  ] as const) {
    // A module loaded anew stands for a new page. Storage stays, so the launches add up.
    vi.resetModules()
    const { notePollLaunch } = await import('./usage')
    // One day is added because a time of 0 would read as never. The second call on the same page
    // is ignored, hence 3 launches and not 6.
    notePollLaunch(DAY_MS * (day + 1))
    notePollLaunch(DAY_MS * (day + 1))
    expect(localStorage.getItem('st.poll.back')).toBe(isBack)
  }
  expect(localStorage.getItem('st.poll.launches')).toBe('3')
})
