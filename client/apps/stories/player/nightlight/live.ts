/** What the moving light reads on every frame, so that the dialog needn't be drawn again. */

import type { Segment } from '../../../../../shared/stories/records'
import { approach } from './motion'
import type { NightLightSettings } from './settings'
import type { SpeakerSlots } from './speakers'
import { pulseEnvelope, smoothEnvelope } from './voicePulse'

export type LiveLight = NightLightSettings & {
  marks?: readonly number[]
  words?: readonly number[][]
  segments: readonly Segment[]
  speakers: SpeakerSlots
  /** Seconds. */
  length: number
  speed: number
  /** The voice is speaking: playing, and not at its end. */
  isSpeaking: boolean
  /** What the fade leaves of the light, 0 to 1. */
  gain: number
  isOut: boolean
  /** The share of the height that the panel leaves free. */
  room: number
  /** The position in seconds that was told last, and when it was told, on the display's clock. */
  anchor: { at: number; toldAt: number }
}

/** Always the latest. */
export type Live = { readonly current: LiveLight }

export function positionAt({ anchor, isSpeaking, speed }: LiveLight, now: number): number {
  return isSpeaking ? anchor.at + ((now - anchor.toldAt) / 1000) * speed : anchor.at
}

/** The overall light, 0 to 1: the parent's brightness and the fade. */
export const lightLevel = ({ isOut, brightness, gain }: LiveLight) =>
  isOut ? 0 : (0.3 + (0.7 * brightness) / 100) * gain

const ENVELOPE_AT_REST = 0.06
const TAKE_OVER_SECONDS = 0.25

/** The voice in the light: how loud it is, and how far it has taken the light over from its resting breath. */
export type VoiceInLight = { env: number; pulse: number }

/** Follows the voice from frame to frame. */
export function followVoice(live: Live, envelopeWhenSpeaking: number) {
  const { isSpeaking, pulse } = live.current
  const voice: VoiceInLight = {
    env: isSpeaking ? envelopeWhenSpeaking : 0.08,
    pulse: isSpeaking && pulse ? 1 : 0,
  }
  return (now: number, seconds: number): VoiceInLight => {
    const light = live.current
    const isPulsing = light.isSpeaking && light.pulse
    const target = isPulsing
      ? pulseEnvelope(positionAt(light, now), light.length, light.marks, light.words, light.segments)
      : ENVELOPE_AT_REST
    voice.env = smoothEnvelope(voice.env, target, seconds)
    voice.pulse = approach(voice.pulse, isPulsing ? 1 : 0, seconds, TAKE_OVER_SECONDS)
    return voice
  }
}
