export function clamp(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, value));
}

/** A whole number drawn evenly from min to max, both included. */
export function drawInteger(min: number, max: number, random: () => number = Math.random): number {
  return Math.floor(random() * (max - min + 1) + min);
}

export function toTwoDecimals(value: number): number {
  return Math.round(value * 100) / 100;
}
