import type { Dashboard, FamilyChild } from '../dashboard'

/** The family whose phone is brought in line, as the app knows it. */
export type Family = {
  /** The current child's dashboard. */
  answer: Dashboard
  features: Readonly<Record<string, unknown>> | undefined
  showsName: boolean
  units: unknown
  children: readonly FamilyChild[]
  /** Whether the widget offers to ask the partner to take over. */
  asksPartner: boolean
  /** For the notes that the others left; none without it. */
  userId: string
}
