/**
 * Finds out how a browser does on this machine. A name doesn't tell: what is called Chromium may be a door to one that
 * is shut out of the hidden folders of the home. Plain JavaScript: the set-up needs it before anything is built.
 */
import { spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, rmdirSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** The first that a browser writes into its profile, once it has its sandbox. */
const SIGNS_OF_LIFE = ['SingletonLock', 'Default', 'Local State'];
const NO_SANDBOX = /No usable sandbox|sandboxing failed/i;
/** Not permitted, permission denied, read-only: the numbers are the same in every language. */
const SHUT_OUT = /Failed to create .+: .+ \((1|13|30)\)/;
const PATIENCE_MS = 20_000;
const END_MS = 2_000;
const GLANCE_MS = 20;

/**
 * Answers the first browser that can play with its profile in the folder. Without one it tells the first that ended for a
 * reason of its own, which may pass, those that are shut out of the folder, and whether a sandbox is what lacks. Throws
 * where the folder itself can't be written.
 */
export async function chooseBrowser(browsers, folder, env = process.env) {
  const isTried = process.platform === 'linux';
  const shutOut = [];
  let failing = null;
  let lacksSandbox = false;
  for (const browser of browsers) {
    let outcome = isTried ? await tryBrowser(browser, folder, env) : 'works';
    // It may be chance, and in another browser the owner would have to sign in again.
    if (outcome === 'ended') outcome = await tryBrowser(browser, folder, env);
    if (outcome === 'works') return { browser, failing: null, shutOut, lacksSandbox: false };
    if (outcome === 'ended') failing ??= browser;
    if (outcome === 'shut out') shutOut.push(browser);
    lacksSandbox ||= outcome === 'without sandbox';
  }
  return { browser: null, failing, shutOut, lacksSandbox };
}

/** Lets it begin a profile, and answers how that went. */
async function tryBrowser(path, folder, env) {
  const made = mkdirSync(folder, { recursive: true, mode: 0o700 });
  const profile = mkdtempSync(join(folder, 'trial-'));
  // It ends with its pipe, and so with this process, however that ends.
  const args = ['--headless', '--remote-debugging-pipe', `--user-data-dir=${profile}`];
  if (process.getuid?.() === 0) args.push('--no-sandbox');
  const stdio = ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'];
  const browser = spawn(path, [...args, 'about:blank'], { env, detached: true, stdio });
  for (const stream of browser.stdio) stream?.on('error', () => {});
  let said = '';
  let isOver = false;
  browser.stderr.setEncoding('utf8').on('data', (text) => (said += text));
  browser.once('error', () => (isOver = true)).once('close', () => (isOver = true));

  const works = () => readdirSync(profile).some((name) => SIGNS_OF_LIFE.includes(name));
  await until(() => works() || isOver, PATIENCE_MS);
  const outcome = works() ? 'works' : explainIdleness(said, isOver);
  endGroup(browser.pid);
  await until(() => isOver, END_MS);
  rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  if (outcome !== 'works' && made) removeEmpty(folder, made);
  return outcome;
}

function explainIdleness(said, isOver) {
  if (NO_SANDBOX.test(said)) return 'without sandbox';
  if (SHUT_OUT.test(said)) return 'shut out';
  // On a slow computer it may still begin.
  return isOver ? 'ended' : 'works';
}

/** Other programs may have begun to use what was made for the trial. */
function removeEmpty(folder, topmost) {
  try {
    for (let path = folder; path.startsWith(topmost); path = dirname(path)) rmdirSync(path);
  } catch {
    // From here on it is in use.
  }
}

async function until(holds, patienceMs) {
  const givesUpAt = performance.now() + patienceMs;
  while (!holds() && performance.now() < givesUpAt) await new Promise((resolve) => setTimeout(resolve, GLANCE_MS));
}

function endGroup(pid) {
  try {
    if (pid) process.kill(-pid, 'SIGKILL');
  } catch {
    // It has ended by itself.
  }
}
