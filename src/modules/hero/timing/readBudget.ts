/** One limit for all the reads of a step: answers the milliseconds left, and throws once they are spent. */
export function startReadBudget(budgetMs: number): () => number {
  const endsAt = performance.now() + budgetMs;
  return () => {
    const leftMs = Math.floor(endsAt - performance.now());
    if (leftMs < 1) throw new Error('HERO adapter read budget spent');
    return leftMs;
  };
}
