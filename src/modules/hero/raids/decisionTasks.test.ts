/*
 * Runs the decision task and the simulator task against a real store on disk and checks mainly
 * what they leave in its files. `openScene` binds both tasks to the same inputs; the hero's page,
 * the hover source, the village switch, the clock and the simulator are fakes. The tasks hand work
 * to each other through the store, so a test has to decide before it can simulate. A change passed
 * to one call doesn't carry over to the next.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { buildSafeDefaultVillage } from '../../villages/defaultVillage.ts';
import { ARMED } from '../adventures/adventures.fixture.ts';
import { createHeroCombat } from '../combat/heroCombat.ts';
import { BEARS, bearsAt, heroInputs, NO_DODGES } from '../decision/decision.fixture.ts';
import { type HoverTileSource, stopEvent } from '../map/tileSource.ts';
import { HOME, knowing, OASIS_SETTINGS } from '../oases/oases.fixture.ts';
import type { SimulatorResultReading } from '../simulator/result/resultReading.ts';
import type { SimulationResult, SimulatorHero } from '../simulator/simulationTypes.ts';
import { at, MINUTE, NOON, openTestStore, TIMING } from '../state/hero.fixture.ts';
import { runOasisDecisionTask } from './decisionTask.ts';
import type { DecisionTaskInputs } from './decisionTaskTypes.ts';
import { runSimulatorCheckTask, type SimulationTaskInputs } from './simulationTask.ts';

type Changes = Partial<DecisionTaskInputs & SimulationTaskInputs>;

/**
 * Four hours before noon, while the scene's clock stands at 12:02; the timing fixture counts that
 * as stale.
 */
const STALE = { observedAt: at(-4 * 60) };

/**
 * Null makes a source that can't hover. Any other code makes one that can, but stops with that
 * code at its first event, so no tile is ever renewed.
 */
function hovering(code: string | null): HoverTileSource {
  return {
    kind: 'hover',
    canHover: code !== null,
    async *describeTiles() {
      yield stopEvent(code ?? '');
    },
  };
}

/**
 * A run that broke off on the way to the simulator: no reading, nothing pressed and no simulate
 * click. A `navigationCode` also marks the navigation itself as failed.
 */
function refusal(reasonCode: string, navigationCode: string | null = null): SimulationResult {
  const presses = { combatTabClicked: false, raidClicked: false, natureClicked: false, heroClicked: false };
  return {
    ok: false,
    reasonCode,
    stage: 'navigation',
    reading: null,
    refusal: null,
    evidence: {
      stage: 'navigation',
      navigation: { ok: !navigationCode, code: navigationCode },
      pageError: null,
      form: { arrival: null, prepared: null, afterSimulate: null },
      lock: { leftMs: null, needMs: null },
      attacker: null,
      defender: null,
      simulatorHeroInputs: null,
      simulatorHero: null,
      simulatorContext: null,
      unknown: null,
      attackerToClear: null,
      actions: { ...presses, attackerCleared: [], defenderTyped: [], simulateClicks: 0 },
    },
  };
}

/** As the simulator's page shows him twice. */
const SIMULATED_HERO = { health: 90, strengthPoints: 100, offPoints: 0, horse: true };

