import { execFileSync } from 'node:child_process';
import type { BenchRow } from './types.ts';

const RUNS = 9;
const FOUNDATION = [
  'src/composition/foundation.js',
  'src/core/pageLock.js',
  'src/core/workerLoop.js',
  'src/core/queueProcessor.js',
];

/** What a start costs before anything happens: loading the foundation into a fresh process. */
export async function bench(): Promise<BenchRow[]> {
  const imports = FOUNDATION.map((file) => `import(${JSON.stringify(new URL(`../${file}`, import.meta.url))})`).join(
    ', ',
  );
  const program = `const at = performance.now(); await Promise.all([${imports}]); console.log(performance.now() - at);`;
  const run = () =>
    Number(execFileSync(process.execPath, ['--input-type=module', '-e', program], { encoding: 'utf8' }));
  const took = Array.from({ length: RUNS }, run).sort((a, b) => a - b);
  return [{ name: 'Loading the foundation', value: took[(RUNS - 1) / 2] ?? 0, unit: 'ms', limit: 100 }];
}
