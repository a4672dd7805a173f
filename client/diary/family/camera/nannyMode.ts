/** A phone that is left by the cot, and listens and looks for the parents. */

import { setNoiseListen } from '../../../core/platform/noiseListen'
import { createStore } from '../../../core/platform/store'

type NannyMode = {
  /** Turns its camera on or off. */
  video: (on: boolean) => void
  stop: () => void
}

type NannySession = {
  /** The parents have turned the camera off. */
  camOff?: boolean
}

/** Who wants a picture: always, or only while the phone by the cot shows the app. */
type Watching = { always: boolean; parents: boolean; preview: boolean }

const NOBODY: Watching = { always: false, parents: false, preview: false }

/** What the phone's screen tells of the night. */
export const nannySession = createStore<NannySession | undefined>(undefined)

let mode: NannyMode | undefined
let watching = NOBODY

export function startNannyMode(started: NannyMode, session: NannySession): void {
  mode = started
  nannySession.set(session)
  document.addEventListener('visibilitychange', switchVideo)
}

/** To be told whenever somebody begins or ceases to look. */
export function setNannyWatching(now: Partial<Watching>): void {
  watching = { ...watching, ...now }
}

function switchVideo() {
  const { always, parents, preview } = watching
  const isSeen = always || ((parents || preview) && !document.hidden)
  mode?.video(!nannySession.get()?.camOff && isSeen)
}

/** Also after a start that knows nothing of it: the phone may go on listening when the app has ended. */
export function stopNannyMode(): void {
  if (mode) document.removeEventListener('visibilitychange', switchVideo)
  mode?.stop()
  mode = undefined
  watching = NOBODY
  setNoiseListen(false)
  nannySession.set(undefined)
}
