import type { CastMember } from '../../../../shared/stories/records'

export type TaleWorldProps = {
  id: string
  /** The age for which stories are chosen. */
  years: number
  /** The id of the child chosen in the child switch; none for all of them. */
  who: string | null
  /** That child, else the family's first one. */
  kid?: CastMember
  contentLang: string
  /** Rises when a story was closed: what is heard may have changed. */
  refreshKey: number
  onClose: () => void
  onPlay: (storyId: string, title?: string) => void
  /** Opens the order form in this world, with these members of the family's cast. */
  onCompose: (world: { id: string; title: string }, pick: string[]) => void
  /** The cast has changed: its lists load again, and nobody has to wait for that. */
  onChanged: () => void
}
