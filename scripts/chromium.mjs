/** Installs a browser where there is none. */
import { spawnSync } from 'node:child_process';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { findBrowser } from '../desktop/findBrowser.mjs';

/** Answers the browser, or null when none could be had. */
export function installChromium(say) {
  if (process.platform === 'linux' && process.getuid?.() === 0 && installDebianPackage(say)) return findBrowser();
  say('no Chromium found: downloading one');
  const cli = join(createRequire(import.meta.url).resolve('playwright-core/package.json'), '..', 'cli.js');
  spawnSync(process.execPath, [cli, 'install', 'chromium'], { stdio: 'inherit' });
  return findBrowser();
}

function installDebianPackage(say) {
  if (spawnSync('apt-get', ['--version']).status !== 0) return false;
  say('no Chromium found: installing the chromium package');
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  spawnSync('apt-get', ['update', '-qq'], { env, stdio: 'ignore' });
  return spawnSync('apt-get', ['install', '-y', '-qq', 'chromium'], { env, stdio: 'ignore' }).status === 0;
}
