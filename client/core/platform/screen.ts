import { isNative } from './app'
import { quietly } from './jobs'
import { storyPlayer } from './native/storyPlayer'
import { screenLock } from './screenLock'

/** From one locked story to the next the screen stays as it is: some phones ask each time they pin it. */
const LET_GO_AFTER_MS = 500

/** Holds the app on the screen, so that a child can't leave it. */
export const pinScreen = lasting((on) => storyPlayer().pin({ on }))

/** Lays the screen on its side. */
export const setLandscape = lasting((on) => storyPlayer().turn({ landscape: on }))

/** A change of the phone that takes hold at once, and is given up only if nobody wishes for it again. */
function lasting(tell: (on: boolean) => Promise<unknown>) {
  let isOn = false
  let lettingGo: ReturnType<typeof setTimeout> | undefined
  const change = (on: boolean) => {
    if (on === isOn || !isNative()) return
    isOn = on
    void quietly(() => tell(on))
  }
  return (on: boolean) => {
    clearTimeout(lettingGo)
    if (on) change(true)
    else lettingGo = setTimeout(change, LET_GO_AFTER_MS, false)
  }
}

const keepLit = screenLock()

/** Keeps the screen awake and lit for the night light; the level goes from 0 to 1. */
export function setStoryLight(on: boolean, level: number) {
  keepLit(on)
  if (isNative()) void quietly(() => storyPlayer().light({ on, level }))
}
