import type { CastMember } from '../../shared/stories/records'

type PortraitOf = (member: Pick<CastMember, 'id' | 'portrait'>) => string | null

/** Where a character's portrait is to be had. Nowhere, until the stories connect. */
export const portraits: { urlOf: PortraitOf } = { urlOf: () => null }

export const connectPortraits = (urlOf: PortraitOf) => {
  portraits.urlOf = urlOf
}
