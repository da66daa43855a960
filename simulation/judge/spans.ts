/**
 * Arithmetic on stretches of time in milliseconds, used to measure them and to cut excused times
 * out of others.
 */
export type Span = { from: number; to: number };

export const lengthOf = (spans: readonly Span[]): number => spans.reduce((sum, { from, to }) => sum + to - from, 0);

/**
 * Meeting at a single moment is enough, so a span of no length can touch too.
 */
export const touches = (span: Span, others: readonly Span[]): boolean =>
  others.some(({ from, to }) => from <= span.to && to >= span.from);

/** What is left of the spans where none of the others lies. */
export function without(spans: readonly Span[], others: readonly Span[]): Span[] {
  // Cutting 4–6 out of 0–10 leaves 0–4 and 6–10. For a gap at 12–15 the second piece would run
  // from 15 to 10, and the filter drops it.
  const cut = (left: Span[], gap: Span) =>
    left
      .flatMap(({ from, to }) => [
        { from, to: Math.min(to, gap.from) },
        { from: Math.max(from, gap.to), to },
      ])
      .filter(({ from, to }) => from < to);
  return others.reduce(cut, [...spans]);
}
