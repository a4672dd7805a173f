/**
 * How much is left of a light or a sound that ends at `end` and fades over the last `fadeMs`, from 1 to 0.
 * It falls steeply at first and slowly at the end. Without an end nothing fades.
 */
export function fadeGain(now: number, end: number | null, fadeMs: number): number {
  if (end === null) return 1
  const leftMs = end - now
  if (leftMs <= 0) return 0
  if (fadeMs <= 0 || leftMs >= fadeMs) return 1
  return (leftMs / fadeMs) ** 2
}
