/** What this browser keeps for the page; null where it keeps nothing. */
export function pageStorage(): Storage | null {
  try {
    return window.localStorage;
  } catch {
    return null;
  }
}
