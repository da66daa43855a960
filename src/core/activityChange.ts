const REMEMBERED_KEYS = 2_000;

/** What was last reported under each key, oldest key first: a module that looks every minute tells the owner once. */
const reasons = new Map<string, string>();

/** Whether the reason differs from the last one under this key; it is then the remembered one. */
export function isActivityChange(key: string, reason?: string | null): boolean {
  const text = reason ?? '';
  if (!key || reasons.get(key) === text) return false;
  if (!reasons.has(key) && reasons.size >= REMEMBERED_KEYS) forgetOldest();
  reasons.set(key, text);
  return true;
}

/** Forgets the key, so that its next reason counts as a change; answers whether one was remembered. */
export function clearActivityChange(key: string): boolean {
  return reasons.delete(key);
}

function forgetOldest(): void {
  const [oldest] = reasons.keys();
  if (oldest !== undefined) reasons.delete(oldest);
}
