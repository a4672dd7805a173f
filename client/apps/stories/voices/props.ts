import type { CastMember } from '../../../../shared/stories/records'

export type FamilyVoiceProps = {
  /** Whose voice it is about, as it was when the sheet opened; none to choose somebody first. */
  hero?: CastMember
  people: CastMember[]
  onClose: () => void
  /** The cast has changed: its lists load again, and nobody has to wait for that. */
  onChanged: () => void
}

/** The page that a relative opens from a link; nothing else of the app is there. */
export type VoiceAskProps = { token: string }
