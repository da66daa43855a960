/*
 * Tests the hub and its reader together, with a clock that stands still so that ages come out
 * exact. Each test builds its own hub through `setUp`, whose `record` fills in a valid observation
 * that the test then changes in one or two fields. The cases cover refusal, order in time,
 * isolation of the held values, eviction and the reasons that a module is given.
 */
import { expect, test, vi } from 'vitest';
import { createDataHub } from './dataHub.ts';
import { createDataHubReader } from './dataHubReader.ts';
import type { DataHubObservation } from './observation.ts';

const NOW = Date.UTC(2026, 4, 1, 12);
const WORLD = 'ts1.travian.com';
const ago = (ms: number) => new Date(NOW - ms).toISOString();

function setUp() {
  // Limits of two let a third world or village force an eviction.
  const hub = createDataHub({ now: () => NOW, limits: { maxServers: 2, maxVillagesPerServer: 2 } });
  const source = { module: 'build', page: 'dorf1' };
  const record = (change: Partial<DataHubObservation> = {}) =>
    hub.record({ serverKey: WORLD, villageId: '7', datum: 'netCrop', value: 0, source, ...change });
  const held = (serverKey = WORLD) => hub.snapshot({ serverKey }).entries.map((one) => `${one.villageId}:${one.datum}`);
  return { hub, record, held };
}

test.each<Partial<DataHubObservation>>([
  { serverKey: ' ' },
  { villageId: -1 },
  { villageId: 1.5 },
  { villageId: ' ' },
  { value: Number.NaN },
  { observedAt: 'yesterday' },
  { source: { module: ' ', page: 'dorf1' } },
])('refuses %o', (change) => {
  const { hub, record } = setUp();
  expect(record(change)).toEqual({ recorded: false, reason: 'invalid' });
  // No server may appear: a refused observation must not even create an empty world.
  expect(hub.getStats()).toMatchObject({ ignoredInvalid: 1, servers: 0 });
});

test('keeps the newest, replaces one of the same time, and tells every listener of what it stored', () => {
  const { hub, record } = setUp();
  const heard = vi.fn();
  // The failing listener subscribes first, so the second one hears anything only if the error is
  // caught for each listener.
  hub.subscribe(() => {
    throw new Error('deaf');
  });
  hub.subscribe(heard);
  // The index serves as the value: 0 at an age of 1,000 ms, 1 at 1,001 and 2 at 1,000 again. The
  // middle one is older and refused; the last has the same time as the first and replaces it.
  const reasons = [1_000, 1_001, 1_000].map((age, value) => record({ value, observedAt: ago(age) }).reason);

  expect(reasons).toEqual([null, 'older', null]);
  expect(heard.mock.calls.map(([{ value }]) => value)).toEqual([0, 2]);
  // Recorded under '7' and asked for with the number 7: both must lead to the same village.
  expect(hub.get({ serverKey: WORLD, villageId: 7, datum: 'netCrop' })).toMatchObject({ value: 2, ageMs: 1_000 });
  expect(hub.getStats()).toMatchObject({ recorded: 2, ignoredOlder: 1, listenerErrors: 2, entries: 1 });
});

test('nobody can change what it holds', () => {
  const { hub, record } = setUp();
  const value = { available: 3, total: 5 };
  record({ datum: 'merchants', value });
  // Two attempts at tampering: first through the object that was handed in, then through a
  // snapshot.
  value.available = 0;
  Object.assign(hub.snapshot({ serverKey: WORLD }).entries[0]?.value ?? {}, { total: 0 });
  const answer = hub.get({ serverKey: WORLD, villageId: '7', datum: 'merchants' });
  expect(answer).toMatchObject({ value: { available: 3, total: 5 } });
  expect(answer.ok && Object.isFrozen(answer.value)).toBe(true);
});

test('the village longest unheard of makes room, never the account or the one just written', () => {
  const { hub, record, held } = setUp();
  record({ villageId: null, datum: 'gold', observedAt: ago(9_000) });
  record({ villageId: '9', observedAt: ago(5_000) });
  record({ villageId: '8', observedAt: ago(2_000) });
  record({ villageId: '9', datum: 'merchants', value: { available: 1, total: 1 }, observedAt: ago(1_000) });
  // The third village. Village 9 was last heard of 1,000 ms ago and village 8 2,000 ms ago, so 8
  // goes. Village 10 is older than both but was just written, so it is spared.
  record({ villageId: '10', observedAt: ago(8_000) });
  // Scopes are sorted as text, which puts '10' before '9'.
  expect(held()).toEqual(['null:gold', '10:netCrop', '9:merchants', '9:netCrop']);
  expect(hub.getStats().evicted).toBe(1);
});

test('the world longest unheard of makes room, and a refused observation is not hearing of it', () => {
  const { record, held } = setUp();
  // Recording `a` again moves it behind `b`, so `b` is next to go. The late observation of `b`
  // below is refused and must not move it back.
  for (const serverKey of ['a', 'b', 'a']) record({ serverKey });
  record({ serverKey: 'b', observedAt: ago(1) });
  record({ serverKey: 'c' });
  expect(['a', 'b', 'c'].map((key) => held(key).length)).toEqual([1, 0, 1]);
});

// An age equal to the limit still passes. An age of -1 means observed in the future, which the hub
// itself would answer as 0 and the reader has to refuse.
test.each([
  { ageMs: 100, maxAgeMs: 100, answer: { ok: true, value: 0, ageMs: 100 } },
  { ageMs: 101, maxAgeMs: 100, answer: { ok: false, reason: 'stale' } },
  { ageMs: -1, maxAgeMs: 100, answer: { ok: false, reason: 'stale' } },
  { maxAgeMs: -1, answer: { ok: false, reason: 'invalid-max-age' } },
  { maxAgeMs: Number.POSITIVE_INFINITY, answer: { ok: false, reason: 'invalid-max-age' } },
  { datum: 'stock', answer: { ok: false, reason: 'missing' } },
  { datum: 'attackFlags', answer: { ok: false, reason: 'display-only' } },
  { url: 'https://ts2.travian.com', answer: { ok: false, reason: 'other-server' } },
  { url: null, answer: { ok: false, reason: 'no-world' } },
] as const)('a module reads $answer', ({ answer, ...given }) => {
  // The given fields override these, so each row names only what differs from a readable value.
  const usual = { ageMs: 0, maxAgeMs: 100, datum: 'netCrop', url: `https://${WORLD}` } as const;
  const { ageMs, maxAgeMs, datum, url } = { ...usual, ...given };
  const { hub, record } = setUp();
  record({ observedAt: ago(ageMs) });
  const { read } = createDataHubReader({ hub, getSelectedGameWorldUrl: () => url, now: () => NOW });
  expect(read({ villageId: '7', datum, maxAgeMs })).toMatchObject(answer);
});
