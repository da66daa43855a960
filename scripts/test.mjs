/** Everything that must hold before a change lands: types, lint, build, unit tests, whole roads in a browser. */

import { findHeadlessShell } from '../world/findHeadlessShell.mjs';
import { build } from './build.mjs';
import { installDebianPackage } from './debianPackage.mjs';
import { setUpFirefox } from './firefox.mjs';
import { binary, run, say, setUp } from './setup.mjs';

await setUp();
if (!findHeadlessShell()) installDebianPackage('chromium-headless-shell', 'headless Chromium', say);
const hasFirefox = setUpFirefox(say);
run(process.execPath, [binary('typescript', 'tsc'), '--noEmit']);
run(process.execPath, [binary('@biomejs/biome', 'biome'), 'check', '.']);
await build();
run(process.execPath, [binary('vitest'), 'run', ...process.argv.slice(2)]);
if (!hasFirefox) say('the Android roads were SKIPPED: install Firefox, or name it in TALOVEN_FIREFOX');
