import { createRequire } from 'node:module';
import { join } from 'node:path';
import { lazy } from '../../utils/lazy.ts';
import { REPOSITORY_ROOT_DIR } from './appManifest.ts';

export const ENTRYPOINT_KIND = { APP: 'app', TEST: 'test', OTHER: 'other' } as const;
export type EntrypointKind = (typeof ENTRYPOINT_KIND)[keyof typeof ENTRYPOINT_KIND];

const APP_ENTRY_FILES = [
  'dist/index.js',
  'scripts/start.mjs',
  'dist/desktop/main.js',
  'dist/src/platform/android/main.js',
];

/** What this process is: only the application itself reaches the owner's data. */
export function classifyEntrypoint(entry = entryFile(), env = process.env): EntrypointKind {
  if (APP_ENTRY_FILES.some((file) => join(REPOSITORY_ROOT_DIR, file) === entry)) return ENTRYPOINT_KIND.APP;
  return env.VITEST ? ENTRYPOINT_KIND.TEST : ENTRYPOINT_KIND.OTHER;
}

export function isAppEntrypoint(): boolean {
  return classifyEntrypoint() === ENTRYPOINT_KIND.APP;
}

/** The file this process was started with, behind links and folder names; null without one. */
export const entryFile = lazy((): string | null => {
  const [, started] = process.argv;
  if (!started) return null;
  try {
    return createRequire(import.meta.url).resolve(started);
  } catch {
    return started;
  }
});
