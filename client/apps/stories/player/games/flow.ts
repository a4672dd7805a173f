/**
 * The run through a play story: each scene calls the child, the child answers, and only when its answer was heard does
 * the way on open. Knows nothing of the screen; whoever hosts it says the lines.
 */

import type { Scene, Spot, Story } from '../../../../../shared/stories/records'
import { createStore } from '../../../../core/platform/store'
import { type StageKind, stageKind } from '../../content/gameBoxes'
import type { ReadingProgress } from '../../content/reports'
import { isFilmSpot } from '../../content/spots'

const HINT_IDLE_MS = 6_000
const RECALL_IDLE_MS = 15_000
const MOST_RECALLS = 2
/** The sound of a touched thing comes first, then the line about it. */
const SOUND_FIRST_MS = 700
const VOICE_LIMIT_MS = 12_000
/** How long a line that nobody says keeps the child waiting. */
const MUTE_LINE_MS = 2_500
const FILM_LIMIT_MS = 12_000

export type PlayScene = Scene & {
  spots: Spot[]
  /** Nothing for a scene that is only touched, and for games of a later version. */
  kind?: StageKind
}

export type PlayedScene = { game?: StageKind; art?: string }

export type Step = 'intro' | 'end' | number

type FlowState = {
  step: Step
  /** Grows with every entry of a scene: the stage is then built anew. */
  entries: number
  /** The line that was asked for last. */
  said?: number
  canNext: boolean
  isHinting: boolean
  /** The lines of the spots that were touched in this scene. */
  opened: number[]
  /** In the order of this run. */
  played: PlayedScene[]
}

/** What the narration does now. */
export type NarrationNow = {
  playing: boolean
  line: number
  ready: boolean
  /** How many lines it has; all, when absent. */
  lines?: number
}

export type FlowPorts = {
  say: (line: number) => void
  hush: () => void
  onPassed: (kind: StageKind) => void
  onProgress: (progress: ReadingProgress) => void
  /** The run has come to a scene or to its end. */
  onStep: (step: number | 'end', scenes: number) => void
  onEnd: () => void
}

/** What the way on still waits for. */
type Gate = { line: number; isHeard: boolean; voice: boolean; film: boolean }

type Answer = {
  line?: number
  isMain: boolean
  hasSound?: boolean
  hasFilm?: boolean
  /** Takes back the way on that an earlier answer opened. */
  isOther?: boolean
}

export type Flow = ReturnType<typeof createFlow>

export function playScenes(story: Pick<Story, 'scenes'>): PlayScene[] {
  const scenes = (story.scenes ?? []).map((scene) => ({
    ...scene,
    spots: scene.spots ?? [],
    kind: stageKind(scene.game),
  }))
  return scenes.sort((one, other) => one.at - other.at)
}

/** A scene with nothing to find lets everybody pass. */
const asksNothing = ({ kind, spots }: PlayScene) =>
  (kind === undefined || kind === 'who') && !spots.some((spot) => spot.main)

