import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';
import { profileUnwritable } from '../src/application/browser/browserFailure.ts';
import { browserEnvironment } from '../src/application/browser/openBrowser.ts';
import type { Launch } from '../src/application/launch.ts';
import { readPorts } from '../src/control-server/ports.ts';
import { resolveStorageCategoryDir, STORAGE_CATEGORY } from '../src/modules/storage/categories.ts';
import { CodedError } from '../src/utils/errors.ts';
import { readOr } from '../src/utils/readOr.ts';
import { findBrowsers } from './findBrowser.mjs';
import { chooseBrowser } from './tryBrowser.mjs';

/** Brings a browser where none is found, and answers it; null when it can't. */
export type InstallBrowser = () => string | null;

export type Machine = Required<Pick<Launch, 'browserPath' | 'profilesFolder'>>;

/** Answers the browser to play with, and where its profiles lie. What the environment names wrongly is refused, never replaced. */
export async function checkMachine(env: NodeJS.ProcessEnv, installBrowser?: InstallBrowser): Promise<Machine> {
  readPorts(env);
  const { TALOVEN_BROWSER: named } = env;
  const found = findBrowsers(env);
  const installed = found.length === 0 && !named ? installBrowser?.() : null;
  const browsers = installed ? [installed] : found;
  if (browsers.length > 0) return settleBrowser(browsers, named);
  throw new CodedError(
    'browser-missing',
    named
      ? `TALOVEN_BROWSER names "${named}", which is no Chromium, Chrome or Edge on this machine`
      : 'no Chromium, Chrome or Edge found: install one, or name it in TALOVEN_BROWSER',
  );
}

/** One that is shut out of the data folder, as a snap is, may write where the home shows its folders. */
async function settleBrowser(browsers: readonly string[], named: string | undefined): Promise<Machine> {
  const usual = resolveStorageCategoryDir(STORAGE_CATEGORY.PROFILES);
  let candidates = browsers;
  let isWithoutSandbox = false;
  let lastResort: Machine | null = null;
  for (const profilesFolder of [usual, join(homedir(), 'taloven-browser', usual)]) {
    const trial = chooseBrowser(candidates, profilesFolder, browserEnvironment());
    const { browser, failing, shutOut, lacksSandbox } = await trial.catch((error: unknown) => {
      throw profileUnwritable(profilesFolder, error);
    });
    if (browser) return { browserPath: browser, profilesFolder };
    candidates = shutOut;
    isWithoutSandbox ||= lacksSandbox;
    if (failing) lastResort ??= { browserPath: failing, profilesFolder };
  }
  // Its next start succeeds, or says what is wrong.
  if (lastResort) return lastResort;
  if (isWithoutSandbox) throw new CodedError('browser-without-sandbox', noSandbox(named));
  const problem = `${browsers[0]} may not write its profile in ${usual}: install another, or name one in TALOVEN_BROWSER`;
  throw new CodedError('browser-profile-unwritable', problem);
}

function noSandbox(named: string | undefined): string {
  const way = named ? `name another than "${named}" in TALOVEN_BROWSER, or ${whatHelps()}` : whatHelps();
  return `the browser finds no usable sandbox on this system: ${way}`;
}

/** A snap brings its sandbox along, also where the system keeps other programs from making one. */
function whatHelps(): string {
  const { PATH = '' } = process.env;
  const hasSnap = PATH.split(delimiter).some((folder) => existsSync(join(folder, 'snap')));
  if (hasSnap) return 'run "sudo snap install chromium"';
  const isDebian = /^ID=debian$/m.test(readOr(() => readFileSync('/etc/os-release', 'utf8'), ''));
  return isDebian
    ? 'run "sudo apt install chromium chromium-sandbox"'
    : "install Chromium, Chrome or Edge from your system's own packages";
}
