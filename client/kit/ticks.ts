/** Where a slider's dots and labels stand. */

const DOT_GAP_PX = 10
const LETTER_PX = 7
const LABEL_GAP_PX = 12
const HAIR = 1e-9

/** Without the noise that fractions gather in sums. */
export const tidy = (value: number) => Number(value.toFixed(6))

/** The multiples of a spacing from `min` to `max`. */
export function tickValues(min: number, max: number, spacing: number): number[] {
  if (!(spacing > 0)) return []
  const values: number[] = []
  for (let k = Math.ceil(min / spacing - HAIR); k * spacing <= max + HAIR; k += 1)
    values.push(tidy(k * spacing))
  return values
}

/** As many dots as can be told apart on a way of this many px; `way` is what the knob's middle can travel. */
export function dotSpacing(range: number, step: number, way: number): number {
  const gap = (way * step) / range
  return step * Math.max(1, Math.ceil(DOT_GAP_PX / gap))
}

/** As many labels as fit side by side. */
export function labelSpacing(range: number, step: number, trackWidth: number, longest: number): number {
  const fitting = trackWidth / (longest * LETTER_PX + LABEL_GAP_PX)
  let spacing = step
  while (spacing < range && range / spacing + 1 > fitting) spacing += step
  return spacing
}
