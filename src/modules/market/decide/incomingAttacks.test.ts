/*
 * Checks when an attack scan is doubted and which arrival time then counts for a village. The
 * helper starts from a complete scan made at NOW with detection switched on, and each case changes
 * only what it is about.
 */
import { expect, test } from 'vitest';
import type { AttackGroupsRaw, ScannedAttack } from '../../attackDetection/attacks/attackGroups.ts';
import { HOUR, NOW } from '../market.fixture.ts';
import { projectIncomingAttacks } from './incomingAttacks.ts';

const project = (scan: Partial<AttackGroupsRaw>, attackDetectionEnabled = true) =>
  projectIncomingAttacks({ attacks: [], reportedVillages: [], complete: true, lastScanAt: NOW, ...scan }, NOW, {
    attackDetectionEnabled,
    maxScanIntervalSeconds: 420,
  });

// With an interval of 420 s the oldest age still accepted is 420,000 + 300,000 = 720,000 ms, so
// the last two cases lie on either side of that limit. Cases without `isOn` pass undefined, which
// becomes the default true.
test.each([
  { scan: {}, isOn: false, reason: 'attack-detection-off' },
  { scan: { complete: false }, reason: 'scan-incomplete' },
  { scan: { lastScanAt: NOW + 60_001 }, reason: 'scan-time-unknown' },
  { scan: { lastScanAt: NOW - 720_000 }, reason: null },
  { scan: { lastScanAt: NOW - 720_001 }, reason: 'scan-stale' },
])('$scan is doubted as $reason', ({ scan, isOn, reason }) => {
  expect(project(scan, isOn)).toMatchObject({ available: reason === null, unavailableReason: reason });
});

test.each([
  { arrivals: [NOW + 2 * HOUR, NOW - 1, NOW + HOUR], earliest: NOW + HOUR },
  { arrivals: [NOW - 1], earliest: undefined },
  { arrivals: [null], earliest: NOW },
])('of attacks at $arrivals the next counts, and one without a time counts as now', ({ arrivals, earliest }) => {
  const attacks = arrivals.map(
    (estimatedArrivalAt, index) =>
      ({ attackKey: `${index}`, targetVillageDid: '1', estimatedArrivalAt }) as ScannedAttack,
  );
  expect(project({ attacks }).earliestByVillageId.get('1')).toBe(earliest);
});
