import type { CastMember, LibraryStory, OwnStory } from '../../../../shared/stories/records'
import type { NewMember } from '../content/cast'
import type { LostMember } from '../content/memberMaker'
import type { KidRole } from '../content/vocabulary'

/** A library tale whose next part is to be written; `n` is the number of that part. */
export type PreviousTale = { id: string; title: string; n: number }

/** Where an order begins: with nothing, with a story to continue, or in a story world. */
export type OrderStart = {
  /** The story to continue, an own one or a library tale. */
  prev?: string
  prevTale?: PreviousTale
  world?: { id: string; title: string }
  /** Cast ids to begin with in that world. */
  pick?: string[]
}

/** Library tales that lend their heroes. */
export type TaleGroups = { loved: LibraryStory[]; recent: LibraryStory[]; rest: LibraryStory[] }

export type OrderProps = OrderStart & {
  /** The family's heroes and places; none while nobody knows them. */
  people: CastMember[] | undefined
  own: OwnStory[]
  /** In whole years. */
  age: number
  /** The child chosen in the child switch; none for all of them. */
  selectedKid?: CastMember
  tales: TaleGroups
  onClose: () => void
  /** Opens the card of a new member above the form; a step back brings the form again. */
  onCard: (member: NewMember) => void
  /** The cast has changed: its lists load again, and nobody has to wait for that. */
  onPeople: () => void
  /** An order was accepted: the lists load again behind the form. */
  onMade: () => void
  /** Opens the story in the place of the form. */
  onDone: (story: Pick<OwnStory, 'id' | 'title'>) => void
}

/** What the orders of one form have done so far: the next try goes on from there. */
export type Tries = {
  /** The child that got its name from this form. */
  kid?: CastMember
  /** A child that may have been made, though no answer came. */
  lostKid?: LostMember
}

export type KidFields = { name: string; role: KidRole }
