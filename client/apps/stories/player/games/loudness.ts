/** How loudly a child plays: a toy drum sounds louder the faster it is beaten. */

const FADE_MS = 500
const LOUD = 2.1
const QUIET = 1.3
/** After so many beats that were not what is wanted the next one is: small children keep to their own pace. */
const MOST_IN_VAIN = 12

export type Loudness = 'loud' | 'quiet' | 'middling'
type Beaten = { energy: number; inVain: number; hasLoud: boolean; hasQuiet: boolean }

export const UNBEATEN: Beaten = { energy: 0, inVain: 0, hasLoud: false, hasQuiet: false }

/** One more hit, so long after the last. A child who is asked for both sounds plays the loud one first. */
export function beat(before: Beaten, sinceMs: number, asks: boolean): Beaten & { loudness: Loudness } {
  const energy = before.energy * Math.exp(-sinceMs / FADE_MS) + 1
  const heard = energy >= LOUD ? 'loud' : energy < QUIET ? 'quiet' : 'middling'
  const wanted = before.hasLoud ? 'quiet' : 'loud'
  const loudness = before.inVain < MOST_IN_VAIN ? heard : wanted
  const countsQuiet = loudness === 'quiet' && (!asks || before.hasLoud)
  return {
    energy,
    loudness,
    inVain: loudness === wanted ? 0 : before.inVain + 1,
    hasLoud: before.hasLoud || loudness === 'loud',
    hasQuiet: before.hasQuiet || countsQuiet,
  }
}
