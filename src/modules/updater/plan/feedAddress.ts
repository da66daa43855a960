/*
 * Judges the address of an update feed and derives the address of a download from that of its
 * manifest. Both take only HTTP or HTTPS addresses without a user name or password.
 */
import { asFilledText } from '../../../utils/readers.ts';
import { isUpdateArtifactFileName } from './checks.ts';

export type FeedVerdict = { ok: true; baseUrl: string; origin: string } | { ok: false; code: string };

const LOOPBACK_HOST = /^((.*\.)?localhost|\[::1\]|0\.0\.0\.0|127(\.\d+){3}|\[::ffff:7f[\da-f]{2}:[\da-f]{1,4}\])\.?$/i;

/** Only a development build reads a feed on its own machine, and only there without HTTPS. */
export function validateUpdateFeedUrl(raw: unknown, developmentChannel: boolean): FeedVerdict {
  const text = asFilledText(raw);
  if (!text) return { ok: false, code: 'update-feed-missing' };
  // Looked for in the raw text, since a bare `?` or `#` at the end leaves both `search` and `hash`
  // empty after parsing.
  const url = /[?#]/.test(text) ? null : readWebAddress(text);
  if (!url) return { ok: false, code: 'update-feed-invalid' };
  const isLoopback = LOOPBACK_HOST.test(url.hostname);
  if (url.protocol === 'http:' && !(developmentChannel && isLoopback))
    return { ok: false, code: 'update-feed-insecure' };
  if (isLoopback && !developmentChannel) return { ok: false, code: 'update-feed-loopback' };
  // A path of `/updates//` becomes `/updates` and `/` becomes empty, so the base never ends in a
  // slash.
  return { ok: true, origin: url.origin, baseUrl: url.origin + url.pathname.replace(/\/+$/, '') };
}

/** Always beside the manifest: not even a signed one can point a download elsewhere. */
export function resolveUpdateArtifactUrl(manifestUrl: string, fileName: string): string | null {
  const manifest = readWebAddress(manifestUrl);
  // The name replaces the last segment of the manifest's path: `/stable/manifest.json` and
  // `app.exe` give `/stable/app.exe`.
  return manifest && isUpdateArtifactFileName(fileName) ? new URL(fileName, manifest).href : null;
}

function readWebAddress(text: string): URL | null {
  const url = URL.canParse(text) ? new URL(text) : null;
  return url && /^https?:$/.test(url.protocol) && !url.username && !url.password ? url : null;
}
