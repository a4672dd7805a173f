/*
 * Sets how large the letters are: a scale is found for the platform, held within limits and
 * written to the page's root for the styles to read. On iOS it is measured from the system's body
 * font, at the start and again through onSeen. The web only applies a stored scale. Elsewhere the
 * stored one comes first, then the widget's answer replaces it and is stored for the next start.
 */
import { platform } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { NuvikaWidget } from '../../../core/platform/native/widget'
import { clamp } from '../../../core/platform/numbers'
import { onSeen } from '../../../core/platform/presence'
import { safeGet, safeSet } from '../../../core/platform/storage'

const MAX_TEXT_SCALE = 1.3
/** A sheet has the room for larger letters. */
const MAX_SHEET_SCALE = 2
const IOS_BODY_PX = 17
const STORED_SCALE = 'nuvika.textScale'

/** Letters as large as the phone's own, within what the screens can hold. */
export function startTextScale() {
  if (platform() === 'ios') {
    // A body size of 20.4 px gives 20.4 / 17 = 1.2.
    const follow = () => applyTextScale(systemBodySize() / IOS_BODY_PX)
    follow()
    onSeen(follow)
    return
  }
  const stored = safeGet(STORED_SCALE)
  if (platform() === 'web') {
    if (stored) applyTextScale(Number(stored))
    return
  }
  // With nothing stored this passes 0, which is raised to 1.
  applyTextScale(Number(stored ?? 0))
  void quietly(async () => {
    const { fontScale } = await NuvikaWidget.textScale()
    applyTextScale(fontScale)
    safeSet(STORED_SCALE, String(fontScale))
  })
}

export function applyTextScale(scale: number) {
  // A scale of 1.5 gives 1.30 for the text and 1.50 for sheets, and sets both attributes; 1.2
  // gives 1.20 for both and sets only data-text-big.
  const text = within(scale, MAX_TEXT_SCALE)
  const sheet = within(scale, MAX_SHEET_SCALE)
  const page = document.documentElement
  page.style.setProperty('--ts', text.toFixed(2))
  page.style.setProperty('--ts-sheet', sheet.toFixed(2))
  page.toggleAttribute('data-text-big', text > 1)
  page.toggleAttribute('data-text-huge', sheet > MAX_TEXT_SCALE)
}

/**
 * A stored text that is no number, or a size that can't be parsed, arrives as NaN and counts as 1.
 */
const within = (scale: number, most: number) => (Number.isFinite(scale) ? clamp(scale, 1, most) : 1)

function systemBodySize(): number {
  // The probe has to be in the document to get a computed size; hidden and out of the flow, it
  // moves nothing while it is there.
  const probe = document.createElement('span')
  probe.style.cssText = 'position: absolute; visibility: hidden; font: -apple-system-body'
  document.body.append(probe)
  const size = Number.parseFloat(getComputedStyle(probe).fontSize)
  probe.remove()
  return size
}
