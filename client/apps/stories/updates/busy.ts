import { pause, quietly } from '../../../core/platform/jobs'
import { storyPlayer } from '../../../core/platform/native/storyPlayer'

const DIALOGS = '[role="dialog"], dialog[open], [aria-modal="true"]'
const LOOK_AGAIN_MS = 5_000
const FIELDS = 'input, textarea, select, [contenteditable="true"]'

/** Somebody is in a dialog, or writes. */
export function isOccupied(): boolean {
  return document.querySelector(DIALOGS) !== null || document.activeElement?.matches(FIELDS) === true
}

/**
 * A reload would cut off a story, the noise after it, a recording or something half written.
 * On a page that has crashed there is only the phone's own player left to disturb.
 */
export async function isPageBusy(hasCrashed: boolean): Promise<boolean> {
  const isOpen = Number(history.state?.depth ?? 0) > 0
  if (!hasCrashed && (isOpen || isOccupied())) return true
  // The phone's own player goes on when the story is closed.
  const sound = await quietly(() => storyPlayer().state())
  return sound !== undefined && (sound.playing || (sound.noise ?? 0) > Date.now())
}

/** Loads the page anew as soon as that disturbs nobody, unless there is no more need for it by then. */
export async function openAnew(isNeeded = () => true, reload = () => location.reload()): Promise<void> {
  while (isNeeded()) {
    if (!(await isPageBusy(false))) return reload()
    await pause(LOOK_AGAIN_MS)
  }
}
