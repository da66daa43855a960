/** Makes a fresh clone ready: packages and a browser. Runs on bare Node and says in one line what it does. */
import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readFileSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { findBrowser, findBrowsers } from '../desktop/findBrowser.mjs';
import { chooseBrowser } from '../desktop/tryBrowser.mjs';
import { installChromium } from './chromium.mjs';

export const ROOT = fileURLToPath(new URL('..', import.meta.url));

export const say = (text) => console.log(`taloven: ${text}`);

export async function setUp() {
  installPackages();
  if (!findBrowser() && !process.env.TALOVEN_BROWSER) installChromium(say);
  const { browser } = await chooseBrowser(findBrowsers(), tmpdir());
  if (!browser) {
    say('no Chromium, Chrome or Edge works here: install one, or name it in TALOVEN_BROWSER');
    process.exit(1);
  }
  process.env.TALOVEN_BROWSER = browser;
}

export function installPackages() {
  if (packagesAreCurrent()) return;
  requireOwnCheckout();
  say('installing packages');
  // The program is built here, also where NODE_ENV says production.
  run('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error']);
}

/** Ends with one sentence where this user can't install or build: in a checkout of somebody else, or after a start with sudo. */
export function requireOwnCheckout() {
  const folders = [ROOT, ...['node_modules', 'dist'].map((name) => join(ROOT, name)).filter(existsSync)];
  const foreign = folders.find((folder) => !isWritable(folder));
  if (!foreign) return;
  say(
    `${foreign} belongs to another user: clone the project anew, or take it over with: sudo chown -R $USER "${ROOT}"`,
  );
  process.exit(1);
}

function isWritable(folder) {
  try {
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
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
