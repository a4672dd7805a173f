import type { CastMember } from '../../../../shared/stories/records'
import type { NewMember } from '../content/cast'

export type HeroCardProps = {
  edit: CastMember | NewMember
  onClose: () => void
  /** The cast has changed: its lists load again, and nobody has to wait for that. */
  onSaved: () => void
}
