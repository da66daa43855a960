/*
 * Tests the keys of attacks, the registry and the grouping by village. The registry works on a
 * real file in a new temporary folder, so a test can read or damage what is on the disk. Most
 * tests pass the time in and detect the attack at 0, so an arrival in milliseconds is the seconds
 * times 1,000. Writing goes through a mock that calls the real `replaceFile` until one test makes
 * it fail.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { IncomingAttack } from '../../../game/attackRecord.ts';
import { replaceFile } from '../../storage/replaceFile.ts';
import { attackWith } from './attack.fixture.ts';
import { buildAttackGroupsSnapshot } from './attackGroups.ts';
import { buildAttackKey } from './attackKey.ts';
import { createAttackRegistry } from './attackRegistry.ts';
import { listPendingCancelWindowRechecks, storedAttackOf } from './registryEntry.ts';

vi.mock(import('../../storage/replaceFile.ts'), async (original) => ({
  replaceFile: vi.fn((await original()).replaceFile),
}));

const MINUTE = 60_000;

/**
 * The key is built after the changes are applied, so a changed movement id or arrival shows up in
 * it.
 */
function recordOf(changes: Partial<IncomingAttack>) {
  const attack = attackWith({ detectedAt: 0, ...changes });
  return { ...attack, attackKey: buildAttackKey(attack), attackCount: 1, isNew: false };
}

/**
 * The file name must equal the registry's own, since tests read and write this path directly.
 */
function openRegistry() {
  const folder = mkdtempSync(join(tmpdir(), 'attack-registry-'));
  return { registry: createAttackRegistry(() => folder), file: join(folder, 'incomingAttacks.json') };
}

// A trimmed movement id needs only the target village beside it. A blank one falls back to the
// description: 60 s are 60,000 ms, and 60,000 / 8,000 = 7.5 rounds to 8. One missing coordinate
// makes both unknown.
test.each<[Partial<IncomingAttack>, string]>([
  [{ movementId: ' 987 ' }, '451:987'],
  [{ movementId: ' ', secondsUntilArrival: 60 }, '451:770:-12|34:attack on home:unknown-href:8'],
  [
    {
      movementId: null,
      sourceVillageId: null,
      sourceVillageCoords: { x: 1, y: null },
      movementTitle: null,
      secondsUntilArrival: null,
    },
    '451:unknown-source:unknown-coords:unknown-title:unknown-href:raw:14:05:09',
  ],
])('the key of %j is %s', (changes, key) => {
  expect(recordOf(changes).attackKey).toBe(key);
});

// The check is due 3 minutes after the first sighting. Landing after 2 minutes leaves nothing to
// look for. Landing after 10, the attack stays through 5 minutes of grace, but once landed it is
// no longer looked for. An unknown arrival neither expires nor rules out the check.
test.each([
  { seconds: 120, now: 0, isKept: true, dueAt: [] },
  { seconds: 600, now: 0, isKept: true, dueAt: [3 * MINUTE] },
  { seconds: 600, now: 15 * MINUTE - 1, isKept: true, dueAt: [] },
  { seconds: 600, now: 15 * MINUTE, isKept: false, dueAt: [] },
  { seconds: null, now: 600 * MINUTE, isKept: true, dueAt: [3 * MINUTE] },
])(
  'an attack that lands in $seconds s, at $now ms: kept $isKept, looked for at $dueAt',
  ({ seconds, now, isKept, dueAt }) => {
    const { registry, file } = openRegistry();
    registry.recordAttackObservation(recordOf({ secondsUntilArrival: seconds }), { now: 0 });
    const known = registry.loadAndCleanRegistry({ now });
    expect(listPendingCancelWindowRechecks(known, now).map((recheck) => recheck.dueAt)).toEqual(dueAt);
    // Asks the file and not the returned registry, so the cleaning must have been written.
    expect('451:987' in JSON.parse(readFileSync(file, 'utf8'))).toBe(isKept);
  },
);

