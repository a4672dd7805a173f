/** Who reads a story: the slots of a casting and the voices that can fill them. */

import type { Casting } from '../../../../shared/stories/records'
import { isPresetVoice } from './presets'

/** A voice that a role can get, or a role that can get a voice. */
export type NamedVoice = { id: string; name: string }

export const DEFAULT_READER = 'narrator-f'

/** The slot of the reader; every other slot is the cast id of a character. */
export const NARRATOR_SLOT = 'narrator'

/** The family voice in a slot; empty for the default choice, which stands for every ready-made reader. */
export function castingSlot(casting: Casting, slot: string): string {
  if (slot !== NARRATOR_SLOT) return casting.parts[slot] ?? ''
  return isPresetVoice(casting.reader) ? '' : casting.reader
}

/** The casting with another voice in a slot; an empty voice clears the slot. */
export function setCastingSlot(casting: Casting, slot: string, voice: string): Casting {
  if (slot === NARRATOR_SLOT) return { ...casting, reader: voice || DEFAULT_READER }
  const parts = Object.entries({ ...casting.parts, [slot]: voice }).filter(([, chosen]) => chosen)
  return { ...casting, parts: Object.fromEntries(parts) }
}

/** Whether two castings sound the same. */
export function sameCasting(a: Casting, b: Omit<Casting, 'parts'> & { parts?: Casting['parts'] }): boolean {
  const other = b.parts ?? {}
  const slots = Object.keys(a.parts)
  return (
    a.mode === b.mode &&
    a.reader === b.reader &&
    slots.length === Object.keys(other).length &&
    slots.every((slot) => a.parts[slot] === other[slot])
  )
}
