/** What can't be read costs its own section, never the whole snapshot. */
export function readOr<T, Fallback>(read: () => T, fallback: Fallback): T | Fallback {
  try {
    return read();
  } catch {
    return fallback;
  }
}
