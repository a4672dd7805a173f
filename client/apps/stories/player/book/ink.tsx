/** The words of a paragraph; in the live one, the word being said is marked as its time comes. */

import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useMemo, useRef } from 'preact/hooks'
import { useRedraw } from '../../../../core/platform/store'
import { classes } from '../../../../kit/classes'
import styles from './ink.module.css'
import {
  type InkToken,
  inkText,
  penShares,
  phraseBoundary,
  type SoundWord,
  splitSoundWords,
  wordAt,
  wordStarts,
} from './inkWords'

/** `live` has the voice in it; `done` and `ahead` lie before and after it. */
export type InkState = 'live' | 'done' | 'ahead'

type DrawSound = (sound: SoundWord) => ComponentChildren

type InkLineProps = {
  text: string
  sounds: readonly SoundWord[]
  /** Draws a sound word. */
  sound: DrawSound
  ink?: InkState
  /** How far the voice is through the line. */
  part?: number
  /** The same at this very moment. */
  partNow?: () => number
  /** How long the line lasts. */
  ms?: number
  /** The narration runs. */
  run?: boolean
  /** The start of each word, in fractions of the line. */
  times?: readonly number[] | null
}

/** A word is marked in the frame that is nearest to its beginning, not in the first one after it. */
const HALF_FRAME_MS = 8

export function InkLine(inputs: InkLineProps) {
  const { text, sounds, sound, ink } = inputs
  const wasLive = useRef(false)
  if (ink === 'live') wasLive.current = true
  if (!ink) wasLive.current = false
  const state = ink ? styles[ink] : ''
  // Words are told apart only where the voice is or was: a whole book of them would cost a slow phone its frames.
  if (wasLive.current) {
    return (
      <p class={classes(styles.line, styles.spelled, state)}>
        <LiveWords {...inputs} />
      </p>
    )
  }
  return (
    <p class={classes(styles.line, state)}>
      {splitSoundWords(text, sounds).map((piece) => (typeof piece === 'string' ? piece : sound(piece)))}
    </p>
  )
}

function LiveWords({ text, sounds, sound, ink, times, ...voice }: InkLineProps) {
  const { ms = 0 } = voice
  const inked = useMemo(() => inkText(text, sounds), [text, sounds])
  const starts = useMemo(() => wordStarts(inked.words, times), [inked, times])
  const shares = useMemo(() => penShares(inked.words, starts), [inked, starts])
  const current = useCurrentWord(starts, ink === 'live', voice)
  const boundary = phraseBoundary(inked, current)
  const isDone = ink === 'done'

  const stateOf = (token: InkToken) => {
    const isPhraseSaid = isDone || (inked.phrases[token.word] ?? 0) < boundary
    const state = isDone || token.word < current ? styles.said : token.word === current ? styles.now : ''
    return classes(styles.word, state, isPhraseSaid && styles.phraseSaid)
  }

  return inked.tokens.map((token, index) => {
    if (token.word < 0) return token.text
    const isNow = !isDone && token.word === current
    const penMs = Math.round(ms * (shares[token.word] ?? 0))
    return (
      <span
        key={index}
        class={stateOf(token)}
        data-sound={token.sound && ''}
        style={isNow && penMs > 0 ? { '--pen': `${penMs}ms` } : undefined}
      >
        {token.sound ? sound(token.sound) : token.text}
      </span>
    )
  })
}

/** Moves on by itself between the reports of the narration's place, and rests between two words. */
function useCurrentWord(
  starts: readonly number[],
  isLive: boolean,
  { part = 0, partNow, ms = 0, run = false }: Pick<InkLineProps, 'part' | 'partNow' | 'ms' | 'run'>,
): number {
  const redraw = useRedraw()
  const report = useRef({ part, run, at: performance.now() })
  if (report.current.part !== part || report.current.run !== run) {
    report.current = { part, run, at: performance.now() }
  }
  const isMoving = isLive && run && ms > 0
  const heard = () => {
    if (!isMoving) return part
    const now = partNow?.() ?? part + (performance.now() - report.current.at) / ms
    return Math.min(1, now + HALF_FRAME_MS / ms)
  }
  const word = isLive ? wordAt(starts, heard()) : -1

  useLayoutEffect(() => {
    const next = starts[word + 1]
    if (!isMoving || next === undefined) return
    const timer = setTimeout(redraw, (next - heard()) * ms)
    return () => clearTimeout(timer)
  })

  return word
}
