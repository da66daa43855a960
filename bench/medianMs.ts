/** The median time of many runs, the first ones left out. */
export function medianMs(run: (number: number) => unknown, runs = 30): number {
  const times = Array.from({ length: 2 * runs }, (_, number) => {
    const start = performance.now();
    run(number);
    return performance.now() - start;
  });
  return median(times.slice(runs));
}

/** The same of a few runs that must be waited for. */
export async function medianWaitMs(run: () => Promise<unknown>, runs = 5): Promise<number> {
  const times: number[] = [];
  for (let number = 0; number < 2 * runs; number += 1) {
    const start = performance.now();
    await run();
    times.push(performance.now() - start);
  }
  return median(times.slice(runs));
}

export function median(times: number[]): number {
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN;
}