test('with the clock set back, an attack is over when it has landed', () => {
  const { registry } = openRegistry();
  registry.recordAttackObservation(recordOf({ secondsUntilArrival: 600 }), { now: 0 });
  registry.moveTimes(-120 * MINUTE);
  // The arrival at 10 minutes has moved to -110; with 5 minutes of grace the attack goes at
  // exactly -105.
  expect(registry.getActiveAttacksFromRegistry(-110 * MINUTE - 1)).toMatchObject([
    { estimatedArrivalAt: -110 * MINUTE },
  ]);
  expect(registry.getActiveAttacksFromRegistry(-105 * MINUTE)).toEqual([]);
});

test('another sighting keeps the first one and the settled check', () => {
  const { registry } = openRegistry();
  registry.recordAttackObservation(recordOf({}), { now: 1 });
  // The second call finds the check done and so answers false.
  expect([1, 2].map(() => registry.markCancelWindowChecked('451:987'))).toEqual([true, false]);
  const entry = registry.recordAttackObservation(recordOf({ secondsUntilArrival: 5 }), { now: 2 });
  expect(entry).toMatchObject({ firstSeenAt: 1, lastSeenAt: 2, estimatedArrivalAt: 5_000, cancelWindowCheck: 'done' });
});

// The first two are replaced as corrupt; the third is a proper object whose one entry is unusable,
// so 1 stored against 0 kept brings the write.
test.each(['[]', '{"a":', '{"a": null}'])('a file that holds %s is emptied by the cleaning', (content) => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const { registry, file } = openRegistry();
  writeFileSync(file, content);
  expect(registry.getActiveAttacksFromRegistry()).toEqual([]);
  expect(readFileSync(file, 'utf8')).toBe('{}');
});

test('on a full disk a landed attack goes, and a new one is known', () => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const { registry } = openRegistry();
  const keys = () => registry.getActiveAttacksFromRegistry(6 * MINUTE).map(({ attackKey }) => attackKey);
  registry.recordAttackObservation(recordOf({ secondsUntilArrival: 60 }), { now: 0 });
  // From here no write reaches the disk, so the expectations hold only if the registry goes on
  // from what it has in memory.
  vi.mocked(replaceFile).mockImplementation(() => {
    throw new Error('no space left');
  });
  // Runs even when an expectation fails; otherwise the failing mock would stay in place for later
  // tests.
  onTestFinished(() => void vi.mocked(replaceFile).mockReset());
  // Landed at 1 minute, the attack is resolved at 6, the very moment asked about.
  expect(keys()).toEqual([]);
  registry.recordAttackObservation(recordOf({ movementId: '2', secondsUntilArrival: 900 }), { now: 6 * MINUTE });
  expect(keys()).toEqual(['451:2']);
});

test('groups go by arrival, the unknown last, each attack with its dodge; half a scan shows none', () => {
  const attacks = [
    { movementId: '1', targetVillageDid: '3', secondsUntilArrival: null },
    { movementId: '2', secondsUntilArrival: null },
    { movementId: '3', secondsUntilArrival: 200 },
    { movementId: '4', secondsUntilArrival: 100 },
  ].map((changes) => ({ ...storedAttackOf(recordOf(changes)), isNew: changes.movementId === '4' }));
  const job = { status: 'scheduled', dispatchAt: 40_000 };
  const scan = {
    lastScanAt: 1,
    dodgeJobsByAttackKey: new Map([['451:4', job]]),
    reportedVillages: [2, 0].map((amount) => ({
      villageId: String(amount),
      villageName: 'Reported',
      villageCoords: { x: 1, y: 2 },
      incomingAttacksAmount: amount,
      incomingAttacksSymbols: null,
    })),
  };
  // In village 1 the arrivals at 100 s and 200 s come before the unknown one and set the span.
  // Village 2 is known only by its reported amount, so its details are pending; the one that
  // reports 0 is left out.
  expect(buildAttackGroupsSnapshot(attacks, { ...scan, complete: true }).villages).toMatchObject([
    {
      villageId: '1',
      earliestArrivalAt: 100_000,
      latestArrivalAt: 200_000,
      newAttackCount: 1,
      attacks: [{ movementId: '4', dodgeJob: job }, { movementId: '3', dodgeJob: null }, { movementId: '2' }],
    },
    { villageId: '2', villageName: 'Reported', attackCount: 0, detailPending: true },
    { villageId: '3', earliestArrivalAt: null, detailPending: false },
  ]);
  expect(buildAttackGroupsSnapshot(attacks, { ...scan, complete: false }).villages).toEqual([]);
});
