/** How loudly a child plays: a toy drum sounds louder the faster it is beaten. */

const FADE_MS = 500
const LOUD = 2.1
const QUIET = 1.3

export type Loudness = 'loud' | 'quiet' | 'middling'
type Beaten = { energy: number; hasLoud: boolean; hasQuiet: boolean }

export const UNBEATEN: Beaten = { energy: 0, hasLoud: false, hasQuiet: false }

/** One more hit, so long after the last. A child who is asked for both sounds plays the loud one first. */
export function beat(before: Beaten, sinceMs: number, asks: boolean): Beaten & { loudness: Loudness } {
  const energy = before.energy * Math.exp(-sinceMs / FADE_MS) + 1
  const loudness = energy >= LOUD ? 'loud' : energy < QUIET ? 'quiet' : 'middling'
  const countsQuiet = loudness === 'quiet' && (!asks || before.hasLoud)
  return {
    energy,
    loudness,
    hasLoud: before.hasLoud || loudness === 'loud',
    hasQuiet: before.hasQuiet || countsQuiet,
  }
}
