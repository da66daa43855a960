/*
 * These tests run the hero's raid code in a real browser against a practice world, in three
 * layers: the simulator alone, the send alone, and the task that takes a stored approval through
 * its checks to a send. Results are compared with the world's own ledger of presses and changes,
 * so a wrong report by the bot shows up. The tests share one browser, while each opens its own
 * world and tab. Within a test the steps share that world and its store, so their order matters.
 */
import type { Browser } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { activityFeed } from '../src/core/activityFeed.ts';
import { ARMED, NO_DODGE } from '../src/modules/hero/adventures/adventures.fixture.ts';
import { createHeroCombat } from '../src/modules/hero/combat/heroCombat.ts';
import { createHeroPageAdapter } from '../src/modules/hero/heroPage/heroPageAdapter.ts';
import { readHero } from '../src/modules/hero/heroPage/readHero.ts';
import { createFreshReadTileSource } from '../src/modules/hero/map/sources/tileSources.ts';
import { readFreshOasis } from '../src/modules/hero/oases/freshRead.ts';
import { readState } from '../src/modules/hero/oases/freshReadState.ts';
import { createOasisSendStep } from '../src/modules/hero/raids/sendStep.ts';
import { runOasisSendTask } from '../src/modules/hero/raids/sendTask.ts';
import type { LiveSendContext, SendTaskInputs } from '../src/modules/hero/raids/sendTaskTypes.ts';
import { type SendOptions, sendHeroToOasis } from '../src/modules/hero/send/sendHero.ts';
import { HERO_DEFAULTS } from '../src/modules/hero/settings/heroSettingsTypes.ts';
import { summarizeSimulatorEvidence } from '../src/modules/hero/simulator/evidenceSummary.ts';
import { runOasisSimulation } from '../src/modules/hero/simulator/simulatorRun.ts';
import { openTestStore, TIMING } from '../src/modules/hero/state/hero.fixture.ts';
import type { PendingSendRecord } from '../src/modules/hero/state/simulatorCycle.ts';
import { createOpenRallyPoint } from '../src/modules/navigation/rallyPoint.ts';
import { createVillageViews } from '../src/modules/navigation/villageViews.ts';
import { recoverFromBlockingDialogOverlay } from '../src/modules/pageSafety/blockingDialog.ts';
import { hitsShowDialogOverlay } from '../src/modules/pageSafety/gameDialogs.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { toIso } from '../src/utils/isoTime.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { installPageInputGate } from '../src/utils/pageInputGate.ts';
import type { Scenario } from '../world/scenario.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

const HOME = { id: '20001', name: 'Oakford', x: -12, y: 7 };
const OASIS = { x: -11, y: 10, mapId: 76_380 };
/**
 * The bot's side names the animals u35 and u37; the practice world calls the same ones t5 and t7.
 */
const ANIMALS = { u35: 10, u37: 9 };
/**
 * Compared with the world's record of a departure: a single t11 and no other troops.
 */
const HERO_ALONE = { kind: 'raid', village: 20001, to: { x: -11, y: 10 }, troops: { t11: 1 } };
/** A busy machine must not make a click or a read late. */
const PATIENT = { ...TIMING, adapterReadTimeoutMs: 15_000, adapterClickDeadlineMs: 20_000 };
/**
 * Ten minutes serve as the remaining time, as the life of an approval, and as the clock jump that
 * makes an approval expire.
 */
const HOLD_MS = 600_000;

const { clickVillageViewControl, navigateToVillageView } = createVillageViews({
  dialogs: { hitsShowDialogOverlay, recoverFromBlockingDialogOverlay },
  pageCover: { isPageCoverBlocking: () => false, reportPageCoverSuspect() {} },
});
const openRallyPoint = createOpenRallyPoint({
  session: { detectAuthRequired: async () => null },
  navigateToVillageView,
  // Presses once and passes the result on, without any repetition.
  pressUntilHeard: (_page, _address, press) => press(),
});

let browser: Browser;
let log: string[];

