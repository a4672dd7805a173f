import { expect, test, vi } from 'vitest'
import { artRenderWidth, type HdConditions, shouldUseHd } from './hd'
import { type LoadSample, SlowNetDetector } from './slowNet'

vi.stubGlobal('navigator', { onLine: true })

const PHONE = { vw: 390, vh: 844, dpr: 3 }
test.each<[string, HdConditions, boolean]>([
  ['the parent’s wish goes first', { ...PHONE, pref: 'hd', effectiveType: '2g', saveData: true }, true],
  ['a wish for less data too', { vw: 1180, vh: 820, dpr: 2, pref: 'sd' }, false],
  ['a sharp phone on a good network', PHONE, true],
  ['a phone that would not show the difference', { ...PHONE, dpr: 2 }, false],
  ['a slow mobile network', { ...PHONE, effectiveType: '3G' }, false],
  ['a story that already came slowly', { ...PHONE, slowNet: true }, false],
])('large pictures: %s', (_, conditions, isHd) => {
  expect(shouldUseHd(conditions)).toBe(isHd)
})

test.each([
  [390, 844, 3, 1418],
  [1024, 768, 1, 660],
  [1024, 768, 2, 1321],
  [844, 390, 3, 1170],
  [Number.NaN, 0, 0, 473],
])('a window of %s × %s at %s draws pictures %s px wide', (width, height, ratio, drawn) => {
  expect(artRenderWidth(width, height, ratio)).toBe(drawn)
})

const sample = (bytes: number, bytesPerSecond: number, more: Partial<LoadSample> = {}): LoadSample => ({
  id: 'owl',
  bytes,
  ms: (bytes / bytesPerSecond) * 1000,
  backgrounded: false,
  ...more,
})
const FAILED = { bytes: 0, ms: 900, failed: true, backgrounded: false }

test.each<[string, LoadSample[], boolean]>([
  ['one large slow picture', [sample(130_000, 200_000)], true],
  ['two smaller ones', [sample(60_000, 200_000), sample(60_000, 200_000)], true],
  [
    'a quick one between them',
    [sample(60_000, 200_000), sample(100_000, 400_000), sample(60_000, 200_000)],
    false,
  ],
  ['slow ones that loaded behind the scenes', [sample(900_000, 90_000, { backgrounded: true })], false],
  ['a clip that took too long', [{ id: 'owl:anim', bytes: 40, ms: 3500, backgrounded: false }], true],
  ['a clip that failed', [{ ...FAILED, id: 'owl:spot:wave' }], true],
  ['a picture that failed', [{ ...FAILED, id: 'owl' }], false],
  ['a picture that timed out', [{ ...FAILED, id: 'owl', timedOut: true }], true],
])('a slow network is noticed by %s', (_, samples, isSlow) => {
  const onSlow = vi.fn()
  const detector = new SlowNetDetector({ active: true, onSlow })
  for (const each of [...samples, ...samples.slice(0, isSlow ? 1 : 0)]) detector.record(each)
  expect(onSlow).toHaveBeenCalledTimes(isSlow ? 1 : 0)
})
