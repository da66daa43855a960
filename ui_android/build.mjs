/** Builds what the Android app adds to the control page: the script that runs first, and its two stylesheets. */
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const FOLDER = fileURLToPath(new URL('.', import.meta.url));

export async function buildAndroidShim(outdir) {
  const entryPoints = ['shim.ts', 'android.css', 'modules.css'].map((name) => join(FOLDER, name));
  await build({ entryPoints, outdir, bundle: true, format: 'iife', target: 'es2023', logLevel: 'warning' });
}
