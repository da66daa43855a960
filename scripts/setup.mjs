/** Makes a fresh clone ready: packages and a browser. Runs on bare Node and says in one line what it does. */
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser } from '../desktop/findBrowser.mjs';
import { installChromium } from './chromium.mjs';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

export const say = (text) => console.log(`taloven: ${text}`);

export async function setUp() {
  installPackages();
  const browser = findBrowser() ?? (process.env.TALOVEN_BROWSER ? null : installChromium(say));
  if (!browser) throw new Error('No Chromium, Chrome or Edge found. Install one, or name it in TALOVEN_BROWSER.');
  process.env.TALOVEN_BROWSER = browser;
}

export function installPackages() {
  if (packagesAreCurrent()) return;
  say('installing packages');
  // The program is built here, also where NODE_ENV says production.
  run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error']);
}

/** Runs a program of ours to its end; a failure ends this one with the same code. */
export function run(command, args, options = {}) {
  const shell = process.platform === 'win32' && command === 'npm';
  const { status, error } = spawnSync(command, args, { cwd: ROOT, stdio: 'inherit', shell, ...options });
  if (error) throw error;
  if (status !== 0) process.exit(status ?? 1);
}

/** The path of an installed package's command, to be run with this Node. */
export function binary(packageName, name = packageName) {
  const manifestPath = join(ROOT, 'node_modules', packageName, 'package.json');
  const { bin } = createRequire(import.meta.url)(manifestPath);
  return join(manifestPath, '..', typeof bin === 'string' ? bin : bin[name]);
}

function packagesAreCurrent() {
  const installed = join(ROOT, 'node_modules', '.package-lock.json');
  const wanted = join(ROOT, 'package-lock.json');
  if (!existsSync(installed)) return false;
  if (statSync(installed).mtimeMs >= statSync(wanted).mtimeMs) return true;
  const packagesOf = (path) => JSON.parse(readFileSync(path, 'utf8')).packages;
  const have = packagesOf(installed);
  return Object.entries(packagesOf(wanted)).every(
    ([path, { version, optional }]) => path === '' || optional || have[path]?.version === version,
  );
}
