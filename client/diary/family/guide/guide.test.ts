/*
 * Checks the guide's tables against each other and against the milestones, so that an id or key
 * written by hand in one can't miss its entry in another.
 */
import { expect, test } from 'vitest'
import { MILESTONE_SKILLS } from '../../tables/milestoneSkills'
import { TIPS } from './dadTips'
import { FACT_TIPS } from './factTips'
import { DEV_PERIODS, DOCTOR_QUESTIONS, TROUBLES } from './periods'

test('the guide names nothing that it lacks', () => {
  const troubles = new Set<string>(TROUBLES.map(({ id }) => id))
  expect(DEV_PERIODS.flatMap((period) => period.troubles).filter((id) => !troubles.has(id))).toEqual([])
  const skills = MILESTONE_SKILLS.map(({ key }) => key)
  // Pictures of kind 'tip' aren't looked up here.
  const drawn = TIPS.flatMap(({ art }) => (art.kind === 'skill' ? [art.key] : []))
  expect(drawn.filter((key) => !skills.includes(key))).toEqual([])
  expect([...DOCTOR_QUESTIONS.keys()]).toEqual([2, 4, 6, 9, 12, 15, 18, 24])
})

test('periods and facts come in the order in which a child grows', () => {
  const months = ['m3', 'm4', 'm5', 'm6', 'm7', 'm8', 'm9', 'm10', 'm11', 'm12', 'm15', 'm18', 'm21', 'm24']
  expect(DEV_PERIODS.map(({ key }) => key)).toEqual([
    ...Array.from({ length: 12 }, (_, index) => `w${index + 1}`),
    ...months,
  ])
  const starts = FACT_TIPS.map(({ fromW }) => fromW)
  // Sorts a copy, because `sort` changes its array and the check would compare it with itself.
  // Equal first weeks may stand in either order.
  expect(starts).toEqual([...starts].sort((one, other) => one - other))
})