/** The bears cost nine points of health. */
function fought(
  reading: Partial<SimulatorResultReading> = {},
  pageHero: Partial<SimulatorHero> = {},
): SimulationResult {
  // Borrows the evidence of a refusal for the many fields that don't matter here; the two views of
  // the hero are filled in below.
  const { evidence } = refusal('');
  const equipment = { offBonusCalculatedText: '0.0 %', equipmentSlots: null, equipmentSelected: null };
  // These agree with the rest of the result: 8_350 is also the attacker's strength in the reading,
  // and 8_100 the calculated strength of the inputs. `pageHero` is spread over only one of the two
  // views, which is how a test makes them differ.
  const ofItems = { fightingStrength: 8_350, damageReduction: 0, strengthWithoutItems: 8_100 };
  // Nothing is derived from anything else: 90 − 9 = 81 and 4 × 960 = 3_840 are written out. A test
  // that changes the loss must change the health afterwards too, as with 69 and 21.
  return {
    ok: true,
    reasonCode: null,
    stage: null,
    refusal: null,
    evidence: {
      ...evidence,
      simulatorHeroInputs: { ...SIMULATED_HERO, strengthCalculated: 8_100, ...equipment },
      simulatorHero: { ...SIMULATED_HERO, ...ofItems, ...pageHero },
    },
    reading: {
      movement: 'raid',
      heroHealthBefore: 90,
      heroHealthAfter: 81,
      heroHealthLoss: 9,
      heroSurvived: true,
      attackerStrength: 8_350,
      defenderStrength: 1_810,
      attackerTribe: 3,
      defenderTribe: 4,
      defenderInitial: BEARS,
      defenderKilled: { u37: 8 },
      defenderInitialTotal: 9,
      defenderKilledTotal: 8,
      attackerUnits: { initial: null, lost: null, wounded: null, result: null },
      rewardPerResource: { lumber: 960, clay: 960, iron: 960, crop: 960 },
      defenderLossFraction: 0.92,
      rewardTotal: 3_840,
      observedAt: at(2),
      ...reading,
    },
  };
}

/** With these icons in its top bar. */
function heroPageWith(...icons: string[]): DecisionTaskInputs['heroPage'] & SimulationTaskInputs['heroPage'] {
  // One link for each icon. No icons at all still means that the hero is present in the top bar.
  const statusLinks = icons.map((icon) => ({ href: null, icons: [icon] }));
  const evidence = { topBarHeroPresent: true, statusLinks, observedAtMs: NOON };
  // Opening the attributes rejects, so a test fails if a task opens the page although it was given
  // a read to use again.
  return {
    readTopBarHint: async () => ({ ok: true, code: null, reason: null, evidence }),
    openHeroAttributes: () => Promise.reject(new Error('The stored read is enough.')),
    leaveToResourceView: async () => ({ ok: true, reason: null, clicked: true }),
  };
}

/** Two minutes after his page was read. */
function openScene(readings = [2, 3, 4, 5].map((x) => bearsAt(x)), clicks = 0) {
  const files = openTestStore();
  // Ties the store's disposal to the running test, so every scene has its own files.
  onTestFinished(files[Symbol.dispose]);
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const { store } = files;
  // `clicks` is the number already counted when the scene opens.
  const { oasesState, discovery } = knowing(readings, { clicks });
  store.writeOases(oasesState);
  store.writeDiscovery(discovery);
  // Unless a test sets another result, the simulator refuses with a code that costs the candidate
  // but not the cycle.
  const runSimulation = vi.fn(async () => refusal('HERO_SIM_DEFENDER_MISMATCH'));
  // One object serves both tasks, so they share the store, the clock and the settings.
  const inputs: DecisionTaskInputs & SimulationTaskInputs = {
    store,
    runSimulation,
    mode: 'live',
    oasisSettings: OASIS_SETTINGS,
    combat: createHeroCombat(),
    readHeroWhenAway: false,
    reuseHero: { ...heroInputs(), heroRead: { attemptedAt: at(0) } },
    hoverSource: hovering('OASIS_TILES_DONE'),
    animalsStaleHours: TIMING.animalsStaleHours,
    villages: [{ ...buildSafeDefaultVillage(HOME.id, HOME.name), ...HOME }],
    heroPage: heroPageWith(),
    live: { gateInput: () => ARMED, sendStartBudgetMs: 90_000, timings: TIMING },
    autoDodge: () => ({ snapshot: NO_DODGES, windowMinutes: 15 }),
    activateHomeVillage: async () => true,
    shouldStop: () => null,
    // The clock stands still at two minutes past noon, while the hero's read is dated noon. A test
    // that needs time to pass brings its own `now`.
    now: () => NOON + 2 * MINUTE,
  };
  // Parses the file at each call, so it shows what was written and not what a task returned.
  const stored = () => JSON.parse(files.textOf('decision.json'));
  return {
    store,
    stored,
    runSimulation,
    decide: (changes: Changes = {}) => runOasisDecisionTask({ ...inputs, ...changes }),
    simulate: (changes: Changes = {}) => runSimulatorCheckTask({ ...inputs, ...changes }),
    // The x of each waiting candidate in order, or null when no cycle is open. The loops below
    // rely on that null to end.
    waiting: (): number[] | null => stored().preSend?.candidates.map(({ x }: { x: number }) => x) ?? null,
    clicks: () => JSON.parse(files.textOf('discovery.json')).clicks.count,
  };
}

