/** What members of the family say about themselves, and how their first screen is laid out. */

export const FAMILY_ROLES = [
  'mom',
  'dad',
  'grandma',
  'grandpa',
  'greatgrandma',
  'greatgrandpa',
  'nanny',
  'other',
] as const
export type FamilyRole = (typeof FAMILY_ROLES)[number]

export const isDad = (role: unknown): boolean => role === 'dad'

/** The size of a tile on the first screen, such as 2x3. */
export const isTileSize = (value: unknown): boolean =>
  typeof value === 'string' && /^[1-6]x[1-6]$/.test(value)
