/** Installs a browser where there is none. */
import { spawnSync } from 'node:child_process';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { findBrowser } from '../desktop/findBrowser.mjs';
import { installDebianPackage } from './debianPackage.mjs';

/** Answers the browser, or null when none could be had. */
export function installChromium(say) {
  if (installDebianPackage('chromium', 'Chromium', say)) return findBrowser();
  say('no Chromium found: downloading one');
  const cli = join(createRequire(import.meta.url).resolve('playwright-core/package.json'), '..', 'cli.js');
  spawnSync(process.execPath, [cli, 'install', 'chromium'], { stdio: 'inherit' });
  return findBrowser();
}
