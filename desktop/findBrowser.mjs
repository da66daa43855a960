/** Finds the browser that plays the game. Plain JavaScript: the set-up needs it before anything is built. */
import { accessSync, constants, realpathSync, statSync } from 'node:fs';
import { createRequire } from 'node:module';
import { basename, delimiter, join } from 'node:path';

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

export const findBrowser = (env = process.env) => findBrowsers(env)[0] ?? null;

export function findBrowsers(env = process.env) {
  const { platform } = process;
  const onPath = (env.PATH ?? '').split(delimiter).filter(Boolean);
  const along = (names) => onPath.flatMap((dir) => names.map((name) => join(dir, name)));
  const named = env.TALOVEN_BROWSER;
  // One that is named is never replaced by another.
  if (named) return [named, ...along([named])].filter((path) => isExecutable(path) && !isFirefox(path)).slice(0, 1);
  // On a Mac a copy of the owner's own browser would take its icon and the links of other programs.
  const apart = platform === 'darwin' ? [usualPlaces.darwin()[0], downloadedChromium()] : [];
  const installed = [
    ...apart,
    ...along(NAMES[platform] ?? NAMES.linux),
    ...(usualPlaces[platform] ?? usualPlaces.linux)(),
    downloadedChromium(),
  ];
  return [...new Set(installed)].filter(isExecutable);
}

function downloadedChromium() {
  try {
    return createRequire(import.meta.url)('playwright-core').chromium.executablePath();
  } catch {
    return undefined;
  }
}

/** The game is played over the line of Chromium's developer tools. */
function isFirefox(path) {
  return [path, realpathSync(path)].some((name) => /firefox/i.test(basename(name)));
}

function isExecutable(path) {
  if (!path) return false;
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