export function createFlow(scenes: readonly PlayScene[], totalLines: number, ports: FlowPorts) {
  const state = createStore<FlowState>({
    step: 'intro',
    entries: 0,
    canNext: false,
    isHinting: false,
    opened: [],
    played: [],
  })
  let narration: NarrationNow = { playing: false, line: -1, ready: false }
  let gate: Gate | undefined
  /** What the game told last: the road that was taken, the part that was found. */
  let choice = 0
  /** After a branch of a road: the line where the roads meet, or none where the story ends. */
  let join: { at?: number } | undefined
  let recalls = 0
  let hints = 0
  const timers = createTimers()

  const change = (patch: Partial<FlowState>) => state.set({ ...state.get(), ...patch })
  const sceneNow = () => {
    const { step } = state.get()
    return typeof step === 'number' ? scenes[step] : undefined
  }

  function say(line: number) {
    change({ said: line })
    ports.say(line)
  }

  function go(step: Step) {
    timers.stopAll()
    gate = undefined
    choice = 0
    recalls = 0
    const scene = typeof step === 'number' ? scenes[step] : undefined
    change({
      step,
      entries: state.get().entries + 1,
      canNext: scene !== undefined && asksNothing(scene),
      isHinting: false,
      opened: [],
      said: undefined,
    })
    if (scene) say(scene.at)
    waitForChild()
    tellProgress()
    if (step !== 'intro') ports.onStep(step, scenes.length)
  }

  function goToLine(at: number | undefined) {
    const index = scenes.findIndex((scene) => scene.at === at)
    if (index < 0) finish()
    else go(index)
  }

  function finish() {
    ports.hush()
    go('end')
    ports.onEnd()
  }

  function tellProgress() {
    const { step } = state.get()
    const scene = sceneNow()
    const index = typeof step === 'number' ? step : 0
    const share = scene ? Math.round(((index + 1) / Math.max(1, scenes.length)) * 100) : 0
    ports.onProgress({
      mode: step === 'intro' ? 'cover' : 'play',
      kidLock: true,
      page: index,
      totalPages: scenes.length,
      line: scene?.at ?? 0,
      totalLines,
      pct: step === 'end' ? 100 : share,
      stuckGame: scene ? (scene.game ?? 'hide') : null,
      gameHints: hints,
    })
  }

  /** A child who does nothing is shown the place, and then called again. */
  function waitForChild() {
    timers.stop('hint')
    const { canNext, isHinting } = state.get()
    if (sceneNow() && !canNext && !narration.playing && !isHinting) {
      timers.start('hint', HINT_IDLE_MS, () => {
        hints += 1
        change({ isHinting: true })
        tellProgress()
      })
    }
    waitToRecall()
  }

  function waitToRecall() {
    timers.stop('recall')
    const scene = sceneNow()
    if (!scene || state.get().canNext || narration.playing || recalls >= MOST_RECALLS) return
    timers.start('recall', RECALL_IDLE_MS, () => {
      recalls += 1
      hints += 1
      tellProgress()
      say(scene.at)
      waitToRecall()
    })
  }

  function attend() {
    recalls = 0
    change({ isHinting: false })
    waitForChild()
  }

  function answer({ line, isMain, hasSound, hasFilm = false, isOther = false }: Answer) {
    attend()
    if (line === undefined) return
    if (isOther) change({ canNext: false })
    if (gate && isMain && gate.line !== line) dropGate()
    if (gate && !isMain) {
      gate.voice = true
      openWhenDone()
    }
    timers.stop('say')
    if (hasSound) timers.start('say', SOUND_FIRST_MS, () => say(line))
    else say(line)
    if (isMain && !gate && !state.get().canNext) armGate(line, hasFilm)
    waitForChild()
  }

  function armGate(line: number, hasFilm: boolean) {
    const armed: Gate = { line, isHeard: false, voice: false, film: !hasFilm }
    gate = armed
    const isSaid = narration.ready && line < (narration.lines ?? totalLines)
    timers.start('voice', isSaid ? VOICE_LIMIT_MS : MUTE_LINE_MS, () => {
      armed.voice = true
      openWhenDone()
    })
    if (hasFilm) timers.start('film', FILM_LIMIT_MS, () => filmEnded(line))
  }

  function filmEnded(line: number | undefined) {
    if (!gate || gate.line !== line) return
    gate.film = true
    openWhenDone()
  }

  function dropGate() {
    gate = undefined
    timers.stop('voice')
    timers.stop('film')
  }

  function openWhenDone() {
    if (!gate?.voice || !gate.film) return
    dropGate()
    change({ canNext: true })
    waitForChild()
  }

  /** What a touched spot says; a main one without words of its own repeats the call. */
  const lineOf = (spot: Spot) => spot.line ?? (spot.main ? sceneNow()?.at : undefined)

  const reply = (index: number) => sceneNow()?.replies?.[index]

  return {
    state,
    scenes,
    open: tellProgress,
    start() {
      join = undefined
      change({ played: [] })
      if (scenes.length > 0) go(0)
    },
    next() {
      const scene = sceneNow()
      const { step, played, canNext } = state.get()
      // The second tap of a hasty finger finds the next scene already.
      if (!scene || typeof step !== 'number' || !canNext) return
      change({ played: [...played, { game: scene.kind, art: scene.art }] })
      if (scene.kind) ports.onPassed(scene.kind)
      if (scene.kind === 'route') {
        const target = scene.targets?.[choice]
        join = { at: scene.targets?.[2] }
        return goToLine(target)
      }
      if (join) {
        const { at } = join
        join = undefined
        return goToLine(at)
      }
      if (step + 1 < scenes.length) go(step + 1)
      else finish()
    },
    /** Shows the scene that begins with this line, if there is one. */
    jump(at: number) {
      const index = scenes.findIndex((scene) => scene.at === at)
      if (index < 0) return
      join = undefined
      go(index)
    },
    /** There is nothing to answer after all. */
    letPass() {
      change({ canNext: true })
      waitForChild()
    },
    /** The child has touched anything at all. A drum is beaten all the time, also by a child who needs help. */
    touch() {
      if (sceneNow()?.kind !== 'loud') attend()
    },
    touchSpot(spot: Spot, hasFilm: boolean) {
      const { opened } = state.get()
      const line = lineOf(spot)
      if (spot.line !== undefined && !opened.includes(spot.line)) change({ opened: [...opened, spot.line] })
      const hasSound = isFilmSpot(spot) ? Boolean(spot.sfx) : true
      answer({ line, isMain: Boolean(spot.main), hasSound, hasFilm })
    },
    filmEnded: (spot: Spot) => filmEnded(lineOf(spot)),
    /** The game has an answer; 0 is the one that it was for. */
    act(index: number) {
      const call = sceneNow()?.at
      if (sceneNow()?.kind === 'gift') {
        return answer({ line: reply(index) ?? (index === 0 ? call : undefined), isMain: index === 0 })
      }
      const isOther = index !== choice
      choice = index
      answer({ line: reply(index) ?? call, isMain: true, isOther })
    },
    /** The game wants a reply said, or with -1 the call; the way on stays as it is. */
    remark: (index: number) => answer({ line: index < 0 ? sceneNow()?.at : reply(index), isMain: false }),
    repeat() {
      const { said } = state.get()
      if (said !== undefined) say(said)
    },
    hear(now: NarrationNow) {
      const hasTurned = now.playing !== narration.playing
      narration = now
      if (gate && now.playing && now.line === gate.line) gate.isHeard = true
      else if (gate?.isHeard && !now.playing) {
        gate.voice = true
        openWhenDone()
      }
      if (hasTurned) waitForChild()
    },
    close: timers.stopAll,
  }
}

/** One timer of each name; a new one takes the place of the last. */
function createTimers() {
  const running = new Map<string, ReturnType<typeof setTimeout>>()
  const stop = (name: string) => {
    clearTimeout(running.get(name))
    running.delete(name)
  }
  return {
    start(name: string, ms: number, job: () => void) {
      stop(name)
      running.set(name, setTimeout(job, ms))
    },
    stop,
    stopAll() {
      for (const name of [...running.keys()]) stop(name)
    },
  }
}
