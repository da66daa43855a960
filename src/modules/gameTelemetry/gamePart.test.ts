/*
 * Checks what a game report may hold, how it is trimmed to a byte limit and when a session hands
 * it out. The builder tests replace single sources and let the rest throw. The session test walks
 * one mutable scene through a sequence, so its deliveries depend on those before them and can't be
 * reordered.
 */
import { expect, test } from 'vitest';
import { createLiveStatusStore } from '../liveStatus/liveStatusStore.ts';
import { fitGameToCap, type GameOutcome, type GamePart, jsonBytes } from './gamePart.ts';
import { createGameTelemetryBuilder, type GameTelemetrySources } from './gameTelemetryBuilder.ts';
import { createGameTelemetrySession, GAME_MIN_INTERVAL_MS } from './gameTelemetrySession.ts';

const AT = '2026-05-01T12:00:00.000Z';
const LATER = '2026-05-01T12:01:00.000Z';

function build(sources: Partial<GameTelemetrySources>) {
  const fail = () => expect.unreachable();
  return createGameTelemetryBuilder({
    getLiveStatusProjection: fail,
    getVillageList: fail,
    getUnderAttackByVillage: fail,
    getVillageResources: fail,
    getTroopEntries: fail,
    getUsage: fail,
    now: () => Date.parse(AT),
    ...sources,
  }).build();
}

test('sources that fail say nothing', () => {
  expect(build({})).toEqual({ game: { schema: 1, builtAt: AT } });
  expect(build({ maxBytes: 10 })).toEqual({ droppedCode: 'GAME_OVER_CAP' });
});

test('holds what is known and in range, and the net crop for crop', () => {
  const unread = createLiveStatusStore().getProjection();
  const seen = <T>(value: T, observedAt: string) => ({ value, observedAt, stale: true });
  // Gold of 0 must survive as a known value. The tribe id 10 is dropped and its later time with
  // it, so the account's observedAt stays at AT.
  const account = { ...unread.account, gold: seen(0, AT), tribe: seen({ id: 10, name: null }, LATER) };
  const resources = { wood: 5, clay: null, iron: -1, crop: 0 };
  const outcome = build({
    getLiveStatusProjection: () => ({ ...unread, account }),
    // The coordinate 401 costs village 100 both x and y, while -400 and 400 are kept. Of the two
    // entries for 99 the first wins, and the id 'new' is left out.
    getVillageList: () => [
      { villageId: '100', x: 401, y: 5 },
      { villageId: '99', x: -400, y: 400, capital: true },
      { villageId: '99', x: 0, y: 0 },
      { villageId: 'new', x: 0, y: 0 },
    ],
    getUnderAttackByVillage: () => ({ 100: false }),
    // An observedAt that is no time drops the resources of village 100 whole. For 99 the null clay
    // and the iron of -1 go, and the net crop of -120 replaces 500.
    getVillageResources: (id) => ({
      observedAt: id === '99' ? AT : 'never',
      resources,
      capacity: { warehouse: null, granary: null },
      production: { wood: 30, crop: 500, netCrop: -120, netCropObservedAt: AT },
      freeCrop: null,
    }),
  });
  // Village 99 precedes 100, so ids are ordered as numbers, not as text.
  expect(outcome).toStrictEqual({
    game: {
      schema: 1,
      builtAt: AT,
      account: { gold: 0, observedAt: AT },
      villages: [
        {
          did: '99',
          x: -400,
          y: 400,
          capital: true,
          resources: { observedAt: AT, stock: { wood: 5, crop: 0 }, production: { wood: 30, crop: -120 } },
        },
        { did: '100', underAttack: false },
      ],
    },
  });
});

test('of more than a hundred villages those with the lowest ids stay', () => {
  // Ids come in descending, 150 to 1, so keeping the first hundred without sorting would fail.
  const getVillageList = () => Array.from({ length: 150 }, (_, n) => ({ villageId: `${150 - n}`, x: null, y: null }));
  const villages = Array.from({ length: 100 }, (_, n) => ({ did: `${n + 1}` }));
  expect(build({ getVillageList })).toMatchObject({ game: { villages } });
});

test('is trimmed one thing at a time, the highest ids first', () => {
  const village = (did: string) => ({
    did,
    underAttack: false,
    resources: { observedAt: AT },
    troops: { observedAt: AT, source: 'rally-point' as const, units: {} },
    trainingQueue: [],
    trainingQueueObservedAt: AT,
  });
  const days = [{ day: '2026-05-01', final: false, totals: {}, villages: { 1: { attacksDetected: 1 } } }];
  const game: GamePart = { schema: 1, villages: [village('1'), village('2')], usage: { days } };
  const membersLeft: string[] = [];
  // Each pass allows one byte less than the present size, which forces one more removal, until
  // nothing is left to take and null ends the loop.
  while (fitGameToCap(game, jsonBytes(game) - 1)) {
    membersLeft.push(game.villages?.map((one) => Object.keys(one).length).join('') ?? '');
  }
  // Digits are member counts per village. The first '66' is the pass that took the villages out of
  // the usage days; '64' is village 2 losing its queue and the queue's time together.
  expect(membersLeft).toEqual(['66', '64', '44', '43', '33', '32', '22', '21', '11', '1', '']);
});

test('travels with consent, while the bot runs, and hourly unless the troops have changed', () => {
  const built: GameOutcome = { game: { schema: 1 } };
  const scene: { nowMs: number; state: string; revision: number; outcome: GameOutcome } = {
    nowMs: 0,
    state: 'running',
    revision: 0,
    outcome: built,
  };
  const session = createGameTelemetrySession({
    builder: { build: () => scene.outcome },
    getRuntimeState: () => scene.state,
    getTroopRevision: () => scene.revision,
    now: () => scene.nowMs,
  });
  // Prepares first and passes the consent on afterwards, so consent affects the next round and not
  // this one. That is why the very first call yields null.
  const deliver = (change: Partial<typeof scene>, gameTelemetryConsent = true) => {
    Object.assign(scene, change);
    const outcome = session.prepare();
    const telemetry = outcome && 'game' in outcome ? outcome : {};
    session.onRefreshSucceeded({ gameTelemetryConsent, telemetry });
    return outcome && Object.keys(outcome).join();
  };

  expect(deliver({})).toBeNull();
  expect(deliver({ state: 'stopped' })).toBeNull();
  // A dropped report doesn't start the interval: the next call still delivers at time 0.
  expect(deliver({ state: 'running', outcome: { droppedCode: 'GAME_OVER_CAP' } })).toBe('droppedCode');
  expect(deliver({ outcome: built })).toBe('game');
  expect(deliver({ nowMs: GAME_MIN_INTERVAL_MS - 1 })).toBeNull();
  expect(deliver({ nowMs: GAME_MIN_INTERVAL_MS })).toBe('game');
  // The new troop revision lets this report out before the interval is over. Its reply withdraws
  // consent, which silences revision 2.
  expect(deliver({ revision: 1 }, false)).toBe('game');
  expect(deliver({ revision: 2 })).toBeNull();
});