describe('a decision', () => {
  test('leaves the best three to the simulator, for no longer than its read of the hero lasts', async () => {
    const { decide, stored, waiting } = openScene();
    expect(await decide()).toMatchObject({ code: 'HERO_DECISION_DONE', pageProven: false });
    // Four herds are known but only three fit into a cycle. The expiry is ten minutes after the
    // read at noon, not after the decision at 12:02.
    expect([waiting(), stored().preSend.expiresAt]).toEqual([[2, 3, 4], at(10)]);
    expect(stored().lastDecision.liveBlockers).toContain('HERO_SIM_NOT_APPROVED');
  });

  // The last case names no `planned`, which defaults to null: no cycle at all.
  test.each([
    { why: 'a hover that renews nothing leaves them out', code: 'OASIS_TILES_DONE', planned: [4], reasons: [] },
    { why: 'where nothing can hover they are ranked too', code: null, planned: [2, 3, 4], reasons: [] },
    {
      why: 'a hover that opens a dialog ends it',
      code: 'OASIS_HOVER_DIALOG_OPENED',
      reasons: ['OASIS_FRESHNESS_FAILED'],
    },
  ])('on stale counts: $why', async ({ code, planned = null, reasons }) => {
    // The herd at 4 is the best fresh one, so only the stale ones at 2 and 3 are targets. The one
    // at 5 ranks below it and isn't hovered.
    const { decide, waiting } = openScene([bearsAt(2, STALE), bearsAt(3, STALE), bearsAt(4), bearsAt(5, STALE)]);
    const { decision } = await decide({ hoverSource: hovering(code) });
    expect(decision).toMatchObject({ reasons, hoverRefresh: { targets: [{ x: 2 }, { x: 3 }] } });
    expect(waiting()).toEqual(planned);
  });

  test('gives every herd its turn, although each point of health that he regains makes a new fight', async () => {
    const herds = [2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12].map((x) => bearsAt(x));
    const { decide, simulate, stored, waiting, runSimulation } = openScene(herds);
    // A loss of 21 is too high, so each run ends in a rejection and no herd is ever approved.
    runSimulation.mockResolvedValue(fought({ heroHealthAfter: 69, heroHealthLoss: 21 }));
    // A moving clock, so that each rejection has a time of its own. Fifteen runs of one second
    // stay far within the life of a plan.
    let nowMs = NOON;
    const now = () => nowMs;
    const turns: unknown[] = [];
    for (const healthPercent of [90, 91, 92, 93, 94]) {
      // One more point of health makes a rejected fight a new one, so the herds at 2 to 4 could be
      // planned again at once. They have to wait behind those that haven't been tried.
      await decide({ now, reuseHero: { ...heroInputs({ healthPercent }), heroRead: { attemptedAt: at(0) } } });
      turns.push(waiting());
      // Runs the cycle to its end, one candidate for each call.
      while (waiting()) {
        nowMs += 1_000;
        await simulate({ now });
      }
    }
    expect(turns).toEqual([
      [2, 3, 4],
      [5, 6, 7],
      [8, 9, 10],
      [11, 12, 2],
      [3, 4, 5],
    ]);
    // Only ten of the eleven candidates are evaluated, and yet the herd at 12 had its turn.
    expect(stored().lastDecision.ranking).toMatchObject({ candidates: 11, evaluated: { length: 10 } });
  });

  // The fight costs 9 points and at least 89 must be left. From 97 he would keep 88, so the
  // rejection still counts and its herds go to the back. From 98 he would keep 89, which is
  // enough, and they lead again.
  test.each([
    { healthPercent: 97, planned: [5, 6, 2], why: 'while he would still be too weak after it' },
    { healthPercent: 98, planned: [2, 3, 4], why: 'no longer than that' },
  ])('puts a rejected fight last $why', async ({ healthPercent, planned }) => {
    const { decide, simulate, waiting, runSimulation } = openScene([2, 3, 4, 5, 6].map((x) => bearsAt(x)));
    const oasisSettings = { ...OASIS_SETTINGS, minHealthAfterPercent: 89 };
    runSimulation.mockResolvedValue(fought());
    // The first cycle takes the herds at 2, 3 and 4, and each is rejected at 90 − 9 = 81. Those at
    // 5 and 6 remain untried.
    await decide({ oasisSettings });
    while (waiting()) await simulate({ oasisSettings });
    await decide({ oasisSettings, reuseHero: { ...heroInputs({ healthPercent }), heroRead: { attemptedAt: at(0) } } });
    expect(waiting()).toEqual(planned);
  });

  test.each<[why: string, result: SimulationResult, planned: number[] | null]>([
    ['he may lose more now', fought({ heroHealthAfter: 69, heroHealthLoss: 21 }), [2]],
    ['but not if the simulator had another hero', fought({}, { strengthPoints: 99 }), null],
  ])('tries a rejected fight again when %s', async (_why, result, planned) => {
    const { decide, simulate, waiting, runSimulation } = openScene([bearsAt(2)]);
    runSimulation.mockResolvedValue(result);
    await decide();
    await simulate();
    await decide();
    // With nothing changed, the only herd isn't planned a second time.
    expect(waiting()).toBeNull();
    // The cap now equals the loss of 21, which lifts a rejection for the loss. A rejection for a
    // differing hero has nothing to do with the cap and stays.
    await decide({ oasisSettings: { ...OASIS_SETTINGS, maxPredictedLossPoints: 21 } });
    expect(waiting()).toEqual(planned);
  });
});

