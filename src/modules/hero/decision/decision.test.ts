/*
 * Checks the decision from the hero's gate through the ranking to the fresh read, then the judging
 * of the game's numbers, the simulator's hero and the map's raid time. Most tables start from a
 * situation that would send and change one thing, so the codes expected are the effect of that
 * change. Many rows sit exactly on a limit or one step beyond it, and these pin down which side of
 * the limit counts as allowed.
 */
import { describe, expect, test } from 'vitest';
import { tileAt } from '../map/map.fixture.ts';
import type { TileObservation } from '../map/tileObservation.ts';
import { OASIS_SETTINGS } from '../oases/oases.fixture.ts';
import { at, MINUTE, NOON } from '../state/hero.fixture.ts';
import type { SimulatorGameReading } from '../state/simulatorCycle.ts';
import { type DecisionInput, decideOasisRaid } from './decideOasisRaid.ts';
import { APPROVAL, BEARS, bearsAt, GAME, heroInputs, NO_DODGES, raidOn, situation } from './decision.fixture.ts';
import { fightKey } from './fightKey.ts';
import { gameVerdict } from './gameVerdict.ts';
import { simulatorModelHero } from './simulatedHero.ts';
import { bareRun } from './simulatorRunRecord.ts';
import { parseLastRaidText } from './skipPolicy.ts';

/**
 * In minutes, the unit that at() and raidOn() take.
 */
const DAY = 24 * 60;
/**
 * Spreads the standard settings first, because situation() replaces the settings as a whole.
 */
const limited = (changes: object) => ({ settings: { ...OASIS_SETTINGS, ...changes } });
/**
 * A dry run five minutes ago that was never sent. It uses up the daily cap for another dry run but
 * not for a live one.
 */
const wouldHaveSent = [raidOn(9, -5, { outcome: 'dry-run', sentAt: null })];

// Health of 60 passes and 59 does not. The hero hindered in three ways shows that the gate gathers
// its reasons instead of stopping at the first, while an away hint or an unread page gives a
// single reason. A raid exactly one day back no longer counts towards the cap.
test.each<[why: string, changes: Partial<DecisionInput>, reasons: string[]]>([
  ['all in order', {}, []],
  ['seen on the move', { awayHint: true }, ['HERO_AWAY_HINT']],
  ['not read', { heroState: null }, ['HERO_PAGE_UNPROVEN']],
  ['of unknown status', heroInputs({ status: 'unknown' }), ['HERO_STATUS_UNKNOWN']],
  ['reviving', heroInputs({ status: 'reviving' }), ['HERO_NOT_HOME']],
  ['just healthy enough', heroInputs({ healthPercent: 60 }), []],
  [
    'unread',
    heroInputs({ healthPercent: null, fightingStrength: null }),
    ['HERO_HEALTH_UNKNOWN', 'HERO_STRENGTH_UNKNOWN'],
  ],
  ['living elsewhere', heroInputs({ homeMapId: 7 }), ['HERO_HOME_UNRESOLVED']],
  [
    'hindered in three ways',
    {
      heroState: heroInputs({ healthPercent: 59 }).heroState,
      heroDetails: null,
      autoDodge: { snapshot: { ...NO_DODGES, executingCount: 1 }, windowMinutes: 15 },
    },
    ['HERO_LOW_HEALTH', 'HERO_OFF_BONUS_UNKNOWN', 'HERO_AUTODODGE_WINDOW'],
  ],
  ['at his cap', { ...limited({ maxSendsPerDay: 1 }), runs: [raidOn(9, -5)] }, ['HERO_DAILY_CAP']],
  ['at yesterday’s cap', { ...limited({ maxSendsPerDay: 1 }), runs: [raidOn(9, -DAY)] }, []],
  ['live after a dry run', { ...limited({ maxSendsPerDay: 1 }), runs: wouldHaveSent }, []],
  [
    'dry after a dry run',
    { ...limited({ maxSendsPerDay: 1 }), runs: wouldHaveSent, mode: 'dry-run' },
    ['HERO_DAILY_CAP'],
  ],
])('a hero %s', (_why, changes, reasons) => {
  const verdict = reasons.length === 0 ? 'would-send' : 'no-go';
  // toMatchObject still compares arrays by length and order, so an extra reason would fail the
  // row.
  expect(decideOasisRaid(situation(undefined, changes))).toMatchObject({ reasons, verdict });
});

