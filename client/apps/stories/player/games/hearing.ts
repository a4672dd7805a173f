/** What the microphone games make of the loudness that the microphone tells them, frame by frame. */

const FIRST_NOISE = 0.01
/** Above the noise of the room by so much. */
const CLEARANCE = 1.5
/** How fast the noise is taken to fall, a frame, and to rise, a second. */
const FALL = 0.2
const RISE = 0.1

/** Tells how far a sound stands out from the room; a noise that stays is soon no sound any more. */
export function createLevelMeter() {
  let noise = FIRST_NOISE
  return (loudness: number, seconds: number): number => {
    noise += (loudness - noise) * (loudness < noise ? FALL : seconds * RISE)
    return Math.max(0, loudness - CLEARANCE * noise)
  }
}

const VOICE_LEVEL = 0.025
const SILENCE_SECONDS = 0.35
const WORD_SECONDS = 0.15

/** Tells when somebody says something after a silence. Whoever speaks already has to pause first. */
export function createWordEar() {
  let silence = SILENCE_SECONDS
  let voice = 0
  return (level: number, seconds: number): boolean => {
    if (level < VOICE_LEVEL) {
      silence += seconds
      if (silence > SILENCE_SECONDS) voice = 0
      return false
    }
    voice += seconds
    if (voice < WORD_SECONDS) return false
    const isWord = silence > SILENCE_SECONDS
    silence = 0
    return isWord
  }
}

const BREATH_LEVEL = 0.12

/** How strongly somebody blows; 0 is not at all. */
export const breathOf = (level: number): number => (level < BREATH_LEVEL ? 0 : (level / BREATH_LEVEL) * 0.7)
