/** Reads what may fail to be read; a failure costs no more than the answer. */
export function readOr<T, Fallback>(read: () => T, fallback: Fallback): T | Fallback {
  try {
    return read();
  } catch {
    return fallback;
  }
}
