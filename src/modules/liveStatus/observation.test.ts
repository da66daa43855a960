/*
 * Checks how raw page evidence becomes an observation. The first two tables feed a small script
 * text to the parsers of village ids and tribe; the later tests pass sidebar and stock bar
 * evidence through normalizeLiveStatusEvidence. They start from a shared readable page and replace
 * parts of it, to see which value falls back, turns null or yields a reason.
 */
import { expect, test } from 'vitest';
import { parseVillageBoxesTribe, parseVillageBoxesVillageIds } from '../../game/villageBoxes.ts';
import { eachResource } from '../../utils/resources.ts';
import { normalizeLiveStatusEvidence } from './observation.ts';
import type { LiveStatusStockEvidence } from './stockEvidence.page.ts';

/**
 * The note holds braces and an escaped quote inside a string, and more data follow the object, so
 * a parser that merely counts braces would cut it at the wrong place.
 */
const script = (ownPlayer: string) =>
  `VillageBoxes.render({ viewData: {"note":"} \\" }","ownPlayer":${ownPlayer}}, more: {} });`;

// Nested lists are flattened, ids become texts and a repeated id counts once. One unreadable entry
// makes the whole answer null, which is not the same as an empty list.
test.each<[ownPlayer: string, ids: string[] | null]>([
  ['{"villageList":[{"id":1},{"villages":[{"id":"2"},{"id":1}]}]}', ['1', '2']],
  ['{"villageList":[]}', []],
  ['{"villageList":[{"id":1},{"villages":7}]}', null],
  ['{"villageList":[{"id":1},{"id":null}]}', null],
  ['{"villageList":[', null],
  ['[]', null],
])('the villages of %s are %j', (ownPlayer, ids) => {
  expect(parseVillageBoxesVillageIds(script(ownPlayer))).toEqual(ids);
});

// A number without a known name keeps its id; zero and a number given as text are refused.
test.each([
  ['{"tribeId":2}', { id: 2, name: 'Teutons' }],
  ['{"tribeId":5}', { id: 5, name: null }],
  ['{"tribeId":0}', null],
  ['{"tribeId":"2"}', null],
])('the tribe of %s is %j', (ownPlayer, tribe) => {
  expect(parseVillageBoxesTribe(script(ownPlayer))).toEqual(tribe);
});

const slots = <T>(value: T) => ({ l1: value, l2: value, l3: value, l4: value });
const row = {
  villageId: '7',
  isActive: true,
  isAttacked: false,
  name: 'Oakford',
  coordinates: { x: '(\u221212', y: '7)' },
  coordinateAttributes: { x: null, y: null },
};
const sidebar = { sidebarPresent: true, statisticsAnchors: [], villageRows: [row], expansionSlotText: '1/2' };
const showing = (amounts: string | null, crop = amounts): LiveStatusStockEvidence => ({
  gold: '0',
  silver: null,
  stockBar: {
    isThere: true,
    amounts: { ...eachResource(() => amounts), crop },
    warehouse: '0',
    granary: '800',
    freeCrop: '\u22123',
  },
  resources: null,
  villageBoxesScript: null,
});

// Wood reads '...' in the bar and so takes 500 from slot l1, clay has nothing to fall back on, and
// crop keeps its 9. Warehouse '0' is below the least capacity of 1 and gives way to 1,200, while
// gold may be 0.
test('what the stock bar does not show is taken from the scripts, and never guessed', () => {
  const resources = {
    production: null,
    storage: { ...slots(null), l1: 500 },
    maxStorage: { ...slots(null), l1: 1_200 },
  };
  const stockEvidence = { ...showing('...', '9'), resources };
  const read = { sidebarEvidence: sidebar, stockEvidence, pageUrl: 'https://TS1.Example:8443/dorf1.php' };
  // toEqual passes over undefined fields, so loadedAtMs need not be listed.
  expect(normalizeLiveStatusEvidence({ ...read, observedAt: 'then', serverHost: null })).toEqual({
    ok: true,
    reason: null,
    villageReason: null,
    observedAt: 'then',
    pageHost: 'ts1.example',
    account: { gold: 0, silver: null, tribe: null, plusActive: null },
    activeVillageId: '7',
    sidebarVillages: [{ villageId: '7', name: 'Oakford', coordinates: { x: -12, y: 7 } }],
    sidebarVillageSlots: { current: 1, max: 2 },
    accountVillageIds: null,
    accountIsSitter: null,
    village: {
      villageId: '7',
      name: 'Oakford',
      coordinates: { x: -12, y: 7 },
      observedAt: 'then',
      source: null,
      resources: { wood: 500, clay: null, iron: null, crop: 9 },
      freeCrop: -3,
      capacity: { warehouse: 1_200, granary: 800 },
      production: null,
    },
  });
});

// Gold '0' is a value that was read, so showing(null) is still ok without a village. With gold '?'
// nothing is left, and the village's reason becomes the reason of the whole observation.
test.each([
  { sidebarEvidence: null, stockEvidence: null, ok: false, villageReason: 'sidebar-not-observed' },
  { sidebarEvidence: { ...sidebar, villageRows: [] }, ok: true, villageReason: 'sidebar-not-observed' },
  {
    sidebarEvidence: { ...sidebar, villageRows: [{ ...row, isActive: false }] },
    ok: true,
    villageReason: 'active-village-not-marked',
  },
  { stockEvidence: null, ok: false, villageReason: 'stock-bar-not-present' },
  { stockEvidence: showing(null), ok: true, villageReason: 'resources-unreadable' },
  { stockEvidence: { ...showing(null), gold: '?' }, ok: false, villageReason: 'resources-unreadable' },
])('no village values: $villageReason, ok: $ok', ({ ok, villageReason, ...evidence }) => {
  const read = { sidebarEvidence: sidebar, stockEvidence: showing('5'), pageUrl: null, ...evidence };
  const observation = normalizeLiveStatusEvidence({ ...read, observedAt: 'then', serverHost: null });
  expect(observation).toMatchObject({ ok, reason: ok ? null : villageReason, villageReason, village: null });
});
