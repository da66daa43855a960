/** Everything that must hold before a change lands: types, lint, build, unit tests, whole roads in a browser. */

import { findHeadlessShell } from '../world/findHeadlessShell.mjs';
import { missingForScreen } from '../world/missingForScreen.mjs';
import { build } from './build.mjs';
import { installDebianPackage } from './debianPackage.mjs';
import { setUpFirefox } from './firefox.mjs';
import { binary, run, say, setUp } from './setup.mjs';

await setUp();
if (!findHeadlessShell()) installDebianPackage('chromium-headless-shell', 'headless Chromium', say);
// Asked again at the end, since an installation may be refused or fail without stopping the run.
for (const name of missingForScreen()) installDebianPackage(name, name, say);
const hasFirefox = setUpFirefox(say);
// run ends this process with the code of a command that failed, so each step is reached only when
// those before it passed.
run(process.execPath, [binary('typescript', 'tsc'), '--noEmit']);
run(process.execPath, [binary('@biomejs/biome', 'biome'), 'check', '.']);
await build();
// Arguments narrow down the tests alone; types, lint and build are done in full.
run(process.execPath, [binary('vitest'), 'run', ...process.argv.slice(2)]);
if (missingForScreen().length > 0)
  say(`the road in a real window was SKIPPED: install ${missingForScreen().join(', ')}`);
// Not reached under CI, where setUpFirefox throws instead of answering false.
if (!hasFirefox) say('the Android roads were SKIPPED: install Firefox, or name it in TALOVEN_FIREFOX');
