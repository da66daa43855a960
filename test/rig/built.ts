import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { compileFunction } from 'node:vm';
import { build, type Plugin } from 'esbuild';
import type { Foundation } from '../../src/composition/foundation.ts';
import { REPOSITORY_ROOT_DIR } from '../../src/modules/storage/appManifest.ts';
import { lazy } from '../../src/utils/lazy.ts';
import { MACHINE_GLOBALS, type Machine } from './machine.ts';

export type Program = Omit<typeof import('./program.ts'), 'compose'> & {
  compose(): Promise<typeof import('../../index.ts') & { foundation: Foundation }>;
};

const INDEX = join(REPOSITORY_ROOT_DIR, 'index.ts');

/** Packages come from the machine, every file finds what lies beside its source, and the foundation can be seen. */
const onTheMachine: Plugin = {
  name: 'on-the-machine',
  setup({ onResolve, onLoad }) {
    onResolve({ filter: /^(node:|@|[\w-]+(\/|$))/ }, ({ path }) => ({ path, namespace: 'machine' }));
    onLoad({ filter: /./, namespace: 'machine' }, ({ path }) => ({ contents: `module.exports = load('${path}')` }));
    onLoad({ filter: /\.(ts|mjs)$/ }, ({ path }) => {
      const source = readFileSync(path, 'utf8').replaceAll('import.meta.url', JSON.stringify(pathToFileURL(path)));
      return { contents: path === INDEX ? `${source}\nexport { foundation };` : source, loader: 'ts' };
    });
  },
};

/** Where a run of many test files keeps what it has built for all of them. */
const { RIG_BUILT: built } = process.env;

const compiledProgram = lazy(async () => {
  const code = built ? readFileSync(join(built, 'program.js'), 'utf8') : await bundleProgram();
  const { RIG_BUNDLE: filename } = process.env;
  if (filename) writeFileSync(filename, code);
  return compileFunction(code, ['handOver', ...MACHINE_GLOBALS], { filename: filename ?? 'program.js' });
});

export async function bundleProgram(): Promise<string> {
  const { outputFiles } = await build({
    stdin: {
      contents: "import * as program from './test/rig/program.ts'; handOver(program);",
      resolveDir: REPOSITORY_ROOT_DIR,
    },
    absWorkingDir: REPOSITORY_ROOT_DIR,
    bundle: true,
    write: false,
    format: 'esm',
    platform: 'node',
    target: 'node20',
    charset: 'utf8',
    plugins: [onTheMachine],
    logLevel: 'silent',
  });
  return `'use strict'; ${outputFiles[0]?.text}`;
}

/** The program from its sources as a new process would load it: it shares no state with any other. */
export async function loadProgram({ globals }: Machine): Promise<Program> {
  const run = await compiledProgram();
  return new Promise((handOver) => run(handOver, ...MACHINE_GLOBALS.map((name) => globals[name])));
}

/** The control page from its sources. */
export async function buildControlPageIn(folder: string): Promise<void> {
  if (built) return cpSync(join(built, 'ui'), folder, { recursive: true });
  const { buildControlPage } = await import(pathToFileURL(join(REPOSITORY_ROOT_DIR, 'ui', 'build.mjs')).href);
  await buildControlPage(folder);
}
