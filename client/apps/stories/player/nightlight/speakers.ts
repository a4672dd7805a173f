/** Which of the clouds of light belongs to whom. */

import type { Segment } from '../../../../../shared/stories/records'
import { lineAt } from '../engine/timing'

const NARRATOR = 'narrator'
const OTHER_CLOUDS = 4
const MOST_CLOUDS = 1 + OTHER_CLOUDS
const CLOUDS_OF_A_LONE_VOICE = 4

/** A lone voice passes from cloud to cloud. */
const LINES_A_TURN = 2
const SECONDS_A_TURN = 12

export type SpeakerSlots = {
  slots: ReadonlyMap<string, number>
  hasDialogue: boolean
  /** How many clouds there are. */
  count: number
}

export function speakerSlots(segments: readonly Segment[]): SpeakerSlots {
  const slots = new Map([[NARRATOR, 0]])
  for (const segment of segments) {
    const speaker = speakerOf(segment)
    if (!slots.has(speaker)) slots.set(speaker, 1 + ((slots.size - 1) % OTHER_CLOUDS))
  }
  const hasDialogue = slots.size > 1
  const count = hasDialogue ? Math.min(MOST_CLOUDS, slots.size) : CLOUDS_OF_A_LONE_VOICE
  return { slots, hasDialogue, count }
}

/** The cloud that is lit at a position in seconds. */
export function activeSpeakerSlot(
  position: number,
  marks: readonly number[] | undefined,
  segments: readonly Segment[],
  slots: ReadonlyMap<string, number>,
  hasDialogue: boolean,
): number {
  const first = marks?.[0]
  if (!marks || first === undefined || segments.length === 0) {
    return Math.floor(Math.max(0, position) / SECONDS_A_TURN) % CLOUDS_OF_A_LONE_VOICE
  }
  if (position * 1000 < first) return 0
  const line = lineAt(marks, position * 1000)
  if (!hasDialogue) return Math.floor(line / LINES_A_TURN) % CLOUDS_OF_A_LONE_VOICE
  return slots.get(speakerOf(segments[line])) ?? 0
}

const speakerOf = (segment: Segment | undefined) => segment?.speaker || NARRATOR