test('a decision on a dead hero, whose page names no home, keeps the one that is known', async () => {
  const { decide, stored } = openScene();
  await decide();
  const { home } = stored();
  await decide({
    reuseHero: { ...heroInputs({ status: 'unknown', homeMapId: null }), heroRead: { attemptedAt: at(1) } },
  });
  // The id is checked as well, since two missing homes would also be equal.
  expect([home.villageId, stored().home]).toEqual([HOME.id, home]);
});

describe('a run of the simulator', () => {
  // A single dodge under way is enough to close the window.
  const dodging = () => ({ snapshot: { ...NO_DODGES, executingCount: 1 }, windowMinutes: 15 });

  // The changes go to the simulator task alone, so each cycle is planned normally first. The
  // expiry case sits exactly on the plan's last minute, which shows that this moment already
  // counts as expired.
  test.each<[code: string, changes: Changes, clicks?: number]>([
    ['HERO_SIM_EXPIRED', { now: () => NOON + 10 * MINUTE }],
    ['OASIS_DISABLED', { shouldStop: () => 'OASIS_DISABLED' }],
    ['HERO_AUTODODGE_WINDOW', { autoDodge: dodging }],
    ['HERO_HOME_UNRESOLVED', { villages: [] }],
    ['HERO_SIM_BUDGET_DAY', {}, 499],
    ['HERO_AWAY_HINT', { heroPage: heroPageWith('heroRunning') }],
    ['HERO_SIM_VILLAGE_SWITCH_FAILED', { activateHomeVillage: async () => false }],
  ])('is not made, and its cycle ends: %s', async (code, changes, clicks) => {
    // `undefined` leaves the four default herds in place, so that only the click count changes.
    const { decide, simulate, stored, runSimulation } = openScene(undefined, clicks);
    await decide();
    expect(await simulate(changes)).toEqual({ code });
    expect(runSimulation).not.toHaveBeenCalled();
    // The cycle is closed and the decision turned into a no-go whose sole reason is the code, so
    // the next call doesn't meet the same plan again.
    expect(stored()).toMatchObject({ preSend: null, lastDecision: { verdict: 'no-go', reasons: [code] } });
  });

  test.each(['writeDecision', 'writeDiscovery'] as const)('is not made without its trace: %s', async (write) => {
    const { decide, simulate, store, runSimulation } = openScene();
    await decide();
    // Spreading makes a copy in which one write fails. The decision before it used the real store,
    // so there is a cycle to run.
    const diskFull = { ...store, [write]: () => ({ ok: false, error: 'hero-state-write-failed' }) };
    expect(await simulate({ store: diskFull })).toEqual({ code: 'OASIS_STATE_WRITE_FAILED' });
    // Both writes have to succeed before the simulator is touched; otherwise a run could happen
    // that no file knows of.
    expect(runSimulation).not.toHaveBeenCalled();
  });

  // An empty list of reasons stands for approval. The two hero cases have a fight within the
  // limits and fail only because the page's figures differ or are missing.
  test.each<[why: string, result: SimulationResult, reasons: string[], changes?: Changes]>([
    ['a fight within all limits', fought(), []],
    ['the same in a dry run', fought(), [], { mode: 'dry-run' }],
    ['one that is too costly', fought({ heroHealthAfter: 69, heroHealthLoss: 21 }), ['OASIS_LOSS_CAP']],
    ['one that brings too little', fought({ rewardTotal: 1_999 }), ['OASIS_PREFERENCE_SKIP']],
    ['a hero that the page shows otherwise', fought({}, { strengthPoints: 99 }), ['HERO_INPUTS_DIFFER']],
    ['a hero that the page does not show', fought({}, { damageReduction: null }), ['HERO_INPUTS_UNKNOWN']],
  ])('plans a send only in live mode, and for what it approves: %s', async (_why, result, reasons, changes = {}) => {
    const { decide, simulate, stored, runSimulation } = openScene([bearsAt(2)]);
    // The changes go to both tasks, so a dry run is one from the decision on.
    await decide(changes);
    runSimulation.mockResolvedValueOnce(result);
    const isApproved = reasons.length === 0;
    expect((await simulate(changes)).code).toBe(isApproved ? 'HERO_SIM_PASSED' : 'HERO_SIM_CYCLE_ENDED');
    // With a single herd the cycle is over after one run either way, so `preSend` is null for
    // approval and rejection alike.
    expect(stored()).toMatchObject({ preSend: null, lastDecision: { reasons, simulation: { approved: isApproved } } });
    // A dry run can be approved just the same, but leaves no pending send.
    const isPlanned = isApproved && changes.mode !== 'dry-run';
    // No longer than the read of the hero that the cycle began with.
    expect(stored().pendingSend).toEqual(isPlanned ? expect.objectContaining({ x: 2, expiresAt: at(10) }) : null);
  });

  test('gives its candidate back only after a yield, and ends its cycle on what all would meet', async () => {
    const { decide, simulate, stored, waiting, clicks, runSimulation } = openScene();
    await decide();
    runSimulation.mockResolvedValueOnce(refusal('OASIS_YIELDED'));
    // After a yield all three candidates still wait, but the click stays counted.
    expect([(await simulate()).code, waiting(), clicks()]).toEqual(['OASIS_YIELDED', [2, 3, 4], 1]);
    // The default refusal concerns this herd alone: the one at 2 is dropped and the next run takes
    // the one at 3.
    expect([(await simulate()).code, waiting(), clicks()]).toEqual(['HERO_SIM_NEXT_CANDIDATE', [3, 4], 2]);
    // A simulator that can't be opened would fail for each candidate, so the cycle ends although
    // the herd at 4 was never tried.
    runSimulation.mockResolvedValueOnce(refusal('HERO_SIM_SIMULATOR_NOT_OPENED', 'rally-point-slot-failed'));
    expect([(await simulate()).code, waiting()]).toEqual(['HERO_SIM_CYCLE_ENDED', null]);
    // The failed navigation adds a second, more precise reason to the refusal's own code.
    expect(stored().lastDecision.reasons).toEqual(['HERO_SIM_SIMULATOR_NOT_OPENED', 'HERO_SIM_NO_RALLY_POINT']);
    // The yield left no run behind: only the refused tries at 2 and 3 are recorded.
    expect(stored()).toMatchObject({ pendingSend: null, simulatorRuns: [{ x: 2 }, { x: 3 }] });
  });
});
