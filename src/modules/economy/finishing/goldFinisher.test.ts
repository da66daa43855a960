/*
 * Runs the gold finisher with its real decision and press rules against a faked page, ledger,
 * journal and settings. One mutable game object stands behind the fakes, so a fact changed there
 * is seen by every later read, rule check and charge. The starting state allows a finish with
 * nothing to spare; a test spoils something, before the visit or in the middle of the press, and
 * then looks at the returned step, the village's row, the gold counted and the last journal entry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { GoldSpendInput } from '../../gold/goldSpendJournal.ts';
import type { BuildPressEvidence } from '../executor/buildButtonPress.ts';
import { ACTUAL_QUEUE_CORRELATION_EVIDENCE_CODE as CORRELATED } from '../tasks/storedCorrelations.ts';
import { emptyEnvelope } from '../tasks/taskEnvelope.ts';
import { attemptOf, field, metaOf, NOW, SCOPE, taskOf } from '../tasks/tasks.fixture.ts';
import { gameQueueOf } from '../village/snapshots.fixture.ts';
import type { FinishingPage, VillageSight } from './finishingPage.ts';
import { createGoldFinisher } from './goldFinisher.ts';
import { BUILD_GOLD_SETTINGS_DEFAULTS, type FinishWithGoldSettings } from './goldSettings.ts';

type Game = ReturnType<typeof setUp>['game'];

const PRESSED: BuildPressEvidence = { moved: true, dispatchAttempted: true, dispatchConfirmed: true, errorPhase: null };
/**
 * The hand moved but no click was dispatched, which the press code takes as proof that the game
 * got nothing.
 */
const UNPRESSED = { ...PRESSED, dispatchAttempted: false, dispatchConfirmed: false };
const ON = { ...BUILD_GOLD_SETTINGS_DEFAULTS, enabled: true };

/**
 * One number serves as event id, queue entry id and target level, so order 1 is a Cranny to level
 * 1.
 */
const queueOf = (...ids: number[]) =>
  gameQueueOf(...ids.map((id) => ({ eventId: id, queueEntryId: `${id}`, buildingName: 'Cranny', targetLevel: id })));

/** A game in which everything allows a finish: two orders, the first a marked task's, and just enough gold. */
function setUp() {
  // A balance of 22 less the price of 2 is just the default reserve of 20, and the 48 spent below
  // plus 2 is just the default cap of 50.
  const sight: VillageSight = {
    tribeId: 3,
    plusActive: true,
    balance: 22,
    isExpectedVillage: true,
    queue: queueOf(1, 2),
  };
  const game: VillageSight & {
    settings: FinishWithGoldSettings | null;
    spent: number | null;
    /**
     * The queue entry that the stored task is tied to; null leaves the task without a mark.
     */
    provenEntryId: string | null;
    isExecutor: boolean;
    isWorking: boolean;
  } = { ...sight, settings: ON, spent: 48, provenEntryId: '1', isExecutor: true, isWorking: true };
  // The hook runs after the charge and before the rules are asked for the last time, which is
  // where a test can change the game under the press.
  const hand = { atThePress: () => {}, presses: 0, closings: 0 };
  const page: FinishingPage = {
    // A copy, so that a sight already taken keeps its values when the game changes.
    read: async () => ({ ...game }),
    // One look instead of polling, so a queue that never finishes fails at once.
    awaitSight: () => page.read(),
    reachQueueView: async () => true,
    openDialog: async () => null,
    closeDialog: async () => (hand.closings += 1),
    // Always lists orders 1 and 2, so it agrees only with the queue of the starting state.
    readDialog: async () => ({
      dialogCount: 1,
      sectionCount: 1,
      buildingSectionCount: 1,
      prices: ['2'],
      confirmable: [true],
      orders: [1, 2].map((level) => ({ name: 'Cranny', level: `Level ${level}` })),
    }),
    async confirm(isStillRight) {
      hand.atThePress();
      // Asking before acting is the contract of the real confirm; a no must leave the queue and
      // the count of presses alone.
      if (!(await isStillRight())) return UNPRESSED;
      hand.presses += 1;
      // The emptied queue is what proves the finish, as the evidence of the click alone doesn't.
      game.queue = queueOf();
      return PRESSED;
    },
  };
  const journal: GoldSpendInput[] = [];
  const write = (input: GoldSpendInput) => {
    // Each write replaces the one before, so tests see the last word on a press. The failure
    // reported below must not keep a finish from succeeding.
    journal[0] = input;
    return { ok: false, code: 'write-failed' } as const;
  };
  const finisher = createGoldFinisher({
    loadBuildGoldSettings: () =>
      game.settings
        ? { ok: true, settings: game.settings, source: 'stored' }
        : { ok: false, settings: null, error: 'build-gold-settings-invalid' },
    ledger: {
      getSpentToday: () => game.spent,
      // Never refuses a charge, so a daily-cap refusal in these tests comes from the decision
      // rules.
      chargeGoldSpend(amount) {
        game.spent = (game.spent ?? 0) + amount;
        return { ok: true, dayKey: '', amount, spentToday: game.spent };
      },
      giveBack({ amount }) {
        game.spent = (game.spent ?? 0) - amount;
        return true;
      },
    },
    journal: { appendGoldSpendJournalEntry: write },
    taskStore: { loadScopedQueue: () => ({ state: 'loaded', envelope: envelopeOf(game.provenEntryId), revision: 1 }) },
    onPage: () => page,
    getSeenQueue: () => null,
    isBuildWorkingIn: () => game.isWorking,
    isExecutorHeld: () => game.isExecutor,
    readConfigVillageName: () => null,
  });
  const unused: Partial<GamePage> = {};
  const visit = ({ mustStop = false, canSecondOrderCome = true } = {}) =>
    finisher.finishWithGold(unused as GamePage, SCOPE, { mustStop: () => mustStop, canSecondOrderCome });
  return { game, hand, page, journal, visit, standing: () => finisher.getBuildGoldFinishDecisions()[0] };
}

