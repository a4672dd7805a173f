/** The wait for a page: drops of paint that uncover, splat by splat, the picture it is drawn from. */

import { createPortal } from 'preact'
import { useEffect, useId, useMemo, useRef, useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import { hideBrokenImage } from '../../../kit/Face'
import { useLatest } from '../../../kit/latest'
import { useTicker } from '../../../kit/ticker'
import styles from './WaitView.module.css'
import { type Drop, newSeed, nextDrop, secondsLeft, splatPath, waitProgress, withDrop } from './wait'

const TICK_MS = 100
const DROP_EVERY_MS = 650
const BURST_MS = 450
const REVEAL_MS = 900
/** A page that comes sooner than this is no news. */
const AT_ONCE_MS = 600
const DOTS = [0, 1, 2, 3, 4, 5]

type Splat = { id: number; x: number; y: number; r: number; seed: number; colour: string }
type Burst = { id: number; x: number; y: number; colour: string }

type WaitViewProps = {
  thumb: string | null
  /** Width by height. */
  ratio: number
  /** The page's line art, once it is there. */
  page?: string
  /** Where the progress line stands; above the board without one. */
  place?: HTMLElement | null
  /** Called once; true when the page was seen to arrive. */
  onDone: (wasRevealed: boolean) => void
}

export function WaitView({ thumb, ratio, page, place, onDone }: WaitViewProps) {
  const [startedAt] = useState(() => performance.now())
  const board = useRef<HTMLDivElement>(null)
  const latest = useLatest(onDone)
  const { drops, splats, bursts, pop, dismiss } = useDropSpawner(board, page !== undefined)

  useEffect(() => {
    if (!page) return
    const isSudden =
      performance.now() - startedAt < AT_ONCE_MS || matchMedia('(prefers-reduced-motion: reduce)').matches
    if (isSudden) return latest.current(false)
    const timer = setTimeout(() => latest.current(true), REVEAL_MS)
    return () => clearTimeout(timer)
  }, [page !== undefined])

  const line = (
    <ProgressLine
      startedAt={startedAt}
      isThere={page !== undefined}
      splats={splats.length}
      last={splats.at(-1)}
    />
  )
  return (
    <div
      class={classes(styles.wait, place === undefined && styles.alone)}
      style={{ '--ratio': ratio }}
      role="status"
      aria-label={translate('st.color.drawing')}
    >
      {place === undefined ? line : place && createPortal(line, place)}
      <div ref={board} class={classes(styles.board, page && place !== undefined && styles.square)} dir="ltr">
        {thumb && <img class={styles.faded} src={thumb} alt="" draggable={false} onError={hideBrokenImage} />}
        <Splats board={board} splats={splats} thumb={thumb} />
        {splats.length === 0 && !page && <p class={styles.hint}>{translate('st.color.pop')}</p>}
        <div class={styles.drops}>
          {drops.map((drop) => (
            <span
              key={drop.id}
              aria-hidden="true"
              class={classes(styles.drop, page && styles.going)}
              style={{
                '--x': drop.x,
                '--size': drop.size / 3.6,
                '--sway': `${drop.sway}px`,
                '--ms': `${drop.ms}ms`,
                '--p': drop.colour,
              }}
              onPointerDown={({ currentTarget }) => !page && pop(drop, currentTarget)}
              onAnimationEnd={({ currentTarget, target }) => target === currentTarget && dismiss(drop)}
            >
              <i />
            </span>
          ))}
        </div>
        {bursts.map(({ id, x, y, colour }) => (
          <span key={id} class={styles.burst} style={{ left: `${x}px`, top: `${y}px`, '--p': colour }}>
            {DOTS.map((dot) => (
              <i key={dot} style={{ '--turn': `${dot * 60}deg` }} />
            ))}
          </span>
        ))}
        {page && <img class={styles.page} src={page} alt="" draggable={false} />}
      </div>
    </div>
  )
}

function useDropSpawner(board: { current: HTMLElement | null }, isOver: boolean) {
  const [drops, setDrops] = useState<Drop[]>([])
  const [splats, setSplats] = useState<Splat[]>([])
  const [bursts, setBursts] = useState<Burst[]>([])
  const count = useRef(0)

  useEffect(() => {
    if (isOver) return
    const add = () => {
      count.current += 1
      const drop = nextDrop(count.current)
      setDrops((last) => withDrop(last, drop))
    }
    add()
    const timer = setInterval(add, DROP_EVERY_MS)
    return () => clearInterval(timer)
  }, [isOver])

  const dismiss = ({ id }: Drop) => setDrops((last) => last.filter((drop) => drop.id !== id))
  return {
    drops,
    splats,
    bursts,
    dismiss,
    pop(drop: Drop, element: HTMLElement) {
      const frame = board.current?.getBoundingClientRect()
      if (!frame) return
      const { left, top, width, height } = element.getBoundingClientRect()
      const [x, y] = [left + width / 2 - frame.left, top + height / 2 - frame.top]
      const { id, colour, size } = drop
      dismiss(drop)
      const splat = {
        id,
        colour,
        seed: newSeed(),
        x: x / frame.width,
        y: y / frame.height,
        r: 0.09 + size / 1000,
      }
      setSplats((last) => [...last, splat])
      setBursts((last) => [...last, { id, x, y, colour }])
      setTimeout(() => setBursts((last) => last.filter((burst) => burst.id !== id)), BURST_MS)
    },
  }
}

type SplatsProps = { board: { current: HTMLElement | null }; splats: Splat[]; thumb: string | null }

function Splats({ board, splats, thumb }: SplatsProps) {
  const pattern = useId()
  const { clientWidth: width = 1, clientHeight: height = 1 } = board.current ?? {}
  return (
    <svg class={styles.splats} viewBox={`0 0 ${width} ${height}`} aria-hidden="true">
      {thumb && (
        <pattern id={pattern} patternUnits="userSpaceOnUse" width={width} height={height}>
          <image href={thumb} width={width} height={height} preserveAspectRatio="xMidYMid slice" />
        </pattern>
      )}
      {splats.map((splat) => (
        <SplatShape
          key={splat.id}
          splat={splat}
          width={width}
          height={height}
          fill={thumb ? `url(#${pattern})` : splat.colour}
        />
      ))}
    </svg>
  )
}

type SplatShapeProps = { splat: Splat; width: number; height: number; fill: string }

function SplatShape({ splat: { x, y, r, seed }, width, height, fill }: SplatShapeProps) {
  const [cx, cy] = [x * width, y * height]
  const path = useMemo(
    () => splatPath(cx, cy, r * Math.min(width, height), seed),
    [cx, cy, r, width, height, seed],
  )
  return <path class={styles.splat} d={path} fill={fill} style={{ transformOrigin: `${cx}px ${cy}px` }} />
}

type ProgressLineProps = { startedAt: number; isThere: boolean; splats: number; last?: Splat }

function ProgressLine({ startedAt, isThere, splats, last }: ProgressLineProps) {
  useTicker(isThere ? undefined : TICK_MS)
  const seconds = (performance.now() - startedAt) / 1000
  const left = secondsLeft(seconds)
  return (
    <div class={classes(styles.line, isThere && styles.over)}>
      <svg class={styles.ring} viewBox="0 0 24 24" aria-hidden="true">
        <circle cx="12" cy="12" r="9" />
        <circle
          cx="12"
          cy="12"
          r="9"
          pathLength="100"
          style={{ strokeDashoffset: isThere ? 0 : 100 - waitProgress(seconds) }}
        />
      </svg>
      <span aria-live="polite">
        {left === undefined ? translate('st.color.almost') : translate('st.color.left', { n: left })}
      </span>
      {last && (
        <b class={styles.chip} style={{ '--p': last.colour }}>
          {splats}
        </b>
      )}
    </div>
  )
}
