/** Finds the browser that plays the game, and installs one where there is none. */
import { spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { createRequire } from 'node:module';
import { delimiter, join } from 'node:path';

const NAMES = {
  linux: [
    'chromium',
    'chromium-browser',
    'google-chrome-stable',
    'google-chrome',
    'microsoft-edge-stable',
    'microsoft-edge',
  ],
  darwin: ['chromium', 'google-chrome'],
  win32: ['chrome.exe', 'msedge.exe', 'chromium.exe'],
};

const usualPlaces = {
  linux: () => ['/usr/bin', '/usr/local/bin', '/snap/bin'].flatMap((dir) => NAMES.linux.map((name) => join(dir, name))),
  darwin: () => [
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ],
  win32: () =>
    ['PROGRAMFILES', 'PROGRAMFILES(X86)', 'LOCALAPPDATA']
      .flatMap((name) => process.env[name] ?? [])
      .flatMap((dir) => [
        join(dir, 'Google', 'Chrome', 'Application', 'chrome.exe'),
        join(dir, 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
        join(dir, 'Chromium', 'Application', 'chrome.exe'),
      ]),
};

export function findChromium(env = process.env) {
  const { platform } = process;
  const onPath = (env.PATH ?? '').split(delimiter).filter(Boolean);
  const candidates = [
    env.TALOVEN_BROWSER,
    ...onPath.flatMap((dir) => (NAMES[platform] ?? NAMES.linux).map((name) => join(dir, name))),
    ...(usualPlaces[platform] ?? usualPlaces.linux)(),
    downloadedChromium(),
  ];
  return candidates.find(isExecutable) ?? null;
}

export function ensureChromium(say) {
  const found = findChromium();
  if (found) return found;
  if (process.platform === 'linux' && process.getuid?.() === 0 && installDebianPackage(say)) return findChromium();
  say('no Chromium found: downloading one');
  const cli = join(createRequire(import.meta.url).resolve('playwright-core/package.json'), '..', 'cli.js');
  spawnSync(process.execPath, [cli, 'install', 'chromium'], { stdio: 'inherit' });
  const installed = findChromium();
  if (!installed) {
    throw new Error('No Chromium, Chrome or Edge found. Install one, or name it in TALOVEN_BROWSER.');
  }
  return installed;
}

function installDebianPackage(say) {
  if (spawnSync('apt-get', ['--version']).status !== 0) return false;
  say('no Chromium found: installing the chromium package');
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  spawnSync('apt-get', ['update', '-qq'], { env, stdio: 'ignore' });
  return spawnSync('apt-get', ['install', '-y', '-qq', 'chromium'], { env, stdio: 'ignore' }).status === 0;
}

function downloadedChromium() {
  try {
    return createRequire(import.meta.url)('playwright-core').chromium.executablePath();
  } catch {
    return undefined;
  }
}

function isExecutable(path) {
  if (!path) return false;
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
