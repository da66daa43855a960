/** Compiles the program into dist/ and lays its data files beside the code. */
import { cpSync, readdirSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { begunAt, DIST, makeOwnFolder, putInPlace, STAMP } from './buildFolders.mjs';
import { binary, ROOT, requireOwnCheckout, run, say } from './setup.mjs';

const DATA_FOLDERS = ['src', 'world', 'desktop'];
const DATA_FILES = /\.(json|css|html|svg|m?js)$/;
const SOURCES = [
  'index.ts',
  'src',
  'desktop',
  'world',
  'ui',
  'ui_android',
  'page',
  'scripts',
  'package-lock.json',
  'tsconfig.json',
];

/**
 * The build before stays until this one is whole. A test may want a build of its own, and needs no second look at the
 * types for that.
 */
export async function build({ dist = DIST, checksTypes = true } = {}) {
  requireOwnCheckout();
  const now = new Date();
  const made = makeOwnFolder(dist, 'new');
  const options = ['-p', 'tsconfig.build.json', '--outDir', made, ...(checksTypes ? [] : ['--noCheck'])];
  run(process.execPath, [binary('typescript', 'tsc'), ...options]);
  for (const folder of DATA_FOLDERS) {
    for (const name of readdirSync(join(ROOT, folder), { recursive: true })) {
      if (DATA_FILES.test(name)) cpSync(join(ROOT, folder, name), join(made, folder, name));
    }
  }
  // Loaded late: on a fresh clone its packages are not there before the set-up.
  const { buildControlPage } = await import('../ui/build.mjs');
  await buildControlPage(join(made, 'ui'));
  const { buildPageBridge } = await import('../page/build.mjs');
  await buildPageBridge(join(made, 'page'));
  const { buildAndroidShim } = await import('../ui_android/build.mjs');
  await buildAndroidShim(join(made, 'ui_android'));
  const stamp = join(made, STAMP);
  writeFileSync(stamp, '');
  // What changes while it is built is not in it.
  utimesSync(stamp, now, now);
  putInPlace(made, dist);
}

/** Builds when a source has changed since the last time. */
export async function buildWhenStale() {
  const builtAt = begunAt(DIST);
  if (!sources().some((path) => statSync(path).mtimeMs > builtAt)) return;
  say('building');
  await build();
}

/** Every file that a build reads, and the folders, which change when a file goes away. */
function sources() {
  return SOURCES.map((name) => join(ROOT, name)).flatMap((path) => {
    if (!statSync(path).isDirectory()) return path;
    return [path, ...readdirSync(path, { recursive: true }).map((name) => join(path, name))];
  });
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await build();
