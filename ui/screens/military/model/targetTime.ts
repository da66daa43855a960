/**
 * Converts a training target between seconds and the two texts for hours and minutes. A typed pair
 * is first compared with the way the saved target would be shown, and only a pair that differs is
 * parsed and checked against the range.
 */
export type TargetTexts = { targetHours: string; targetMinutes: string };

/** Null seconds leave it to the default. */
export type Target =
  { ok: true; seconds: number | null } | { ok: false; error: 'target-invalid' | 'target-out-of-range' };

const MIN_TARGET_QUEUE_SECONDS = 600;
const MAX_TARGET_QUEUE_SECONDS = 172_800;

/**
 * Seconds short of a full minute are dropped: 5,430 gives "1" and "30".
 */
export function splitTargetSeconds(seconds: number | null | undefined): TargetTexts {
  if (typeof seconds !== 'number' || !Number.isInteger(seconds) || seconds < 0)
    return { targetHours: '', targetMinutes: '' };
  return { targetHours: String(Math.floor(seconds / 3_600)), targetMinutes: String(Math.floor(seconds / 60) % 60) };
}

/** A saved target that nobody touched stays exactly as it is, odd seconds included. */
export function resolveTarget(texts: TargetTexts, savedSeconds: number | null = null): Target {
  const hours = texts.targetHours.trim();
  const minutes = texts.targetMinutes.trim();
  const saved = splitTargetSeconds(savedSeconds);
  // Typing "1" and "30" over a saved 5,430 thus keeps 5,430 instead of 5,400, and no range check
  // is made.
  if (hours === saved.targetHours && minutes === saved.targetMinutes) return { ok: true, seconds: savedSeconds };
  return joinTargetSeconds(hours, minutes);
}

function joinTargetSeconds(hours: string, minutes: string): Target {
  if (hours === '' && minutes === '') return { ok: true, seconds: null };
  // One empty field counts as 0, so "2" and "" make 7,200 seconds. Hours may go past 23, up to 48.
  if (!/^\d*$/.test(hours + minutes) || Number(minutes) > 59) return { ok: false, error: 'target-invalid' };
  const seconds = Number(hours) * 3_600 + Number(minutes) * 60;
  const isInRange = seconds >= MIN_TARGET_QUEUE_SECONDS && seconds <= MAX_TARGET_QUEUE_SECONDS;
  return isInRange ? { ok: true, seconds } : { ok: false, error: 'target-out-of-range' };
}
