import { useKids } from '../core/session/profile'

const SWITCH_PX = 64
const FLICK_PX = 28
const FLICK_PX_PER_MS = 0.4

/** The children of a profile, as a sheet in kid mode changes between them. */
export type KidSwitch = { ids: string[]; current: string; select: (id: string) => void }

/** Nothing with fewer than two children: there is nobody to change to. */
export function useKidSwitch(isAsked: boolean | undefined): KidSwitch | undefined {
  const { kids, baby, select } = useKids()
  if (!isAsked || kids.length < 2) return undefined
  return { ids: kids.map((kid) => kid.id), current: baby?.id ?? '', select }
}

/** Whether a drag to the side was far or quick enough to change the child. */
export function movesToKid(dx: number, elapsedMs: number): boolean {
  const distance = Math.abs(dx)
  return distance >= SWITCH_PX || (distance >= FLICK_PX && distance / elapsedMs >= FLICK_PX_PER_MS)
}
