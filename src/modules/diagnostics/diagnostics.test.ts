import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import fs from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { CodedError } from '../../utils/errors.ts';
import { expectMode } from '../storage/fileMode.fixture.ts';
import { writeDiagnosticsJson } from './diagnosticsFile.ts';
import { createDiagnosticsSnapshot } from './diagnosticsSnapshot.ts';
import { assertNoSecretClassifiedFields } from './secretClassification.ts';

const NAME = 'taloven-diagnostics-2024-05-06T07-08-09Z.json';
const SNAPSHOT = { generatedAt: '2024-05-06T07:08:09.123Z', note: 'ä token=abc' };

function makeFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'diagnostics-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

const failing = (code: string) => () => Promise.reject(new CodedError(code, code));

test('names where a record looks secret', () => {
  expect(assertNoSecretClassifiedFields({ user: 'travian-password', name: [1] })).toBe(true);
  expect(() => assertNoSecretClassifiedFields({ a: { 'X-Api-Key': ['TRAVIAN_USERNAME'] } }, 'report')).toThrow(
    'The report must never carry secret-classified data: a.X-Api-Key (sensitive-key), a.X-Api-Key[0] (sensitive-value).',
  );
});

test('a section that fails is marked, and costs the others nothing', async () => {
  const snapshot = await createDiagnosticsSnapshot({
    collectorTimeoutMs: 5,
    now: () => expect.unreachable(),
    collectors: {
      application: () => [],
      updates: () => new Promise(() => {}),
      workspace: () => Promise.reject(new Error('Authorization: Basic abc')),
      modules: () => ({
        farm: { enabled: true, lastError: {}, lists: [] },
        npcExchange: { manual: { mode: 'live' } },
        hero: { enabled: true },
      }),
    },
  });
  expect(snapshot).toMatchObject({
    generatedAt: null,
    application: { available: false, code: 'APPLICATION_IDENTITY_UNAVAILABLE', diagnosticsSchemaVersion: 1 },
    runtime: { available: true, runtimeVersion: process.version },
    recentLogs: { available: false, code: 'DIAGNOSTICS_SECTION_NOT_PROVIDED' },
    errors: [
      { section: 'application', code: 'DIAGNOSTICS_SECTION_MALFORMED', message: null },
      { section: 'updates', code: 'DIAGNOSTICS_COLLECTOR_TIMEOUT', message: null },
      { section: 'workspace', code: 'WORKSPACE_STATUS_UNAVAILABLE', message: 'Authorization: [REDACTED]' },
    ],
  });
  expect(snapshot.modules).toEqual({
    available: true,
    farm: { enabled: true, lastError: null },
    npcExchange: { manual: { mode: 'live' } },
  });
});

test.each([
  { maxLogEntries: 0, returned: 0, first: undefined },
  { maxLogEntries: -1, returned: 200, first: '1000' },
  { maxLogEntries: 5_000, returned: 1_000, first: '200' },
])('takes the newest $returned log lines when asked for $maxLogEntries', async ({ maxLogEntries, returned, first }) => {
  const log = Array.from({ length: 1_200 }, (_, n) => ({ timestamp: n, level: 'info', message: `${n}` }));
  const { recentLogs } = await createDiagnosticsSnapshot({ maxLogEntries, collectors: { recentLogs: () => log } });
  expect(recentLogs).toMatchObject({ returned, totalAvailable: 1_200, truncated: true, entries: { length: returned } });
  if (first) expect(recentLogs).toHaveProperty('entries.0.message', first);
});

test('takes plain facts of the newest events, and four variables of the environment', async () => {
  const event = { module: 'farm', kind: 'listsSent', params: { count: 2, deep: {} }, details: [7], at: 0 };
  const snapshot = await createDiagnosticsSnapshot({
    collectors: { recentEvents: () => [{ module: 'farm' }, ...Array(599).fill(event)] },
    env: { RUNTIME_ENV: 'x'.repeat(100), OTHER: 'unnamed' },
  });
  expect(snapshot.recentEvents).toMatchObject({ returned: 499, malformedCount: 1, totalAvailable: 600 });
  expect(snapshot).toHaveProperty('recentEvents.entries.0.params', { count: 2 });
  expect(snapshot).toHaveProperty('environmentSummary.flags.RUNTIME_ENV', `${'x'.repeat(64)}…[TRUNCATED]`);
  expect(JSON.stringify(snapshot)).not.toContain('unnamed');
});

test.each([
  { disk: 'with hard links', fsModule: fs },
  { disk: 'without', fsModule: { ...fs, link: failing('EPERM') } },
])('writes a file for its owner alone, and never over another, on a disk $disk', async ({ fsModule }) => {
  const directory = makeFolder();
  const filePath = join(directory, NAME);
  const written = await writeDiagnosticsJson(SNAPSHOT, { directory, fsModule });
  const again = await writeDiagnosticsJson({ ...SNAPSHOT, note: 'again' }, { directory, fsModule });

  const { size: bytes } = statSync(filePath);
  expect(written).toEqual({ ok: true, code: 'diagnostics-written', filePath, bytes });
  expect([again.code, readdirSync(directory)]).toEqual(['diagnostics-file-exists', [NAME]]);
  expectMode(filePath, 0o600);
  expect(readFileSync(filePath, 'utf8')).toMatch(/ä token=\[REDACTED\]"\n}\n$/);
});

const copyHalf: typeof fs.copyFile = (_from, to) => fs.writeFile(to, '{').then(failing('ENOSPC'));

test.each([
  { change: { directory: 'relative' }, code: 'diagnostics-directory-invalid' },
  { change: { directory: '/nowhere/at/all' }, code: 'diagnostics-write-failed' },
  { change: { fileName: '../up.json' }, code: 'diagnostics-file-name-invalid' },
  { change: { fileName: 'loud.JSON' }, code: 'diagnostics-file-name-invalid' },
  { change: { fsModule: { ...fs, link: failing('EXDEV'), copyFile: copyHalf } }, code: 'diagnostics-write-failed' },
])('$code leaves nothing behind', async ({ change, code }) => {
  const directory = makeFolder();
  const result = await writeDiagnosticsJson(SNAPSHOT, { directory, ...change });
  expect([result, readdirSync(directory)]).toEqual([{ ok: false, code, filePath: null, bytes: null }, []]);
});
