const DECIMAL = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** From the two attributes of a game timer; a blank one says as little as a missing one. */
export function resolveSecondsUntilArrival(timer: { dataValue: string | null; value: string | null }): number | null {
  const seconds = [timer.dataValue, timer.value].map((text) =>
    DECIMAL.test(text?.trim() ?? '') ? Number(text) : null,
  );
  return seconds.find(Number.isFinite) ?? null;
}
