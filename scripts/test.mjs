/** Everything that must hold before a change lands: types, lint, build, unit tests, whole roads in a browser. */
import { build } from './build.mjs';
import { binary, run, setUp } from './setup.mjs';

await setUp();
run(process.execPath, [binary('typescript', 'tsc'), '--noEmit']);
run(process.execPath, [binary('@biomejs/biome', 'biome'), 'check', '.']);
await build();
run(process.execPath, [binary('vitest'), 'run', ...process.argv.slice(2)]);