beforeAll(async () => {
  browser = await launchBrowser();
  // The pace outlives a single test, so it is set once here and put back to 1 when the tests are
  // over.
  setHumanPace(50);
});
afterAll(async () => {
  setHumanPace(1);
  await browser.close();
});
beforeEach(() => {
  log = [];
  // Only the first argument of a console call is kept. Tests look at the last entries of the log,
  // so an extra line at the end of a send would break them. Errors are not captured here.
  for (const level of ['log', 'warn', 'debug'] as const) {
    vi.spyOn(console, level).mockImplementation((line) => void log.push(line));
  }
});
afterEach(() => {
  vi.restoreAllMocks();
  // The gate is installed for the whole module, not for one page. A test that leaves a blocking
  // gate behind would stop the presses of the next one.
  installPageInputGate(null);
});

async function openGame(scenario: Scenario = {}) {
  // No attacks are on their way unless the scenario says otherwise, because its fields are spread
  // last.
  const world = createPracticeWorld({ scenario: { incoming: [], ...scenario } });
  const tab = await openSignedIn(browser, world);
  const page = asGamePage(tab);
  // Gathers the facts of the changes with this name, in the order of the ledger; the list is empty
  // when nothing of the kind happened.
  const facts = (name: string) => world.ledger.of('change').flatMap((line) => (line.change === name ? line.facts : []));
  return {
    world,
    tab,
    page,
    facts,
    // Counted by the world rather than taken from the send's result, so a press that the bot fails
    // to report is included.
    confirmPresses: () =>
      world.ledger.of('press').filter(({ element }) => element.includes('confirmSendTroops')).length,
    simulate: async (timings = PATIENT) =>
      summarizeSimulatorEvidence(
        await runOasisSimulation(page, {
          animals: ANIMALS,
          timings,
          openRallyPoint,
          shouldStop: () => null,
          remainingMs: () => HOLD_MS,
        }),
      ),
    /** From a page that shows nothing but the oasis's dialog. */
    async send(options: Partial<SendOptions> = {}) {
      // Loading the tile anew gives each send the same starting page, whatever the previous one
      // left open. The options are spread last, so a test can replace the target, the timings or a
      // callback.
      await tab.goto(`${world.worldUrl}/map/tile?x=${OASIS.x}&y=${OASIS.y}`);
      return sendHeroToOasis(page, {
        target: OASIS,
        expectedHomeVillageId: HOME.id,
        timings: PATIENT,
        shouldStop: () => null,
        recordIntent: () => null,
        ...options,
      });
    },
    [Symbol.asyncDispose]: () => tab.context().close(),
  };
}

describe('the simulator', () => {
  test('tells what the raid then costs, also against animals that are tougher than their figures', async () => {
    await using game = await openGame({ animalsDefence: 2, hero: { health: 100 } });
    const { reading, ...run } = await game.simulate();
    expect(run).toMatchObject({
      ok: true,
      unknown: {},
      attackerCleared: { t1: true, t3: true },
      attacker: { villageId: 20001 },
      simulatorHeroInputs: { health: 100, strengthPoints: 100, strengthCalculated: 8_100, offBonusPercent: 0 },
      simulatorHero: { health: 100, fightingStrength: 8_350, strengthWithoutItems: 8_100, horse: true },
    });
    // The hero fights with 8,350, which is his 8,100 without items plus 250.
    expect(reading).toMatchObject({ attackerStrength: 8_350, defenderStrength: 4_270, defenderInitial: ANIMALS });

    const sent = await game.send();
    expect(sent).toMatchObject({ outcome: 'sent', reasonCode: null, confirmClicked: true });
    // The world's clock moves by the travel time that the send itself reported, in seconds and
    // hence times 1,000. The result of state() is not used; the call brings the world up to date
    // before its ledger is read.
    game.world.advance((sent.outboundSeconds ?? 0) * 1_000);
    game.world.state();
    expect(game.facts('troops set out')[0]).toEqual({ ...HERO_ALONE, movement: expect.any(Number) });
    // The fight in the world must end as the simulator predicted, in the hero's health and in the
    // animals killed.
    expect(game.facts('raid fought')).toMatchObject([
      { heroHealth: { before: 100, after: reading?.heroHealthAfter }, killed: { t5: reading?.defenderKilled?.u35 } },
    ]);
    expect(game.world.ledger.of('press').every(({ trusted }) => trusted)).toBe(true);
  });

  test('finds its form behind the sub-tab, and reports a hero or a language that it cannot vouch for', async () => {
    await using game = await openGame();
    const { switches } = game.world;
    // The form is filled with 120 strength points while the hero has 100, and both figures are
    // reported. A health line in an unknown language leaves the loss null and names the reason,
    // yet the run still counts as ok.
    switches.set({ simulator: { opensOn: 'travelTimes', heroInputs: 'differing', healthLine: 'otherLanguage' } });
    expect(await game.simulate({ ...PATIENT, simulatorPageTimeoutMs: 2_000 })).toMatchObject({
      ok: true,
      actions: { combatTabClicked: true },
      reading: { heroHealthLoss: null },
      simulatorHeroInputs: { strengthPoints: 120 },
      simulatorHero: { strengthPoints: 100 },
      unknown: { heroHealthAfter: 'simulator-result-health-line-unrecognized-language-dependent' },
    });

    // A result that is on the page on arrival could not be told from the run's own, so the run
    // ends before it starts.
    switches.set({ simulator: { opensOn: 'combat', results: 'leftOver' } });
    expect(await game.simulate()).toMatchObject({ reasonCode: 'HERO_SIM_RESULT_ALREADY_SHOWN', stage: 'arrival' });

    const [home] = game.world.state().villages;
    // This edits the world's own village, leaving no building in that slot. It comes last, since
    // the simulator cannot be reached afterwards.
    Object.assign(home?.slots[38] ?? {}, { gid: 0, level: 0 });
    expect(await game.simulate()).toMatchObject({
      reasonCode: 'HERO_SIM_SIMULATOR_NOT_OPENED',
      navigation: { ok: false, code: 'rally-point-slot-failed' },
    });
  });
});

