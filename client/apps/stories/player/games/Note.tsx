/*
 * Plays a short tune and waits for the child to strike the same bars in the same order. `sing`
 * plays the bars one by one, with a light and a hop for each, and `strike` compares each press
 * with `tune[found]`. A wrong bar brings the tune again; the last right one leads to
 * `finishRound`, which makes the next tune or ends the game with `act(0)`. One abort controller at
 * a time belongs to the singing, so a new tune takes the place of the one before.
 */
import { useEffect, useRef, useState } from 'preact/hooks'
import { pause, quietly } from '../../../../core/platform/jobs'
import { usePress } from '../../../../kit/press'
import { NOTE_ROUNDS } from '../../content/playTables'
import { Dots } from './Dots'
import type { GameProps } from './game'
import { boxStyle, squareIn } from './geometry'
import styles from './Note.module.css'
import { BAR_NOTES } from './notes'
import { gamePicture } from './ObjectArt'
import { newTune } from './tune'

const FIRST_TUNE_MS = 1_400
const NEXT_TUNE_MS = 1_100
const REPEAT_MS = 450
/**
 * A note takes 560 + 90 = 650 ms, so a tune of three lasts just under two seconds.
 */
const LIT_MS = 560
const DARK_MS = 90
/** The bars in the picture, in per cent of its width. */
const BARS_LEFT = 12
/**
 * Five bars of this width fill 76 per cent, from 12 to 88.
 */
const BAR_WIDTH = 15.2
/** So much of the picture lies above them. */
const BARS_TOP = 0.17

/** The hero sings a tune, and the child finds it on the xylophone. */
export function Note({ call, band, prop, hero, quiet, tone, react, act }: GameProps) {
  const { rounds, tune: length } = NOTE_ROUNDS[band]
  const [tune, setTune] = useState(() => newTune(length))
  const [round, setRound] = useState(0)
  /** So many notes of the tune were found. */
  const [found, setFound] = useState(0)
  const [lit, setLit] = useState<number>()
  const [struck, setStruck] = useState<{ bar: number; times: number }>()
  const singing = useRef<AbortController>(undefined)
  /** The narrator may speak over the first tune: a child who hasn't begun by then hears it once more. */
  const firstTune = useRef<'to come' | 'sung' | 'known'>('to come')
  // `round` counts finished rounds from zero, so it reaches `rounds` only after the last one.
  const isDone = round === rounds
  const pad = squareIn(prop)

  const hush = () => singing.current?.abort()
  const sing = (bars: readonly number[], afterMs: number) => {
    hush()
    // Each turn waits on its own signal. The one before was aborted by `hush`, so two tunes don't
    // light bars at the same time.
    const turn = new AbortController()
    singing.current = turn
    void quietly(async () => {
      await pause(afterMs, turn.signal)
      if (firstTune.current === 'to come') firstTune.current = 'sung'
      // The dots go dark when the tune begins, not when it is asked for.
      setFound(0)
      for (const bar of bars) {
        tone(BAR_NOTES[bar] ?? 0, 0.6)
        react({ mood: 'hop', mark: 'note', power: 0.7 })
        setLit(bar)
        await pause(LIT_MS, turn.signal)
        setLit(undefined)
        await pause(DARK_MS, turn.signal)
      }
    })
  }

  // `hush` reads the ref when it runs, so leaving the game stops whichever tune is being sung by
  // then.
  useEffect(() => {
    sing(tune, FIRST_TUNE_MS)
    return hush
  }, [])
  useEffect(() => {
    if (!quiet || firstTune.current !== 'sung') return
    // Set before singing, so that later changes of `quiet` don't bring the tune yet again.
    firstTune.current = 'known'
    sing(tune, 0)
  }, [quiet])

  const strike = (bar: number) => {
    firstTune.current = 'known'
    tone(BAR_NOTES[bar] ?? 0, 0.45)
    // `times` is the key of the flash: a second strike on the same bar makes a new element, and
    // its animation starts afresh.
    setStruck({ bar, times: (struck?.times ?? 0) + 1 })
    // After the last round the bars still sound and flash, but change nothing else.
    if (isDone) return
    if (bar !== tune[found]) return sing(tune, REPEAT_MS)
    setLit(undefined)
    if (found + 1 < length) return setFound(found + 1)
    finishRound(bar)
  }
  const finishRound = (bar: number) => {
    react({ mood: 'joy', mark: 'heart' })
    setRound(round + 1)
    setFound(0)
    if (round + 1 === rounds) {
      hush()
      return act(0)
    }
    // `tune` keeps its old value until the next drawing, so the new tune is handed to `sing`
    // directly.
    const next = newTune(length, bar)
    setTune(next)
    sing(next, NEXT_TUNE_MS)
  }

  // The dots of all rounds form one row: with two rounds of three notes, one round done and two
  // notes found light 1 * 3 + 2 = 5 of 6.
  return (
    <>
      <button
        type="button"
        class={styles.hero}
        style={boxStyle(hero)}
        aria-label={`${call} ♫`}
        {...usePress(() => sing(tune, 0))}
      />
      <Dots
        box={[pad[0], pad[1] + pad[3] * BARS_TOP, pad[2], pad[3]]}
        dots={Array.from({ length: rounds * length }, (_, index) => ({
          isLit: index < round * length + found,
        }))}
      />
      <div class={styles.pad} style={boxStyle(pad)} data-prop={!isDone || undefined}>
        <img src={gamePicture('xylophone')} alt="" />
        {lit !== undefined && <Light bar={lit} />}
        {struck && <Light key={struck.times} bar={struck.bar} isFlash />}
        {BAR_NOTES.map((frequency, bar) => (
          <Bar key={frequency} bar={bar} label={`${call} ${bar + 1}`} onStrike={() => strike(bar)} />
        ))}
      </div>
    </>
  )
}

type BarProps = { bar: number; label: string; onStrike: () => void }

const Bar = ({ bar, label, onStrike }: BarProps) => (
  <button
    type="button"
    class={styles.bar}
    style={{ left: `${BARS_LEFT + BAR_WIDTH * bar}%`, width: `${BAR_WIDTH}%` }}
    aria-label={label}
    {...usePress(onStrike)}
  />
)

/** The lit picture lies over the other, cut to one bar. */
function Light({ bar, isFlash = false }: { bar: number; isFlash?: boolean }) {
  // The cut is given from both sides: bar 1 starts at 27.2%, so 57.6% is taken off at the right.
  const left = BARS_LEFT + BAR_WIDTH * bar
  return (
    <img
      class={isFlash ? styles.flash : undefined}
      src={gamePicture('xylophone-lit')}
      alt=""
      style={{ clipPath: `inset(17% ${100 - BAR_WIDTH - left}% 25% ${left}%)` }}
    />
  )
}
