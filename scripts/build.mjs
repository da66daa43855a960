/** Compiles the program into dist/ and lays its data files beside the code. */
import { cpSync, existsSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { binary, ROOT, run } from './setup.mjs';

const DATA_FOLDERS = ['src', 'world'];
const DATA_FILES = /\.(json|css|html|svg|js)$/;

export async function build() {
  const dist = join(ROOT, 'dist');
  rmSync(dist, { recursive: true, force: true });
  run(process.execPath, [binary('typescript', 'tsc'), '-p', 'tsconfig.build.json']);
  for (const folder of DATA_FOLDERS) {
    for (const name of readdirSync(join(ROOT, folder), { recursive: true })) {
      if (DATA_FILES.test(name)) cpSync(join(ROOT, folder, name), join(dist, folder, name));
    }
  }
  const pageBuild = join(ROOT, 'ui', 'build.mjs');
  if (existsSync(pageBuild)) await (await import(pageBuild)).buildControlPage(join(dist, 'ui'));
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await build();
