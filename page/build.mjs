/** Builds what the Android app puts into its browser engine: the bridge extension, and the probe page beside it. */
import { cpSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

const PAGE = fileURLToPath(new URL('.', import.meta.url));
const FOLDERS = {
  extension: { scripts: ['bridge.ts', 'relay.ts'], files: ['manifest.json'] },
  probe: { scripts: ['probe.ts'], files: ['probe.html', 'probe.css'] },
};

export async function buildPageBridge(outDir) {
  for (const [folder, { scripts, files }] of Object.entries(FOLDERS)) {
    await build({
      entryPoints: scripts.map((name) => join(PAGE, name)),
      outdir: join(outDir, folder),
      bundle: true,
      format: 'iife',
      target: 'es2023',
      logLevel: 'warning',
    });
    for (const name of files) cpSync(join(PAGE, name), join(outDir, folder, name));
  }
}
