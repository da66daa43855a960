import { createDataHub } from '../src/modules/dataHub/dataHub.ts';
import { createDataHubPublishers } from '../src/modules/dataHub/publishers/publishers.ts';
import { takeScreenSnapshot } from '../src/modules/dataHub/screenSnapshot.ts';
import { sanitizeDiagnosticsString } from '../src/modules/diagnostics/sanitizer/sanitizeText.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const HOST = 'ts1.travian.com';
const LINE_LENGTH = 8_000;

/** Each repeats the beginning of something secret, and never ends it. */
const HOSTILE = [
  'a',
  'a.',
  'a=',
  ' ',
  '\\',
  '\\n',
  '"',
  '1',
  '123456:',
  'eyJ-',
  'a://',
  'a://b:',
  'bearer \t',
  'authorization  ',
  'token=',
  'token="\\',
  'token={[',
  'token=true,',
  '-----BEGIN PRIVATE KEY ',
  'PRIVATE KEY ',
  ' /home/',
  ' c:\\\\\\',
  'travian_session ',
  'Ravenmaste',
].map((piece) => piece.repeat(LINE_LENGTH).slice(0, LINE_LENGTH));

export async function bench(): Promise<BenchRow[]> {
  const access = fillHub();
  const options = { secrets: ['Ravenmaster', 'p@ss word', 'Al'] };
  const sanitizeLines = () =>
    count(1_000).map((n) => sanitizeDiagnosticsString(HOSTILE[n % HOSTILE.length] ?? '', options));
  return [
    {
      name: 'data hub of 100 villages and 1,000 targets',
      value: medianMs(() => takeScreenSnapshot(access)),
      unit: 'ms',
      limit: 20,
    },
    { name: 'sanitising 1,000 hostile lines', value: medianMs(sanitizeLines, 3), unit: 'ms', limit: 1_000 },
  ];
}

function fillHub() {
  const access = { hub: createDataHub(), getSelectedGameWorldUrl: () => `https://${HOST}` };
  const publishers = createDataHubPublishers(access);
  const readAt = new Date().toISOString();
  const amounts = { wood: 1_200, clay: 1_300, iron: 1_400, crop: 900 };
  const buildings = (length: number) =>
    count(length).map((aid) => ({ aid, level: 9, gid: 4, underConstruction: false, empty: false }));
  const fresh = {
    documentAt: readAt,
    stock: amounts,
    warehouseCapacity: 8_000,
    granaryCapacity: 8_000,
    resourceFields: buildings(18),
    mainBuildingSlots: buildings(22),
    travianBuildQueue: { complete: true, entries: buildings(2) },
  };
  for (const villageId of count(100)) {
    publishers.publishPassiveVillage({ serverKey: HOST, villageId, view: 'resource', fresh, production: amounts });
  }
  const rows = count(100).map((n) => ({ slotId: String(n), targetName: `Target ${n}`, x: n, y: -n }));
  const lists = Object.fromEntries(count(10).map((listId) => [listId, { readAt, rows }]));
  publishers.publishFarmListTargets({ host: HOST, lists, readAt });
  return access;
}

function count(length: number): number[] {
  return Array.from({ length }, (_, index) => index);
}
