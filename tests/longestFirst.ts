import { BaseSequencer, type TestSpecification } from 'vitest/node'

/** Begun last, each of these would be waited for alone. */
const LONGEST = [
  'access',
  'accessBeside',
  'queue',
  'bookPages',
  'controls',
  'late',
  'play',
  'signIn',
  'move',
  'evening',
]

const placeOf = ({ moduleId }: TestSpecification) => {
  const at = LONGEST.findIndex((name) => moduleId.endsWith(`/${name}.journey.test.ts`))
  return at < 0 ? LONGEST.length : at
}

/** Without an earlier run, files would be tried by their size, which says little about journeys. */
export class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const sorted = await super.sort(files)
    const journeys = sorted.filter(({ project }) => project.name === 'journeys')
    const start = journeys[0] ? sorted.indexOf(journeys[0]) : 0
    const longestFirst = journeys.toSorted((one, other) => placeOf(one) - placeOf(other))
    return sorted.toSpliced(start, journeys.length, ...longestFirst)
  }
}
