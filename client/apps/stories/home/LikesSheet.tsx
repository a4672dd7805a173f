import type { CastMember } from '../../../../shared/stories/records'

export type LikesSheetProps = { kid: CastMember; onClose: () => void; onSaved: () => Promise<void> }

export default function LikesSheet(_: LikesSheetProps) {
  return null
}
