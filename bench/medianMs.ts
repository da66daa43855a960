/** The median time of many runs, the first ones left out. */
export function medianMs(run: (number: number) => unknown, runs = 30): number {
  const times = Array.from({ length: 2 * runs }, (_, number) => {
    const start = performance.now();
    run(number);
    return performance.now() - start;
  });
  return times.slice(runs).sort((a, b) => a - b)[Math.floor(runs / 2)] ?? Number.NaN;
}