describe('the send', () => {
  // Gives the stop code at one numbered asking and null at the others. With 3, the first two
  // askings pass, the third stops, and a fourth would pass again, so a stop that is heard but not
  // obeyed would be noticed. The counter belongs to one send, so each case needs its own call.
  const stopAt = (asking: number) => {
    let asked = 0;
    return { shouldStop: () => (++asked === asking ? 'HERO_LIVE_MODE_OFF' : null) };
  };

  test('never reaches Confirm past a fault or a stop', async () => {
    await using game = await openGame();
    const { world, tab } = game;
    // The page is spoiled while the intent is being recorded, after the confirm page was reached
    // and before the press. Returning null lets the send go on, so it has to notice the fault by
    // itself.
    const beforeConfirm = (spoil: () => void) => ({
      recordIntent() {
        spoil();
        return null;
      },
    });
    const cover = () => installPageInputGate({ isBlocked: () => true });
    // The two strings run in the page, where an element with an id can be reached as a global of
    // that name. Without pointer events, the point over the button hits whatever lies behind it;
    // the clone puts a second button with the same id beside the first.
    const takeButton = () => void tab.evaluate("confirmSendTroops.style.pointerEvents = 'none'");
    const doubleButton = () => void tab.evaluate('confirmSendTroops.after(confirmSendTroops.cloneNode(true))');
    // Each case holds the end of the expected log line, the options for the send, and the switches
    // that make the world misbehave. The last four cases stop the send at its first, second, third
    // and fourth asking, and in each of them Confirm must still be untouched.
    const cases: [string, Partial<SendOptions>, StatePatch?][] = [
      ['refused: HERO_SEND_TARGET_INVALID', { target: { ...OASIS, mapId: 0 } }],
      ['refused: HERO_SEND_HOME_VILLAGE_INVALID', { expectedHomeVillageId: '' }],
      ['refused: HERO_SEND_TIMING_INVALID', { timings: { ...TIMING, typeDelayMs: [0, 100] } }],
      ['refused: HERO_SEND_RAID_LINK_TARGET_MISMATCH', {}, { tileDialog: { tile: 'otherInLink' } }],
      ['refused: HERO_SEND_CLICK_DEADLINE', { timings: { ...PATIENT, adapterClickDeadlineMs: 1 } }],
      [
        'refused: HERO_SEND_FORM_NOT_REACHED | page /build.php?gid=16&tt=2&eventType=4 dialog 0 form 0 table 0',
        { timings: { ...PATIENT, sendFormTimeoutMs: 3_000 } },
        { building: { page: 'missing' } },
      ],
      ['refused: HERO_SEND_FORM_PREFILLED', {}, { rallyPoint: { sendForm: 'prefilled' } }],
      ['refused: HERO_SEND_ACTIVE_VILLAGE_MISMATCH', { expectedHomeVillageId: '20002' }],
      [
        'refused: HERO_SEND_CONFIRM_NOT_REACHED',
        { timings: { ...PATIENT, confirmPageTimeoutMs: 1_000 } },
        { rallyPoint: { sending: 'refused' } },
      ],
      ['refused: HERO_SEND_CONFIRM_NOT_HERO_ONLY', {}, { rallyPoint: { confirmedTroops: 'extra' } }],
      ['refused: DISK_FULL', { recordIntent: () => 'DISK_FULL' }],
      ['refused: HERO_SEND_CONFIRM_POINT_NOT_ON_TARGET', beforeConfirm(takeButton)],
      ['refused: HERO_SEND_CONFIRM_PAGE_COVERED', beforeConfirm(cover)],
      ['refused: HERO_SEND_CONFIRM_BUTTON_NOT_UNIQUE', beforeConfirm(doubleButton)],
      ...[1, 2, 3, 4].map((asking): [string, Partial<SendOptions>] => [
        'aborted-before-confirm: HERO_LIVE_MODE_OFF',
        stopAt(asking),
      ]),
    ];
    for (const [line, options, states = {}] of cases) {
      // Switches keep their position from one case to the next, so the normal ones are set first
      // and the case's own after them. The gate is lifted for the same reason: the covered case
      // would otherwise block the cases that follow it.
      world.switches.set({
        tileDialog: { tile: 'pressed' },
        building: { page: 'ready' },
        rallyPoint: { sendForm: 'empty', sending: 'accepted', confirmedTroops: 'asEntered' },
      });
      world.switches.set(states);
      installPageInputGate(null);
      expect(await game.send(options)).toMatchObject({ confirmClicked: false, outboundSeconds: null });
      expect(log.at(-1)).toBe(`🦸 HERO | send ${line}`);
    }

    // Empties a field as soon as something is entered. The script runs on each later page load in
    // this tab, which is why this check comes after the table.
    await tab.addInitScript("addEventListener('input', ({ target }) => { target.value = '' })");
    expect(await game.send()).toMatchObject({ reasonCode: 'HERO_SEND_HERO_ENTRY_UNPROVEN' });
    // Covers the whole test: no case above may have pressed Confirm or sent troops.
    expect([game.confirmPresses(), game.facts('troops set out')]).toEqual([0, []]);
  });

  test('is unverified, and not pressed again, when the game drops it or the press breaks off', async () => {
    await using game = await openGame();
    // The world receives the press but does nothing with it. The send cannot know that, so it
    // reports unverified with the travel time it had read, and does not try again.
    game.world.switches.set({ rallyPoint: { confirming: 'ignored' } });
    const unverified = { outcome: 'sent-unverified', confirmClicked: true, outboundSeconds: expect.any(Number) };
    expect(await game.send()).toMatchObject({ ...unverified, reasonCode: 'HERO_SEND_POST_CONFIRM_UNVERIFIED' });

    game.world.switches.set({ rallyPoint: { confirming: 'quick' } });
    // Taken before the spy replaces the method, so that the button is really released before the
    // error is thrown. The world therefore gets a full press while the bot sees a failure.
    const release = game.tab.mouse.up.bind(game.tab.mouse);
    const recordIntent = () => {
      // Set up only when the intent is recorded, so that the earlier presses of this send are
      // released normally and the failure falls on Confirm.
      vi.spyOn(game.tab.mouse, 'up').mockImplementationOnce(() =>
        release().then(() => Promise.reject(new Error('gone'))),
      );
      return null;
    };
    expect(await game.send({ recordIntent })).toMatchObject({
      ...unverified,
      reasonCode: 'HERO_SEND_CONFIRM_CLICK_FAILED',
    });
    expect(await game.send()).toMatchObject({ outcome: 'refused', reasonCode: 'HERO_NOT_IN_VILLAGE' });
    // Two presses, the ignored one and the broken one, and a single departure. The third send was
    // refused because the hero was already away.
    expect([game.confirmPresses(), game.facts('troops set out')]).toMatchObject([2, [HERO_ALONE]]);
  });
});

