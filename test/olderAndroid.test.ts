/*
 * Bundles the Android entry into one module, puts a RegExp that rejects Unicode property patterns
 * in front of it and runs the result as a back end process in a temporary folder. The test and
 * that process exchange JSON, one message per line. The ready message has to arrive before
 * host-init is sent, and the answer to host-init ends the test.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import { expect, onTestFinished, test, vi } from 'vitest';
import { REPOSITORY_ROOT_DIR } from '../src/modules/storage/appManifest.ts';
import { asRecord, type JsonRecord } from '../src/utils/readers.ts';
import { spawnBackEnd } from '../world/phone/backEndProcess.ts';

/** Runs before the program: the Node of such an app knows no Unicode property, in whatever way a pattern is made. */
const WITHOUT_UNICODE_TABLES = `{
  process.argv[1] = ${JSON.stringify(join(REPOSITORY_ROOT_DIR, 'dist/src/platform/android/main.js'))};
  const Known = RegExp;
  globalThis.RegExp = new Proxy(Known, {
    construct(target, [source, flags], made) {
      if (/\\\\p\\{/i.test(source) && /[uv]/.test(flags)) throw new SyntaxError('Invalid property name: ' + source);
      return Reflect.construct(target, [source, flags], made);
    },
  });
}`;

async function bundleEntry(): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [join(REPOSITORY_ROOT_DIR, 'src/platform/android/main.ts')],
    bundle: true,
    write: false,
    format: 'esm',
    platform: 'node',
    packages: 'external',
    banner: { js: WITHOUT_UNICODE_TABLES },
    // Each literal that could name a property becomes a call of the constructor.
    supported: { 'regexp-sticky-and-unicode-flags': false },
    logLevel: 'silent',
    plugins: [
      {
        name: 'in-its-place',
        // The bundle is one file in a temporary folder, where import.meta.url would be the address
        // of that file. Writing each source's own URL into its text first keeps paths that are
        // built from it pointing into the repository.
        setup: ({ onLoad }) =>
          onLoad({ filter: /\.ts$/ }, ({ path }) => ({
            contents: readFileSync(path, 'utf8').replaceAll('import.meta.url', JSON.stringify(pathToFileURL(path))),
            loader: 'ts',
          })),
      },
    ],
  });
  return outputFiles[0]?.text ?? '';
}

test('the entry starts, and loads the whole program, on a runtime without Unicode property classes', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'older-android-'));
  const entry = join(folder, 'main.mjs');
  writeFileSync(entry, await bundleEntry());
  const heard: JsonRecord[] = [];
  const backEnd = spawnBackEnd({ entry, appData: join(folder, 'data') }, (line) =>
    heard.push(asRecord(JSON.parse(line)) ?? {}),
  );
  onTestFinished(async () => void (await backEnd.kill()));

  // Rejects as soon as the process exits. In the race below, an early crash therefore fails the
  // test at once with the exit code and output, not after the 30 seconds of waitFor.
  const ended = backEnd.exited.then((code) => expect.fail(`ended with ${code}: ${backEnd.output()}`));
  // Looks through everything heard so far, so a message that came before the call counts too.
  const hear = (message: JsonRecord) =>
    Promise.race([ended, vi.waitFor(() => expect(heard).toContainEqual(expect.objectContaining(message)), 30_000)]);
  await hear({ type: 'ready' });
  const key = Buffer.alloc(32, 1).toString('base64');
  backEnd.pipes.write(
    `${JSON.stringify({ type: 'command', name: 'host-init', secureStorage: { available: true, key } })}\n`,
  );
  await hear({ type: 'host', kind: 'init', ok: true });
});