function envelopeOf(queueEntryId: string | null) {
  // Slot, building and level repeat those of the task below, so that evidence and task speak of
  // the same field.
  const place = { slotId: 5, buildingKey: 'clayPit', attemptedTargetLevel: 1 };
  const evidenceRefs = queueEntryId ? [{ code: CORRELATED, details: { ...place, queueEntryId } }] : [];
  const attempt = attemptOf('observed-pending', { evidenceRefs });
  const taskMeta = { task: metaOf([attempt], { finishWithGold: true }) };
  return { ...emptyEnvelope(SCOPE), tasks: [taskOf('task', field(5, 'clayPit', 1))], taskMeta };
}

/**
 * Each row spoils one fact and serves two tests, before the dialog and at the very press. The cap
 * of 49 refuses in both: at the press 50 is counted, but the press's own 2 are left out, and 48 +
 * 2 is still over 49.
 */
const RULES: [reason: string, change: Partial<Game>][] = [
  ['settings-unknown', { settings: null }],
  ['disabled', { settings: BUILD_GOLD_SETTINGS_DEFAULTS }],
  ['tribe-unknown', { tribeId: null }],
  ['roman-not-supported', { tribeId: 1 }],
  ['plus-unknown', { plusActive: null }],
  ['plus-required', { plusActive: false }],
  ['no-marked-entry', { provenEntryId: null }],
  ['no-marked-entry', { provenEntryId: '9' }],
  ['gold-balance-unknown', { balance: null }],
  ['reserve', { balance: 21 }],
  ['daily-cap', { settings: { ...ON, dailyCapGold: 49 } }],
];

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));
afterEach(() => void vi.useRealTimers());

test('the reserve and the cap may be reached exactly, and the finish stays the news of an empty queue', async () => {
  const { game, hand, visit, standing } = setUp();
  // Giving way comes after the decision and before the charge, so the next visit still starts from
  // 48.
  expect([await visit({ mustStop: true }), hand.presses]).toEqual([{ next: 'give-way' }, 0]);
  expect([await visit(), game.spent]).toEqual([{ next: 'build-on' }, 50]);
  // This visit finds the queue emptied by the one before; its row has a new reason but keeps the
  // finished press.
  await visit();
  expect(standing()).toMatchObject({ reason: 'queue-empty', press: { outcome: 'done' } });
});

// The two queue rows appear only here because at the press a changed queue is refused as
// queue-changed before the rules are asked.
test.each<(typeof RULES)[number]>([
  ...RULES,
  ['spent-today-unknown', { spent: null }],
  ['queue-unknown', { queue: { ...queueOf(1, 2), complete: false } }],
  ['queue-over-limit', { queue: queueOf(1, 2, 3) }],
])('%s keeps the dialog shut', async (reason, change) => {
  const { game, journal, visit, standing } = setUp();
  Object.assign(game, change);
  await visit();
  expect([standing(), journal]).toMatchObject([{ decision: 'skip', reason, press: null }, []]);
});

