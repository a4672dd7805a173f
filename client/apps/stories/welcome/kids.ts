/** The children as a parent enters them, one of them open at a time. */

import { newUuid } from '../../../core/platform/app'
import type { KidDraft } from '../content/kidDrafts'
import type { KidRole, StoryTopic } from '../content/vocabulary'

const MOST_KIDS = 4
export const LONGEST_NAME = 40

export type KidEntry = {
  /** Tells the entries apart while their names change. */
  key: string
  name: string
  role: KidRole
  /** A day key; empty until it is chosen. */
  born: string
  likes: StoryTopic[]
}

export const newKid = (): KidEntry => ({ key: newUuid(), name: '', role: 'girl', born: '', likes: [] })

export type KidList = {
  kids: KidEntry[]
  open: number
  /** The open kid's birth date is being chosen again. */
  isRedating: boolean
}

export const firstKids = (): KidList => ({ kids: [newKid()], open: 0, isRedating: false })

export const changeKid = (list: KidList, index: number, change: Partial<KidEntry>): KidList => ({
  ...list,
  kids: list.kids.map((kid, at) => (at === index ? { ...kid, ...change } : kid)),
})

export const openKid = (list: KidList, open: number): KidList => ({ ...list, open, isRedating: false })

export const addKid = ({ kids }: KidList): KidList => openKid(firstOf([...kids, newKid()]), kids.length)

/** With the open kid gone, the one before it opens. */
export function removeKid(list: KidList, index: number): KidList {
  const kids = list.kids.filter((_, at) => at !== index)
  if (index === list.open) return openKid(firstOf(kids), Math.max(0, index - 1))
  return { ...list, kids, open: index < list.open ? list.open - 1 : list.open }
}

/** Only children whose age is known can be given stories. */
export const datedKids = ({ kids }: KidList): KidList => firstOf(kids.filter(({ born }) => born))

const firstOf = (kids: KidEntry[]): KidList => ({ kids, open: 0, isRedating: false })

export const canAddKid = ({ kids, isRedating }: KidList): boolean =>
  kids.length < MOST_KIDS && !isRedating && kids.every(({ born }) => born)

export const draftOf = ({ name, role, born, likes }: KidEntry): KidDraft => ({
  name: name.trim(),
  role,
  born,
  likes,
})
