import type { CastMember } from '../../../../shared/stories/records'
import { ageInYears, firstKid, kidsOf, storyAge } from '../content/kids'

const TOYS_UP_TO_YEARS = 4

/** What the children of a family mean for the stories it is shown. */
export function viewKids(cast: CastMember[], chosenId: string | null, defaultAge: number, now = new Date()) {
  const kids = kidsOf(cast)
  const chosen = kids.length > 1 ? kids.find((kid) => kid.id === chosenId) : undefined
  const child = chosen ?? firstKid(cast) ?? undefined
  const years = child?.born ? storyAge(child.born, now) : defaultAge
  const ageOf = (kid: CastMember) => (kid.born ? ageInYears(kid.born, now) : undefined)
  const inScope = chosen ? [chosen] : kids
  const youngest = kids.length ? Math.min(...kids.map((kid) => ageOf(kid) ?? defaultAge)) : years
  return {
    kids,
    chosen,
    child,
    years,
    ages: inScope.map(ageOf).filter((age) => age !== undefined),
    youngest,
    isToyAge: youngest <= TOYS_UP_TO_YEARS,
    withoutLikes: kids.find((kid) => kid.likes?.length === 0),
  }
}

/** The chosen kid goes to the service only while the family has that kid. */
export function knownKid(cast: CastMember[], isCastLoaded: boolean, chosenId: string | null): string | null {
  return !isCastLoaded || kidsOf(cast).some((kid) => kid.id === chosenId) ? chosenId : null
}