test('what is said of a village follows the switch at once', async () => {
  const { game, visit, standing } = setUp();
  game.queue = queueOf();
  await visit();
  expect(standing()?.reason).toBe('queue-empty');
  game.settings = BUILD_GOLD_SETTINGS_DEFAULTS;
  // No visit has happened since the switch was turned off, so the old row is only shown as
  // disabled.
  expect(standing()?.reason).toBe('disabled');
  await visit();
  game.settings = ON;
  // The last visit stored a disabled row, which says nothing once the switch is on again; the
  // village is left out until its next visit.
  expect(standing()).toBeUndefined();
});

test.each([
  { canSecondOrderCome: true, decision: 'wait' },
  { canSecondOrderCome: false, decision: 'finish' },
])('a single order waits only for a second one that can come: $canSecondOrderCome', async ({ decision, ...end }) => {
  // Only the date is faked and it stands still, so promises run as usual and the 30 minutes of the
  // default wait don't pass.
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ['Date'] });
  const { game, visit, standing } = setUp();
  game.queue = queueOf(1);
  await visit(end);
  // Looks at the decision alone, as the dialog still lists two orders and the press may end either
  // way.
  expect(standing()?.decision).toBe(decision);
});

test('a day that has spent its gold leaves the rest to the next one', async () => {
  vi.useFakeTimers({ now: new Date(2030, 4, 14, 17, 5) });
  const { game, visit } = setUp();
  game.spent = 50;
  // 50 + 2 is over the cap, and the count starts anew at local midnight, so the expected time is
  // built in local time too.
  expect(await visit()).toEqual({ next: 'leave', waitUntil: new Date(2030, 4, 15).toISOString() });
});

// The last two rows cover both ways a queue can change: an order has gone, or the same orders are
// there but one countdown has reached zero.
test.each<(typeof RULES)[number]>([
  ...RULES,
  ['executor-not-held', { isExecutor: false }],
  ['disabled', { isWorking: false }],
  ['village-mismatch', { isExpectedVillage: false }],
  ['queue-changed', { queue: queueOf(2) }],
  ['queue-changed', { queue: gameQueueOf({ eventId: 1, remainingSeconds: 0 }, { eventId: 2 }) }],
])('%s at the very press gives the gold back and closes the dialog', async (reason, change) => {
  const { game, hand, journal, visit } = setUp();
  // The charge has already raised 48 to 50 here. A failed expectation is caught by the press code
  // as a fault, keeps the 2 gold counted and so shows up in the checks below.
  hand.atThePress = () => {
    expect(game.spent).toBe(50);
    Object.assign(game, change);
  };
  await visit();
  expect([game.spent, hand, journal]).toMatchObject([
    48,
    { presses: 0, closings: 1 },
    [{ gold: 0, outcome: 'not-spent', reason }],
  ]);
});

const fail = () => Promise.reject(new Error('The page is gone.'));

// The gold column turns on whether the click may have reached the game: 0 when it surely didn't, 2
// as soon as that is open.
test.each<[outcome: string, reason: string, gold: number, fault: Partial<FinishingPage>]>([
  ['not-spent', 'queue-view-unreachable', 0, { reachQueueView: async () => false }],
  ['not-spent', 'finish-now-click-failed', 0, { openDialog: async () => 'finish-now-click-failed' }],
  ['not-spent', 'press-failed', 0, { readDialog: fail }],
  ['not-spent', 'use-click-failed', 0, { confirm: async () => UNPRESSED }],
  ['use-click-failed', 'use-click-failed', 2, { confirm: async () => ({ ...PRESSED, dispatchConfirmed: false }) }],
  ['outcome-not-proven', 'press-failed-after-charge', 2, { confirm: fail }],
  ['outcome-not-proven', 'queue-not-finished-in-time', 2, { confirm: async () => PRESSED }],
])('%s: %s counts %i gold, however often the village is visited', async (outcome, reason, gold, fault) => {
  const { game, page, journal, visit } = setUp();
  // Leaves plenty of room under the cap, so a second charge on the second visit would show as 4
  // and not be hidden by a daily-cap refusal.
  game.spent = 0;
  Object.assign(page, fault);
  expect(await visit()).toEqual({ next: 'leave', failure: reason });
  await visit();
  expect([game.spent, journal]).toMatchObject([gold, [{ outcome, reason, gold }]]);
});
