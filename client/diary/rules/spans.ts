/** Stretches of time, in milliseconds: joined, cut and added up. */

export type Span = { from: number; to: number }

/** Spans that touch or overlap become one, which keeps whatever else the first of them says. */
export function mergeSpans<S extends Span>(spans: readonly S[]): S[] {
  const merged: S[] = []
  for (const span of [...spans].sort((a, b) => a.from - b.from)) {
    const last = merged.at(-1)
    if (last && span.from <= last.to) last.to = Math.max(last.to, span.to)
    else merged.push({ ...span })
  }
  return merged
}

/** What of the spans lies within another. */
export const cutTo = (spans: readonly Span[], { from, to }: Span): Span[] =>
  spans
    .map((span) => ({ from: Math.max(span.from, from), to: Math.min(span.to, to) }))
    .filter((span) => span.to > span.from)

export const totalMs = (spans: readonly Span[]): number =>
  spans.reduce((sum, { from, to }) => sum + to - from, 0)