describe('the ranking', () => {
  const lastRaid = { reportIcon: '', text: '05.03.26, 00:01', observedAt: at(0) };

  // The changed oasis is the nearer one at distance 2, which would win with the same bears; the
  // untouched one at 3 must be chosen instead. A raid 719 minutes ago is one minute inside the 12
  // hours.
  test.each<[why: string, nearer: Partial<TileObservation>, changes: Partial<DecisionInput>, codes: string[]]>([
    ['is on a farm list', { farmListed: true }, {}, ['OASIS_FARM_LIST']],
    ['he raided within 12 hours', {}, { runs: [raidOn(2, -719)] }, ['OASIS_RECENT_RAID']],
    ['the map says was raided', { lastRaid }, {}, ['OASIS_RECENT_RAID']],
    ['brings too little', { animals: { u31: 12 } }, {}, ['OASIS_LOW_REWARD']],
    ['is too strong', { animals: { u40: 14 } }, {}, ['OASIS_WIN_MARGIN']],
    ['has unknown animals', { animals: null }, {}, ['OASIS_ANIMALS_UNKNOWN']],
    ['has no animals', { animals: {} }, limited({ minExpectedRewardResources: 0 }), []],
  ])('passes over an oasis that %s', (_why, nearer, changes, codes) => {
    const { target, ranking, liveBlockers } = decideOasisRaid(situation([bearsAt(2, nearer), bearsAt(3)], changes));
    // One candidate is left of two. The blocker is there because no fresh read was given.
    expect([target?.x, ranking.candidates, liveBlockers]).toEqual([3, 1, ['OASIS_NOT_FRESH']]);
    // Both kinds of code are gathered from every row, so this also proves that the oasis at 3
    // raised none. The one without animals is passed over without any code, even with the reward
    // limit at zero.
    expect(ranking.evaluated.flatMap((row) => [...row.reasons, ...row.preferenceReasons])).toEqual(codes);
  });

  test('goes by reward for distance, an old count losing a tenth, and ignores occupied oases', () => {
    const old = { observedAt: at(-2 * DAY) };
    // With equal rewards the shares are 1/5, 1/18 = 0.0556, 0.9/17 = 0.0529 and 1/20 = 0.05, which
    // gives the order below. Without the lost tenth, -17 would have 0.0588 and come before 18. The
    // occupied oasis at 1 would otherwise lead.
    const readings = [bearsAt(1, { kind: 'occupied-oasis' }), bearsAt(-17, old), bearsAt(18), bearsAt(20), bearsAt(5)];
    // Exactly 720 minutes ago is no longer a recent raid, so the oasis at 5 stays in first place.
    const { evaluated } = decideOasisRaid(situation(readings, { runs: [raidOn(5, -720)] })).ranking;
    expect(evaluated.map(({ mapId }) => mapId)).toEqual([5, 18, -17, 20].map((x) => tileAt(x, 0).mapId));
  });

  test('leaves out no free oasis, however far it is', () => {
    const { target, ranking } = decideOasisRaid(situation([bearsAt(21), bearsAt(150)]));
    // Both stay candidates: distance lowers the rank but does not exclude.
    expect([target?.x, ranking.candidates]).toEqual([21, 2]);
  });

  // A rejection one minute short of a day old still counts, one of exactly a day does not. Health
  // of 89 makes another key and so another fight.
  test.each([
    { why: 'for a hero on foot, of whose horse his page says nothing', minutes: -DAY + 1, health: 90, known: true },
    { why: 'not after a day', minutes: -DAY, health: 90, known: false },
    { why: 'not for another health', minutes: -1, health: 89, known: false },
  ])('remembers what the game rejected: $why', ({ minutes, health, known }) => {
    const candidate = { ...tileAt(3, 0), animals: BEARS, animalsAt: null, model: null };
    // The key says there is no horse while the page below gives mounted as null. The first row
    // matches only because an unknown horse is taken as none.
    const key = fightKey(candidate.mapId, BEARS, { health, strengthPoints: 100, offPoints: 0, horse: false });
    // The bare run knows no fight of its own here, so the key is set by hand after the spread.
    const simulatorRuns = [{ ...bareRun({ at: at(minutes), cycleId: '', candidate }, []), fightKey: key }];
    const { ranking } = decideOasisRaid(situation(undefined, { ...heroInputs({ mounted: null }), simulatorRuns }));
    expect(ranking.evaluated[0]?.reasons).toEqual(known ? ['OASIS_SIM_REJECTED'] : []);
  });
});