describe('the send task', () => {
  /** A game whose oasis is known, and a way to run the task on an approval of its raid. */
  async function openApproved() {
    const game = await openGame();
    const { page } = game;
    const files = openTestStore();
    const { store } = files;
    // Reads the store again at each call, so it shows what has been written up to that moment. An
    // unreadable state fails the test.
    const stored = () => readState(store) ?? expect.unreachable();
    const heroPage = createHeroPageAdapter(page, { timings: TIMING, clickVillageViewControl });
    const tools = {
      heroPage,
      store,
      villages: [HOME],
      shouldStop: () => null,
      tileSource: createFreshReadTileSource(page, TIMING),
      oasisSettings: HERO_DEFAULTS.features.oases,
    };
    // The hero and the oasis are read through the real page code first. The approval below reuses
    // this reading of the hero, and the task needs the oasis to be known in the store.
    const hero = await readHero(tools);
    if (hero.kind !== 'read') throw new Error('The hero was not read.');
    await readFreshOasis({ ...tools, home: HOME, target: OASIS, state: stored() });

    const decidedAt = toIso(Date.now());
    const expiresAt = toIso(Date.now() + HOLD_MS);
    // The figures agree with each other: 8,350 / 2,140 is about 3.9, and 90 - 11 leaves 79.
    const numbers = { attack: 8_350, defence: 2_140, margin: 3.9, healthBefore: 90, lossPoints: 11, healthAfter: 79 };
    const pending: PendingSendRecord = {
      ...OASIS,
      decidedAt,
      expiresAt,
      homeVillageId: HOME.id,
      hero: { heroState: hero.heroState, heroDetails: hero.heroDetails },
      simulation: {
        cycleId: decidedAt,
        simulatedAt: decidedAt,
        expiresAt,
        mapId: OASIS.mapId,
        animals: ANIMALS,
        game: { ...numbers, survived: true, kills: null, rewardTotal: 6_720, unknownCode: null },
        heroInputs: null,
        runsUsed: 1,
        resimulated: false,
        model: null,
      },
    };
    // Fields of live and pending are merged one by one into the defaults, while the other inputs
    // are replaced whole.
    type Changes = Partial<Omit<SendTaskInputs, 'live'>> & {
      live?: Partial<LiveSendContext>;
      pending?: Partial<PendingSendRecord>;
    };
    return {
      ...game,
      store,
      stored,
      pending,
      run(changes: Changes = {}) {
        // The approval is written anew for each run, because most endings of the task use it up.
        // The rest of the state stays, so raids and sightings from earlier runs still count. This
        // goes through the real store even when the task is handed one that fails.
        store.writeDecision({
          ...stored().decisionState,
          preSend: null,
          pendingSend: { ...pending, ...changes.pending },
        });
        return runOasisSendTask({
          ...tools,
          mode: 'live',
          combat: createHeroCombat(),
          autoDodge: () => NO_DODGE,
          activateHomeVillage: async () => true,
          ...changes,
          live: {
            sendStep: createOasisSendStep({ page }),
            timings: PATIENT,
            sendShouldStop: () => null,
            // One send a day, so a single counted raid is enough to reach the cap.
            gateInput: () => ({ ...ARMED, maxSendsPerDay: 1 }),
            remainingMs: () => HOLD_MS,
            ...changes.live,
          },
        });
      },
      async [Symbol.asyncDispose]() {
        // The page is closed before the store it writes to. This method replaces the one spread in
        // from the game, so it has to close both.
        await game[Symbol.asyncDispose]();
        files[Symbol.dispose]();
      },
    };
  }

  // The journal is shared by the tests in this module, so they tell their entries apart by kind.
  const activity = (kind: string) => activityFeed.getActivityJournal().events.filter((event) => event.kind === kind);
  // Other blockers may stand beside the named one.
  const notAllowed = (blocker: string) => ({
    code: 'HERO_SEND_NOT_ALLOWED',
    blockers: expect.arrayContaining([blocker]),
  });
  // A failed write is a returned value, not a thrown error, so the task has to look at the result.
  const DISK_FULL = { ok: false, error: 'hero-state-write-failed' } as const;

  test('stores the raid before Confirm, presses nothing when it cannot, and counts it once', async () => {
    await using game = await openApproved();
    const { store, stored, tab } = game;
    // The raid cannot be stored, so the send is refused. Afterwards the page is back on the
    // resource view.
    expect(await game.run({ store: { ...store, appendRun: () => DISK_FULL } })).toMatchObject({
      send: { outcome: 'refused', reasonCode: 'OASIS_STATE_WRITE_FAILED' },
    });
    expect(tab.url()).toContain('dorf1.php');

    // The stop begins once the raid is on disk, so it falls between storing and pressing. The
    // stored raid then becomes aborted without a sending time, and the approval is kept for
    // another try.
    const sendShouldStop = () => (stored().runs.length > 0 ? 'OASIS_YIELDED' : null);
    expect(await game.run({ live: { sendShouldStop } })).toMatchObject({ code: 'OASIS_YIELDED' });
    expect(stored()).toMatchObject({
      runs: [{ outcome: 'aborted', sentAt: null, verified: null }],
      decisionState: { pendingSend: game.pending },
    });
    // The clock jumps ten minutes once a second raid is stored. The first is left from the stop
    // above, so the jump falls after this run's own record. The approval was made to last ten
    // minutes from an earlier moment, so it has expired by then.
    const asleepOnTheWay = { now: () => Date.now() + (stored().runs.length > 1 ? HOLD_MS : 0) };
    expect(await game.run(asleepOnTheWay)).toMatchObject({ send: { reasonCode: 'HERO_SEND_EXPIRED' } });
    expect(game.confirmPresses()).toBe(0);

    // Takes a copy of the stored state at the moment the world lets the hero leave. By then the
    // raid must already count as sent, still unverified, and the approval must be gone, so that a
    // break at this point could not lead to a second send.
    let onDiskAsHeLeaves: unknown;
    game.world.ledger.onEntry((line) => {
      if (line.kind === 'change' && line.change === 'troops set out') onDiskAsHeLeaves = stored();
    });
    expect(await game.run()).toMatchObject({ code: 'HERO_SEND_DONE', send: { outcome: 'sent' } });
    const raid = { ...OASIS, outcome: 'sent', sentAt: expect.any(String), outboundSeconds: expect.any(Number) };
    expect(onDiskAsHeLeaves).toMatchObject({
      runs: [{ outcome: 'aborted' }, { outcome: 'aborted' }, { ...raid, verified: false }],
      decisionState: { pendingSend: null },
    });
    // Still three records: the result completes the one written before the press instead of adding
    // another.
    expect(stored()).toMatchObject({
      runs: [
        { outcome: 'aborted' },
        { outcome: 'aborted' },
        { ...raid, verified: true, reasonCode: null, predicted: { source: 'game' } },
      ],
      decisionState: { lastSend: { ...OASIS, code: 'HERO_SEND_DONE', outcome: 'sent' } },
    });
    // The loss of 11 and the reward of 6720 come from the approval's simulation.
    expect(log.at(-2)).toMatch(
      /SENT \(-11\|10\) \| outbound \d+ s \| arrival [\d:]+ \| estimate: loss 11 pts, reward 6720$/,
    );
    expect(activity('oasisSent')).toMatchObject([{ villageId: HOME.id, params: { x: -11, y: 10 } }]);

    // The two aborted raids did not use up the day's single send, but the one that left did.
    expect(await game.run()).toEqual(notAllowed('HERO_DAILY_CAP'));
    expect([game.confirmPresses(), game.facts('troops set out')]).toMatchObject([1, [HERO_ALONE]]);
  });

  test('sends nobody when anything has changed since the approval', async () => {
    await using game = await openApproved();
    const { stored, pending, world, tab } = game;
    // Reading the hero while the game was opened may have pressed something already, so only the
    // difference counts.
    const pressesBefore = world.ledger.of('press').length;
    // These endings come before any press. The approval is used up each time, and its result is
    // stored as the last send. In the second case x no longer belongs to the known oasis, although
    // the mapId is unchanged.
    const untouched: [Parameters<typeof game.run>[0], object][] = [
      [{ pending: { expiresAt: pending.decidedAt } }, { code: 'HERO_SEND_EXPIRED' }],
      [{ pending: { x: -12 } }, notAllowed('HERO_SEND_TARGET_UNKNOWN')],
      [{ villages: [] }, notAllowed('HERO_HOME_UNRESOLVED')],
      [{ live: { remainingMs: () => 48_000 } }, notAllowed('LIVE_BUDGET_SHORT')],
      [{ shouldStop: () => 'OASIS_DISABLED' }, { code: 'OASIS_DISABLED' }],
      [{ activateHomeVillage: async () => false }, { code: 'HERO_SEND_VILLAGE_SWITCH_FAILED' }],
    ];
    for (const [changes, result] of untouched) {
      expect(await game.run(changes)).toEqual(result);
      expect(stored().decisionState).toMatchObject({ pendingSend: null, lastSend: result });
    }
    // When the decision cannot be written, the approval cannot be taken off the disk, so the task
    // ends without a press instead of risking a second use.
    expect(await game.run({ store: { ...game.store, writeDecision: () => DISK_FULL } })).toEqual({
      code: 'OASIS_STATE_WRITE_FAILED',
    });
    expect(world.ledger.of('press')).toHaveLength(pressesBefore);

    const inspection = { live: { sendShouldStop: () => 'HERO_LIVE_INSPECTION' } };
    expect(await game.run(inspection)).toEqual(notAllowed('HERO_LIVE_INSPECTION'));
    expect(await tab.locator('#tileDetails').count()).toBe(0);
    const seenAt = () => stored().oasesState.oases[OASIS.mapId]?.lastCheckedAt;
    const lastSeenAt = seenAt();
    // The gate is armed until the oasis has been looked at again, which changes lastCheckedAt, and
    // then names another server. The first check therefore passes, and only a check repeated after
    // the fresh look can refuse. The tile's dialog must be gone afterwards.
    const disarmedOnceSeen = () => ({
      ...ARMED,
      maxSendsPerDay: 1,
      armedServerKey: seenAt() === lastSeenAt ? ARMED.serverKey : 'ts2',
    });
    expect(await game.run({ live: { gateInput: disarmedOnceSeen } })).toEqual(notAllowed('HERO_LIVE_OTHER_SERVER'));
    expect(await tab.locator('#tileDetails').count()).toBe(0);
    // The approval predicts a loss of 11 points, one above this cap.
    const oasisSettings = { ...HERO_DEFAULTS.features.oases, maxPredictedLossPoints: 10 };
    expect(await game.run({ oasisSettings })).toEqual(notAllowed('OASIS_LOSS_CAP'));

    const oasis = world.state().tiles.find(({ x, y }) => x === OASIS.x && y === OASIS.y);
    // One animal more than the 10 that were simulated makes the approval's figures out of date.
    Object.assign(oasis ?? {}, { animals: { t5: 11, t7: 9 } });
    expect(await game.run()).toMatchObject({ code: 'HERO_SIM_ANIMALS_CHANGED' });
    // The changed oasis is kept for one new simulation, with the new animals and the run already
    // used. The expiry stays that of the first approval, so a new simulation does not prolong it.
    expect(stored().decisionState.preSend).toMatchObject({
      runsUsed: 1,
      resimulated: true,
      expiresAt: pending.expiresAt,
      candidates: [{ ...OASIS, animals: { u35: 11, u37: 9 } }],
    });
    // After a repeated simulation, a further change ends the matter: nothing is kept for a third.
    const again = { pending: { simulation: { ...pending.simulation, resimulated: true } } };
    expect(await game.run(again)).toMatchObject({ code: 'HERO_SIM_ANIMALS_CHANGED', preSend: null });
    // Sorted, because the order does not matter here. The two endings with changed animals leave
    // only one entry between them.
    expect(
      activity('oasisSkipped')
        .map(({ params }) => params.heroReason)
        .sort(),
    ).toEqual(['HERO_SIM_ANIMALS_CHANGED', 'OASIS_LOSS_CAP']);
    expect([stored().runs, game.confirmPresses()]).toEqual([[], 0]);
  });

  test('counts a send of which nothing is known, and says when its page could not be left', async () => {
    await using game = await openApproved();
    // The send breaks with an error that does not tell whether Confirm was pressed. The raid is
    // therefore stored as sent but unverified, so the hero is not sent again on the assumption
    // that he stayed. The failure to leave the page decides the task's code, while the send's own
    // reason stays with the stored raid.
    const sendStep = createOasisSendStep({ page: game.page, sendHero: () => Promise.reject(new Error('broken')) });
    const heroPage = { leaveToResourceView: () => Promise.reject(new Error('stuck')) };
    expect(await game.run({ heroPage, live: { sendStep } })).toMatchObject({
      code: 'HERO_LEAVE_FAILED',
      leaveFailed: true,
    });
    expect(game.stored().runs).toMatchObject([
      { outcome: 'sent', verified: false, reasonCode: 'HERO_SEND_PAGE_ERROR' },
    ]);
  });
});
