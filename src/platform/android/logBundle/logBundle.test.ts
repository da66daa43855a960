import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { makeFolder } from '../../../modules/workspace/device.fixture.ts';
import { readAndroidBundleInfo } from '../bundleInfo.ts';
import { createScriptedPage } from '../page/nativeSide.fixture.ts';
import { type LogBundleDeps, registerLogBundleCommand } from './logBundleCommand.ts';

type Setting = Partial<LogBundleDeps> & { javaLog?: string; packaged?: boolean; payload?: unknown };

async function askForBundle({ javaLog = '', packaged = true, payload, ...deps }: Setting) {
  const { transport, feed, sent } = createScriptedPage();
  const folder = makeFolder();
  writeFileSync(join(folder, 'java-log.txt'), javaLog);
  registerLogBundleCommand({
    transport,
    readInfo: () => readAndroidBundleInfo({ readManifest: () => null }),
    readRuntimeEntries: () => [],
    describeRoot: () => ({ root: join(folder, 'data'), source: 'injected-user-data', packaged }),
    collectSecrets: () => [],
    ...deps,
  });
  feed({ type: 'command', name: 'log-bundle', payload });
  await nextTurn();
  return { ...sent[0], lines: String(sent[0]?.text).split('\n') };
}

test('has four sections, and of the secrets only those too short to cut out', async () => {
  const { lines } = await askForBundle({
    payload: { release: '14\n', sdkInt: 33.5, manufacturer: '<>', model: 'P'.repeat(41) },
    readRuntimeEntries: () => [{ timestamp: 0, level: 'warn', message: 'Ada: xlongx\nlonger still' }],
    collectSecrets: () => ['Ada', 'long', 'longer', 'half\ud800'],
    javaLog: 'GET /dorf1.php?newdid=1\n',
  });
  expect(lines).toEqual([
    '# TALOVEN Android log bundle',
    expect.stringMatching(/^created \d{4}-.*Z$/),
    expect.stringMatching(/^app TALOVEN unknown version/),
    `device Android 14 (SDK ?), unknown ${'P'.repeat(40)}`,
    `node ${process.version}`,
    '',
    '## runtime log (in-app, last 1 entries)',
    '1970-01-01T00:00:00.000Z warn Ada: x[REDACTED]x',
    '1970-01-01T00:00:00.000Z warn [REDACTED] still',
    ...['', '## java-log.txt.1 (older)', '(none)'],
    ...['', '## java-log.txt (current)', 'GET /dorf1.php?[query]', ''],
  ]);
});

test('takes only the end of a long log, and none beside a root that is not the app’s', async () => {
  const javaLog = `${'a '.repeat(511)}.\n`.repeat(2048);
  expect((await askForBundle({ javaLog })).lines.filter((line) => line.startsWith('a a'))).toHaveLength(1088);
  expect((await askForBundle({ javaLog, packaged: false })).lines.at(-2)).toBe('(none)');
});

test('is not sent when the secrets can’t be named', async () => {
  expect(await askForBundle({ collectSecrets: () => JSON.parse('') })).toMatchObject({
    ok: false,
    code: 'android-log-bundle-failed',
  });
});
