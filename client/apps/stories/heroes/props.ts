import type { ComponentChildren } from 'preact'
import type { CastMember } from '../../../../shared/stories/records'
import type { NewMember } from '../content/cast'

export type HeroCardProps = {
  edit: CastMember | NewMember
  onClose: () => void
  /** The cast has changed: its lists load again, and nobody has to wait for that. */
  onSaved: () => void
}

export type WorldTabProps = {
  cast: CastMember[]
  /** Stands here until it is known who the family's heroes are. */
  wait?: ComponentChildren
  inTopbar: boolean
  onCard: (hero: CastMember | NewMember) => void
  /** The member whose voice is recorded; none to choose one. */
  onVoice: (hero?: CastMember) => void
  onSettings: () => void
  onChanged: () => Promise<void>
}
