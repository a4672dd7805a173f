import type { CastMember } from '../../../../shared/stories/records'

export type WorldTabProps = {
  cast: CastMember[]
  inTopbar: boolean
  /** A member, or the beginning of a new one. */
  onCard: (hero: CastMember | Partial<CastMember>) => void
  /** The member whose voice is recorded; none to choose one. */
  onVoice: (hero?: CastMember) => void
  onSettings: () => void
  onChanged: () => Promise<void>
}

export default function WorldTab(_: WorldTabProps) {
  return null
}
