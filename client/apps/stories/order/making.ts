/** How far a story is that is being made, as far as anybody can tell. */

import type { AudioTrack, OwnStory } from '../../../../shared/stories/records'
import type { TextKey } from '../../../core/text/catalogue'
import { plannedScenes } from '../content/vocabulary'

export type StepState = 'done' | 'now' | 'wait' | 'fail'

/** The service writes before it answers; nobody but the clock knows how far it is. */
export const WAIT_STEPS = [
  'st.wait.check',
  'st.wait.plot',
  'st.wait.write',
  'st.wait.read',
] as const satisfies TextKey[]

/** When each of these steps begins, as a share of the expected time. */
const WAIT_FROM = [0, 0.08, 0.3, 0.85]
const LATE_FROM = 1.4
const SHORTEST_WRITING_S = 20
const WRITING_S_PER_MINUTE = 7

export function waitStep(elapsedS: number, minutes: number): { step: number; isLate: boolean } {
  const share = elapsedS / (SHORTEST_WRITING_S + WRITING_S_PER_MINUTE * minutes)
  return { step: WAIT_FROM.filter((from) => from <= share).length - 1, isLate: share > LATE_FROM }
}

type MadeStory = Pick<OwnStory, 'art' | 'drawing' | 'minutes' | 'planned' | 'scenes' | 'segments'>

/** `voice` is the state of the story's first narration. */
export function madeState(story: MadeStory, voice: AudioTrack['status'] | undefined) {
  const isDrawing = Boolean(story.drawing)
  const letters = story.segments.reduce((sum, { text }) => sum + text.length, 0)
  const total = story.planned ?? plannedScenes(letters, story.minutes)
  const drawn = story.scenes?.length ?? 0
  return {
    cover: coverState(story.art, isDrawing),
    scenes: scenesState(story.art, isDrawing, drawn, total),
    voice: voiceState(voice),
    drawn,
    total,
    isSettled: !isDrawing && voiceState(voice) !== 'now',
  }
}

function coverState(art: string | undefined, isDrawing: boolean): StepState {
  if (art) return 'done'
  return isDrawing ? 'now' : 'fail'
}

function scenesState(art: string | undefined, isDrawing: boolean, drawn: number, total: number): StepState {
  if (drawn >= total || (!isDrawing && drawn > 0)) return 'done'
  if (!isDrawing) return 'fail'
  return art ? 'now' : 'wait'
}

function voiceState(status: AudioTrack['status'] | undefined): StepState {
  if (status === 'ready') return 'done'
  return status === 'queued' ? 'now' : 'fail'
}
