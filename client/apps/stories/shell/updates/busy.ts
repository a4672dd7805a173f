const DIALOGS = '[role="dialog"], dialog[open], [aria-modal="true"]'
const FIELDS = 'input, textarea, select, [contenteditable="true"]'

/** Somebody is in a dialog, or writes. */
export function isOccupied(): boolean {
  return document.querySelector(DIALOGS) !== null || document.activeElement?.matches(FIELDS) === true
}

/** A reload would cut off a story, its noise, a recording or something half written. */
export function isPageBusy(): boolean {
  const isOpen = Number(history.state?.depth ?? 0) > 0
  return isOpen || isOccupied() || navigator.mediaSession?.playbackState === 'playing'
}
