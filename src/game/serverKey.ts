const LONGEST_KEY = 100;

/** Names the folder of a game world, in every store that keeps one for each world. */
export function resolveServerKey(rawServerUrl: unknown): string {
  if (typeof rawServerUrl !== 'string') return folderKey('', 'unknown-server');
  const host = URL.canParse(rawServerUrl) ? new URL(rawServerUrl).hostname : '';
  return folderKey(host || rawServerUrl, 'unknown-server');
}

/** A text made safe as the name of a folder. */
export function folderKey(text: string, fallback: string): string {
  const safe = text
    .toLowerCase()
    .trim()
    .replace(/[^a-z0-9.-]+/g, '-')
    .replace(/^[.-]+|[.-]+$/g, '');
  return safe.slice(0, LONGEST_KEY) || fallback;
}
