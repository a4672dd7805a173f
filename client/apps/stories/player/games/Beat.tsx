/** Games with one instrument: shake it, beat it four times, beat it loudly and softly. */

import { useRef, useState } from 'preact/hooks'
import { isOldestBand, SOUND_TOYS } from '../../content/playTables'
import { Dots } from './Dots'
import type { GameProps } from './game'
import { Instrument } from './Instrument'
import { beat, type Loudness, UNBEATEN } from './loudness'
import { Rattle } from './Rattle'

const BEATS = 4

export function Shake({ call, prop, tone, react, act }: GameProps) {
  const [isDone, setDone] = useState(false)
  const shake = () => {
    react({ mood: 'hop', mark: 'note' })
    if (isDone) return
    setDone(true)
    act(0)
  }
  return <Rattle label={call} box={prop} tone={tone} isWanted={!isDone} onSound={shake} />
}

/** The hero has beaten the time, and the child gives it back. */
export function Echo({ call, objects, prop, tone, react, act }: GameProps) {
  const [beats, setBeats] = useState(0)
  const hit = () => {
    react({ mood: 'hop', mark: 'note' })
    setBeats(beats + 1)
    if (beats + 1 === BEATS) act(0)
  }
  return (
    <>
      <Dots box={prop} dots={Array.from({ length: BEATS }, (_, index) => ({ isLit: index < beats }))} />
      <Instrument
        item={soundToy(objects)}
        label={call}
        box={prop}
        tone={tone}
        isWanted={beats < BEATS}
        onSound={hit}
      />
    </>
  )
}

const GAINS: Record<Loudness, number> = { loud: 1.7, quiet: 0.35, middling: 1 }
const POWERS: Record<Loudness, number> = { loud: 1.8, quiet: 0.4, middling: 1 }

/** Both a loud and a quiet sound are wanted; the oldest are asked for one after the other. */
export function Loud({ call, objects, band, prop, tone, react, act, say }: GameProps) {
  const asks = isOldestBand(band)
  const [now, setNow] = useState(UNBEATEN)
  const last = useRef(0)
  const gain = useRef(1)
  const isDone = now.hasLoud && now.hasQuiet

  const hit = () => {
    const time = performance.now()
    const { loudness, ...next } = beat(now, time - last.current, asks)
    last.current = time
    setNow(next)
    gain.current = GAINS[loudness]
    react({ mood: 'hop', mark: 'note', power: POWERS[loudness] })
    if (!isDone && next.hasLoud && next.hasQuiet) act(0)
    else if (asks && next.hasLoud && !now.hasLoud) {
      react({ mood: 'joy', mark: 'heart' })
      say(1)
    }
  }
  return (
    <>
      <Dots
        box={prop}
        dots={[
          { isLit: now.hasLoud, isWanted: asks && !now.hasLoud, size: 'big' },
          { isLit: now.hasQuiet, isWanted: asks && now.hasLoud && !now.hasQuiet, size: 'small' },
        ]}
      />
      <Instrument
        item={soundToy(objects)}
        label={call}
        box={prop}
        tone={(frequency, seconds) => tone(frequency, seconds, gain.current)}
        isWanted={!isDone}
        onSound={hit}
      />
    </>
  )
}

const soundToy = (objects: readonly string[] = []): string =>
  objects.find((key) => SOUND_TOYS.some((toy) => toy === key)) ?? 'drum'