// A count of zero equals an absent animal, so the first row is still the approved fight, while ten
// bears instead of nine are not. Ten minutes past noon is the approval's very expiry, and that
// already counts as expired. The last row shows that an old approval is measured against the
// limits of now.
test.each<[why: string, seen: Partial<TileObservation>, changes: Partial<DecisionInput>, reasons: string[]]>([
  ['what was approved', { animals: { ...BEARS, u31: 0 } }, {}, []],
  ['one more animal', { animals: { u37: 10 } }, {}, ['HERO_SIM_ANIMALS_CHANGED']],
  ['an occupied oasis', { kind: 'occupied-oasis' }, {}, ['OASIS_NOT_UNOCCUPIED']],
  ['no animals', { animals: null }, {}, ['OASIS_ANIMALS_UNKNOWN']],
  ['a link to another tile', { linkMapId: 7 }, {}, ['OASIS_FRESHNESS_FAILED']],
  ['a farm list', { farmListed: true }, {}, ['OASIS_PREFERENCE_SKIP']],
  ['nothing of farm lists', { farmListed: null }, {}, ['OASIS_FARM_LIST_UNKNOWN']],
  ['it too late', {}, { now: NOON + 10 * MINUTE }, ['HERO_SIM_EXPIRED']],
  ['it without an approval', {}, { simulation: null }, ['HERO_SIM_NOT_APPROVED']],
  ['another oasis than was approved', {}, { simulation: { ...APPROVAL, mapId: 7 } }, ['HERO_SIM_NOT_APPROVED']],
  ['it under a stricter limit', {}, limited({ maxPredictedLossPoints: 8 }), ['OASIS_LOSS_CAP']],
])('a fresh read that shows %s', (_why, seen, changes, reasons) => {
  const fresh = { ok: true, observation: bearsAt(3, seen) } as const;
  // The stored reading does not know about farm lists. That the first row passes shows the answer
  // is taken from the fresh read.
  const input = situation([bearsAt(3, { farmListed: null })], { fresh, simulation: APPROVAL, ...changes });
  const decision = decideOasisRaid(input);
  expect(decision.reasons).toEqual(reasons);
  // The expectations below hold for an approved fight alone.
  if (reasons.length > 0) return;
  expect(decision).toMatchObject({ liveBlockers: [], target: { fresh: true }, estimate: { source: 'game' } });
});

// The first row lies on all the limits at once and passes, so each limit is inclusive. The row
// with its own unknown code lacks both loss and health after, yet the shared code appears once. A
// reward that can't be read raises nothing, unlike the safety figures.
test.each<[Partial<SimulatorGameReading>, string[]]>([
  [{ healthBefore: 60, margin: 1.5, lossPoints: 20, healthAfter: 40, rewardTotal: 2_000 }, []],
  [{ healthBefore: 59, margin: 1.49 }, ['HERO_LOW_HEALTH', 'OASIS_WIN_MARGIN']],
  [{ lossPoints: 21, healthAfter: 39 }, ['OASIS_LOSS_CAP', 'OASIS_HEALTH_AFTER']],
  [{ survived: false, healthAfter: null }, ['OASIS_HERO_DIES', 'HERO_SIM_RESULT_UNKNOWN']],
  [{ survived: null, margin: null }, ['HERO_SIM_RESULT_UNKNOWN', 'HERO_SIM_STRENGTH_UNKNOWN']],
  [{ lossPoints: null, healthAfter: null, unknownCode: 'HERO_SIM_NO_DAMAGE' }, ['HERO_SIM_NO_DAMAGE']],
  [{ rewardTotal: 1_999 }, ['OASIS_LOW_REWARD']],
  [{ rewardTotal: null }, []],
])('the game’s numbers %o raise %o', (changes, codes) => {
  const { reasons, preferenceReasons } = gameVerdict({ ...GAME, ...changes }, OASIS_SETTINGS);
  // Safety reasons come first, then preferences, as the rows expect them.
  expect([...reasons, ...preferenceReasons]).toEqual(codes);
});

// One difference in the horse or in the strength without items (8000 against the calculated 8100)
// is enough to refuse; a missing damage reduction is reported as unknown, not as different.
test.each([
  [{}, null],
  [{ horse: false }, 'HERO_INPUTS_DIFFER'],
  [{ strengthWithoutItems: 8_000 }, 'HERO_INPUTS_DIFFER'],
  [{ damageReduction: null }, 'HERO_INPUTS_UNKNOWN'],
])('the simulator’s own data %o make of its hero %s', (changes, code) => {
  const both = { health: 90, strengthPoints: 100, offPoints: 0, horse: true };
  const page = { ...both, fightingStrength: 8_350, damageReduction: 0, strengthWithoutItems: 8_100, ...changes };
  expect(simulatorModelHero({ ...both, strengthCalculated: 8_100, offBonusPercent: 0 }, page).code).toBe(code);
});

test('the map’s time of a raid counts only when it is one', () => {
  // The blanks around the text show that it is trimmed first.
  expect(parseLastRaidText(' 05.03.26, 12:00 ')).toBe(NOON);
  // A day that April does not have, an hour past 23 and a word for a date each give null instead
  // of rolling over to another time.
  expect(['31.04.26, 12:00', '05.03.26, 24:00', 'today, 12:00'].map(parseLastRaidText)).toEqual([null, null, null]);
});
