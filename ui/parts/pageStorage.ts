/** What this browser keeps for the page; null where it keeps nothing, and throws as soon as it is asked. */
export function pageStorage(): Storage | null {
  try {
    return window.localStorage;
  } catch {
    return null;
  }
}
