/*
 * Drives the market runtime through whole cycles with fakes for the page, the lock, the form and
 * the clock, while config, data hub and decision logic are real. market() builds a scene whose
 * fields the fakes read at each call, so a test changes the world by assigning to the scene, even
 * in the middle of a send. cycle moves the clock and runs one cycle to its end; dueCycle runs two,
 * as a need is first noticed and acted on later. The tests then look at the journal, visits,
 * presses, alerts and log lines.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import { NEVER_RESERVED } from '../../../core/collaborators.fixture.ts';
import { createPageReservationGate } from '../../../core/reservationGate.ts';
import type { WorkerSchedule } from '../../../core/workerLoop.ts';
import { FORM_CHANGED } from '../../../game/forms.ts';
import { CodedError } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { AttackGroupsRaw } from '../../attackDetection/attacks/attackGroups.ts';
import { createDataHub } from '../../dataHub/dataHub.ts';
import { createDataHubReader } from '../../dataHub/dataHubReader.ts';
import { createDataHubPublishers } from '../../dataHub/publishers/publishers.ts';
import { taskOf, upgrade } from '../../economy/tasks/tasks.fixture.ts';
import { buildSafeDefaultVillage } from '../../villages/defaultVillage.ts';
import type { BuildQueues } from '../decide/buildDemand.ts';
import { memoryJournal } from '../journal/journal.fixture.ts';
import { goods, HOUR, MINUTE, NOW, PLENTY } from '../market.fixture.ts';
import type { SendPage } from '../page/sendPage.ts';
import { fakeSendForm } from '../send/sendForm.fixture.ts';
import { createMarketRuntime } from './marketRuntime.ts';
import type { MarketRuntimeDeps } from './runtimeDeps.ts';

type Scene = ReturnType<typeof market>;

const WORLD = 'https://ts1.example.com/';
const PAGE = { url: () => WORLD } as GamePage;

// Snapshots, attack scans and rests are compared by the clock, so the tests start from one fixed
// moment.
beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

/** Village 1 starves within half an hour; the others are rich, and unknown until they are visited. */
function market({ donors = 1, ...changes }: Partial<MarketRuntimeDeps> & { donors?: number } = {}) {
  const lines: string[] = [];
  // Both levels go into one list in the order they were written, which lets `logged` search them
  // together.
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation((line) => lines.push(line));
  const config = createConfig({});
  Object.assign(config.market, { enabled: true, mode: 'live' });
  // Village 1 is the needy one, so there is one village more than donors. Village 2 lies at (2|0),
  // village 3 at (3|0).
  config.villages = Array.from({ length: donors + 1 }, (_, index) => ({
    ...buildSafeDefaultVillage(`${index + 1}`, `V${index + 1}`),
    x: index + 1,
    y: 0,
  }));
  // The fakes close over this object and look its fields up late. Replacing a field works at once,
  // but a copy of the scene would have no effect on them.
  const scene = {
    visits: [] as string[],
    alerts: [] as string[],
    starving: ['1'],
    isRunning: true,
    isAllowed: true,
    isWanted: false,
    shows: {} as Partial<SendPage>,
    attacks: {} as Partial<AttackGroupsRaw>,
  };
  // The village activated last is the one the page shows; before the first visit that is village
  // 1.
  const activeId = () => scene.visits.at(-1) ?? '1';
  const isStarving = (id: string) => scene.starving.includes(id);
  // With the production of -100 an hour given below, 50 crop last half an hour.
  const stockOf = (id: string) => (isStarving(id) ? goods({ crop: 50 }) : PLENTY);
  // The scene's own `shows` is spread last, so a test can override the stock or the active village
  // as well.
  const { form, game } = fakeSendForm((page) => ({
    ...page,
    stock: stockOf(activeId()),
    activeVillage: { villageId: activeId(), x: null, y: null },
    ...scene.shows,
  }));
  const journal = memoryJournal();
  // Reader and publisher share this hub, so what a page read publishes is what a later cycle finds
  // when it asks for free merchants.
  const hub = { hub: createDataHub(), getSelectedGameWorldUrl: () => WORLD };
  const open = async () => ({ ok: true, wayIn: 'quick-link', url: WORLD }) as const;

  const runtime = createMarketRuntime({
    config,
    isExecutionAllowed: () => scene.isAllowed,
    isBotRunning: () => scene.isRunning,
    isVillagesReady: () => true,
    journalStore: journal.store,
    // A constant draw makes each randomly chosen delay the same on every run, so exact delays can
    // be expected.
    random: () => 0,
    createOffers: () => ({
      runOffersPass: async () => null,
      noteOffersPass() {},
      noteOutgoingForOffers() {},
      projectOffers: () => ({ mode: 'off', effectiveMode: 'off', villages: [], checks: [] }),
    }),
    pageLock: { withPageLock: async (work) => work(), hasWaiterAbove: () => scene.isWanted },
    canStartPageHold: NEVER_RESERVED,
    // Returns at once, so no cycle starts by itself; the tests start each one.
    async runAutonomousWorker() {},
    ensureSession: async () => true,
    // Logs the visit, which also makes this village the active one. The array returned is truthy,
    // and that counts as a successful activation.
    activateVillageForWorker: async (_, { id }) => [scene.visits.push(id)],
    marketNavigation: { openSendResources: open, openOfferTab: open },
    sendFormOn: () => form,
    observeLoadedVillagePage: async () => ({ villageId: activeId(), resources: stockOf(activeId()) }),
    // A village that neither starves nor has been visited has no snapshot, so its stock can be
    // learned only by opening its page.
    getVillageSnapshot: (id) =>
      isStarving(id) || scene.visits.includes(id)
        ? {
            resources: stockOf(id),
            observedAt: new Date().toISOString(),
            capacity: { warehouse: 10_000, granary: 10_000 },
            production: { netCrop: isStarving(id) ? -100 : null, netCropObservedAt: null },
          }
        : null,
    getBuildStatus: () => ({
      enabled: true,
      botTaskQueue: { tasksByVillageId: {}, errorsByVillageId: {} },
      queuePresentationByVillageId: {},
    }),
    isBuildWaitingForTroops: () => false,
    // The default is a complete scan made just now without attacks; a test overrides single fields
    // through the scene.
    getAttackGroupsRaw: () => ({
      attacks: [],
      reportedVillages: [],
      complete: true,
      lastScanAt: Date.now(),
      ...scene.attacks,
    }),
    isAttackDetectionEnabled: () => true,
    readDataHub: createDataHubReader(hub).read,
    notify: async (text) => scene.alerts.push(text),
    onMarketplaceRead: createDataHubPublishers(hub).publishMarketplace,
    onVillageVisitEnded() {},
    onDeliverySent() {},
    ...changes,
  });

  // The cycle is started without awaiting it, and the timers are run next. Awaiting it first would
  // hang on the first pause inside, because the fake clock moves only when told to.
  async function cycle(afterMs = MINUTE) {
    vi.advanceTimersByTime(afterMs);
    const result = runtime.runMarketQueueCycle(PAGE);
    await vi.runAllTimersAsync();
    return result;
  }
  /** The first cycle only notices the need. */
  const dueCycle = () => cycle(0).then(() => cycle());
  const logged = (text: string) => lines.filter((line) => line.includes(text));
  // Object.assign returns the scene itself, so later assignments to the result still reach the
  // fakes. Destructured arrays stay live too, but a destructured flag would be a mere copy.
  return Object.assign(scene, { runtime, config, journal, form, game, cycle, dueCycle, logged });
}

/**
 * `available`, `usable` and the form's merchant figure are all set to the same number; a test that
 * needs them to differ overrides one.
 */
const merchants = (free: number) => ({
  available: free,
  usable: free,
  total: 5,
  capacityPerMerchant: 1_000,
  formMerchantsDenominator: free,
  formTotalDenominator: 0,
});

test('a donor that was never seen gives in the cycle that first reads it', async () => {
  const { cycle, journal, logged, runtime } = market();
  // The need is seen at minute 0 and held for 30 s, so the next cycle at minute 1 is past the
  // delay.
  expect(await cycle(0)).toMatchObject({ plans: 0, nextDelayMs: 30_000, nextLabel: 'market check' });
  expect(await cycle()).toMatchObject({ status: 'decided', sent: 1, pageReads: 1 });
  expect(journal.entries).toMatchObject([{ status: 'sent', donorId: '2', verifiedBy: 'send-page' }]);
  expect(runtime.getActiveDeliveries().deliveries).toMatchObject([{ status: 'sent', buildTaskId: null }]);
  // The clock time in the message is masked, since it depends on the time zone of the machine.
  expect(logged('V1 (').map((line) => line.replace(/\d\d:\d\d/, 'TIME'))).toEqual([
    '🏪 MARKET | V1 (starving, crop runs out in ~30 min (-100/h)): no send — waiting the configured delay before sending (until TIME) [pacing].',
    '🏪 MARKET | V1 (starving, crop runs out in ~30 min (-100/h)): send planned from V2 with 2 merchant(s).',
  ]);
});

test('no village of an earlier run is shown as starving before this run has read the list', () => {
  const starving = (isReady: boolean) =>
    market({ isVillagesReady: () => isReady }).runtime.getMarketStatus().starvation;
  expect([starving(true).length, starving(false).length]).toEqual([1, 0]);
});

// The first number belongs to village 1, the second to village 2. A null is a village whose
// production was not read, and one such gap makes the whole statement unknown.
test.each([
  { netCrop: [-5, 20], is: true, why: 'every village was looked at' },
  { netCrop: [20, null], is: false, why: 'the fields of one were not' },
  { netCrop: [], is: false, why: 'no village is known' },
])('that no other village starves is known: $is, as $why', ({ netCrop, is }) => {
  const observedAt = new Date(NOW).toISOString();
  const { runtime } = market({
    // An empty list stands for villages that are not ready, so no village is known at all.
    isVillagesReady: () => netCrop.length > 0,
    getVillageSnapshot: (id) => ({
      resources: PLENTY,
      observedAt,
      capacity: { warehouse: 10_000, granary: 10_000 },
      production: { netCrop: netCrop[Number(id) - 1] ?? null, netCropObservedAt: observedAt },
    }),
  });
  expect(runtime.getMarketStatus().starvationKnown).toBe(is);
});

test('a village whose crop had run out lives on what was delivered since', () => {
  const observedAt = new Date(NOW - HOUR).toISOString();
  const { runtime, journal } = market({
    getVillageSnapshot: () => ({
      resources: goods({ crop: 50 }),
      observedAt,
      capacity: { warehouse: 10_000, granary: 10_000 },
      production: { netCrop: -100, netCropObservedAt: observedAt },
    }),
  });
  // Both villages had 50 crop an hour ago and ran dry after 30 minutes. Village 1 got 1,600 a
  // quarter of an hour ago: that lasts 16 hours at 100 an hour, less the 0.25 already gone, which
  // leaves 15.75. Village 2 got nothing and stands at 0.
  const arrivalAtMs = NOW - 15 * MINUTE;
  journal.entries.push({ status: 'sent', receiverId: '1', resources: goods({ crop: 1_600 }), arrivalAtMs });
  expect(runtime.getMarketStatus().starvation).toMatchObject([
    { villageId: '2', cropStock: 50, hoursLeft: 0 },
    { villageId: '1', cropStock: 1_600, hoursLeft: 15.75 },
  ]);
});

test('a donor read in vain rests a quarter of an hour, and the owner hears of the hunger once', async () => {
  const scene = market();
  scene.shows = { merchants: merchants(0) };
  await scene.dueCycle();
  // The read was at minute 1, so the rest ends at minute 16. This cycle runs at minute 15 and must
  // not visit; the next, at minute 16, finds the rest just over and visits again.
  await scene.cycle(14 * MINUTE);
  expect(scene.visits).toEqual(['2']);
  await scene.cycle();
  expect(scene.visits).toEqual(['2', '2']);
  expect(scene.journal.entries).toMatchObject([{ status: 'skipped', code: 'no-donor' }]);
  expect(scene.alerts).toEqual([expect.stringContaining('Село: V1\nЗерна вистачить приблизно на 0.5 год.')]);
});

test('a donor that pauses for half an hour after a refusal puts no check off', async () => {
  const scene = market({ donors: 2 });
  // leaveField runs while the form is being filled, after the decision. Withdrawing permission
  // there turns a planned send into a refusal.
  scene.form.leaveField = async () => void Object.assign(scene, { isAllowed: false });
  expect(await scene.dueCycle()).toMatchObject({ refused: 1 });
  Object.assign(scene, { isAllowed: true, shows: { merchants: merchants(0) } });
  await scene.cycle();
  const { nextDelayMs } = await scene.cycle();
  // An undefined delay means that the cycle asks for no special wake and leaves the usual pace in
  // force, in spite of the refused donor's later wake time.
  expect([nextDelayMs, scene.journal.entries.at(-1)?.code]).toEqual([undefined, 'no-donor']);
});

test('in a dry run, what was planned counts as done until the next check', async () => {
  const scene = market({ donors: 2 });
  scene.config.market.mode = 'dry-run';
  // With village 3 starving as well, village 2 is the only donor for two receivers. It is planned
  // for village 1, and village 3 has to wait out the gap between two gifts of one donor.
  scene.starving.push('3');
  let delayMs = 0;
  // Plays four hours by waiting as long as each cycle asks, or five minutes when it asks for
  // nothing. The bound on visits below fails if planned goods are not counted and the donor is
  // opened over and over.
  while (Date.now() < NOW + 4 * HOUR) delayMs = (await scene.cycle(delayMs)).nextDelayMs ?? 5 * MINUTE;
  expect(scene.visits.length).toBeLessThan(50);
  expect(scene.journal.entries.slice(0, 2)).toMatchObject([
    { status: 'would-send', donorId: '2', receiverId: '1' },
    { status: 'skipped', code: 'no-donor', wakeCode: 'donor-gap', receiverId: '3' },
  ]);
  expect(scene.alerts).toEqual([expect.stringContaining('Причина: dry-run'), expect.stringContaining('немає донора')]);
});

test('a donor whose merchants the data hub shows as away is not opened', async () => {
  const scene = market();
  scene.config.market.mode = 'dry-run';
  // Only `available` is 0, while `usable` stays at 5. The rest must come from the hub alone: a
  // rest of the donor's own would end later, and then no hub line is logged.
  scene.shows = { merchants: { ...merchants(5), available: 0 } };
  await scene.dueCycle();
  await scene.cycle();
  // The donor was read at minute 1 and this cycle runs at minute 4, which gives the 180 s in the
  // expected line.
  await scene.cycle(2 * MINUTE);
  expect([
    scene.visits,
    scene.logged('Data hub: V2 has 0 free merchants (merchants from market, 180s old)').length,
  ]).toEqual([['2'], 1]);
});

test('four reads a cycle; an urgent hunger is retried four times in a row, then at the usual pace', async () => {
  const scene = market({ donors: 25 });
  scene.shows = { merchants: merchants(0) };
  await scene.cycle(0);
  const delays = [];
  // Six cycles with four reads each make the 24 visits expected below. The 25 donors are more than
  // that, so a fresh one is left throughout and the rests do not cut the number.
  for (let cycles = 0; cycles < 6; cycles += 1) delays.push((await scene.cycle()).nextDelayMs);
  expect(delays).toEqual([60_000, 60_000, 60_000, 60_000, undefined, 60_000]);
  expect([scene.visits.length, scene.alerts]).toEqual([24, [expect.stringContaining('зерно не встигає')]]);
});

// Both cases have a waiter from the start. In the first the donor's page is readable and the cycle
// gives way before the next read; in the second the stock is missing, so it gives way while still
// at that page.
test.each([
  { where: 'between page reads', shows: { merchants: merchants(0) } },
  { where: 'during a Marketplace page read', shows: { stock: null } },
])('it gives way $where, remembers nothing of it, and comes back soon three times', async ({ where, shows }) => {
  const scene = market({ donors: 9 });
  Object.assign(scene, { shows, isWanted: true });
  const results = [await scene.dueCycle(), await scene.cycle(), await scene.cycle(), await scene.cycle()];
  // Three quick returns of 30 s, then the usual pace, so a waiter that stays does not keep the
  // market coming back without end.
  expect(results.map(({ nextDelayMs }) => nextDelayMs)).toEqual([30_000, 30_000, 30_000, undefined]);
  // All four cycles log where they gave way, and none leaves an entry.
  expect([scene.logged(where).length, scene.journal.entries]).toEqual([4, []]);
});

test("a donor's stock is looked at again once its goods have left", async () => {
  const pressesAtLook: number[] = [];
  // The type is spelled out because the initializer refers to `scene` itself, from which it could
  // not be inferred.
  const scene: Scene = market({
    async observeLoadedVillagePage() {
      // Notes how many presses had been made at each look. Looks with 0 belong to the visit before
      // the send; exactly one must come after the press.
      pressesAtLook.push(scene.game.presses);
      return { villageId: '2', resources: PLENTY };
    },
  });
  expect(await scene.dueCycle()).toMatchObject({ sent: 1 });
  expect(pressesAtLook.filter((presses) => presses > 0)).toEqual([1]);
});

test('an unproven send is told once, and settled by a later read that shows it', async () => {
  const scene = market();
  // The button is still pressed, but no new outgoing row appears, so the send can be neither
  // proved nor refused.
  scene.game.sends = false;
  expect(await scene.dueCycle()).toMatchObject({ unverified: 1 });
  const [entry = {}] = scene.journal.entries;
  // The bound holds whatever the travel time, because the block has a minimum length as well.
  expect(entry.pairBlockedUntil).toBeGreaterThanOrEqual(NOW + 2 * HOUR);
  expect(scene.alerts).toEqual([
    expect.stringContaining('V2 → V1\nРесурси: деревина 0, глина 0, залізо 0, зерно 2000'),
    expect.stringContaining('зерно не встигає'),
  ]);

  // The donor is read again only on behalf of another village.
  Object.assign(entry, { receiverId: '9' });
  // Now the outgoing row shows up with the 2,000 crop of the doubtful send. The next read of the
  // donor has to match it to the entry and settle it.
  scene.game.underWay.push(goods({ crop: 2_000 }));
  // A dry run may read but not press, so the press count of 1 below comes from the first send
  // alone.
  scene.config.market.mode = 'dry-run';
  await scene.dueCycle();
  expect([entry.status, entry.verifiedBy, scene.game.presses]).toEqual(['sent', 'later-read', 1]);
});

type Moment = 'the donor is read' | 'the form is filled' | 'the pointer is on the button';

// Each row names the expected code, the moment at which the world changes and the change itself.
// The first three are caught while the form is opened, the others by the permission check before
// the press.
test.each<[string, Moment, (scene: Scene) => unknown]>([
  ['receiver-not-own-village', 'the donor is read', ({ config }) => Object.assign(config.villages[0] ?? {}, { x: 9 })],
  ['donor-not-own-village', 'the donor is read', ({ config }) => config.villages.pop()],
  [
    'market-page-foreign-village',
    'the donor is read',
    (scene) => Object.assign(scene, { shows: { activeVillage: { villageId: '1', x: null, y: null } } }),
  ],
  ['execution-not-allowed', 'the form is filled', (scene) => Object.assign(scene, { isRunning: false })],
  ['execution-not-allowed', 'the form is filled', (scene) => Object.assign(scene, { isAllowed: false })],
  ['execution-not-allowed', 'the form is filled', ({ config }) => Object.assign(config.market, { mode: 'dry-run' })],
  [
    'execution-not-allowed',
    'the form is filled',
    ({ config }) => Object.assign(config.market.villages, { 2: { give: false, receive: true } }),
  ],
  [
    'execution-not-allowed',
    'the form is filled',
    ({ config }) => Object.assign(config.market.villages, { 1: { give: true, receive: false } }),
  ],
  ['execution-not-allowed', 'the pointer is on the button', (scene) => Object.assign(scene, { isAllowed: false })],
])('a send is overtaken and not pressed: %s, since %s', async (code, moment, happen) => {
  // Replaces the publisher, so the hub learns nothing here and serves only as a hook for the
  // moment of the read.
  const scene: Scene = market({ onMarketplaceRead: () => moment === 'the donor is read' && happen(scene) });
  if (moment === 'the form is filled') scene.form.leaveField = async () => void happen(scene);
  const { pressSend } = scene.form;
  if (moment === 'the pointer is on the button') {
    // The change comes first and the original press second, with the caller's check passed on. The
    // press itself has to notice that the send is no longer right.
    scene.form.pressSend = async (isStillRight) => {
      happen(scene);
      await pressSend(isStillRight);
    };
  }
  await scene.dueCycle();
  expect(scene.journal.entries).toMatchObject([{ status: 'refused', code, wakeAtMs: expect.any(Number) }]);
  // A refused send leaves the village hungry, so the alert goes out although the button was not
  // touched.
  expect([scene.game.presses, scene.alerts]).toEqual([0, [expect.stringContaining('зерно не встигає')]]);
});

test('an owner who types into the form goes first, and the hungry village is supplied soon after', async () => {
  const scene = market();
  const { pressSend } = scene.form;
  const typed = vi.fn(() => Promise.reject(new CodedError(FORM_CHANGED, 'Somebody has changed the form')));
  scene.form.pressSend = typed;
  const { status, nextDelayMs } = await scene.dueCycle();
  // Three tries: the first and two begun anew. All of them work on one journal entry, so the
  // expectation below finds a single skipped entry and not three.
  expect([typed.mock.calls.length, status, scene.game.presses]).toEqual([3, 'yielded', 0]);
  scene.form.pressSend = pressSend;
  await scene.cycle(nextDelayMs);
  await scene.cycle();
  expect(scene.journal.entries).toMatchObject([{ status: 'skipped', code: 'form-changed' }, { status: 'sent' }]);
});

/** Village 1 lacks wood for its main building, and its hunger raises no alarm. */
function marketForBuilder(changes: Partial<MarketRuntimeDeps> = {}) {
  const details = { shortfall: { wood: { required: 2_000 } } };
  // The task waits for resources and its details say that 2,000 wood are required, which is where
  // the building need comes from.
  const hall = taskOf('hall', upgrade(26, 'mainBuilding', 2), 'waiting', { code: 'resource-insufficient', details });
  // getBuildStatus returns this same object each time, so a test that replaces the queue on it
  // changes what the next permission check sees.
  const build: BuildQueues = {
    enabled: true,
    botTaskQueue: { tasksByVillageId: { 1: [hall] }, errorsByVillageId: {} },
    queuePresentationByVillageId: {},
  };
  const scene = market({ getBuildStatus: () => build, ...changes });
  Object.assign(scene.config.market, { starvationAlertHours: 0, needDelayMinMinutes: 0 });
  return { scene, build };
}

// With an alert threshold of 6 hours the village's half hour counts as starvation, and the goods
// go whatever the attack data say. With 0 the need is the building's, which is refused without
// that data.
test.each([
  { starvationAlertHours: 6, is: { reason: 'starvation', status: 'sent' } },
  { starvationAlertHours: 0, is: { taskId: 'hall', status: 'refused', code: 'attack-data-unavailable' } },
])('attacks that can no longer be told while the form is filled: $is', async ({ starvationAlertHours, is }) => {
  const { scene } = marketForBuilder();
  Object.assign(scene.config.market, { starvationAlertHours });
  // An incomplete scan makes the attack data unavailable. It happens after the decision, so only
  // the arrival check of the live send can catch it.
  scene.form.leaveField = async () => void Object.assign(scene, { attacks: { complete: false } });
  await scene.dueCycle();
  expect(scene.journal.entries[0]).toMatchObject(is);
});

test('goods for a building stay when its task is removed with the pointer on the button', async () => {
  const { scene, build } = marketForBuilder();
  const { pressSend } = scene.form;
  scene.form.pressSend = async (isStillRight) => {
    // An empty queue means that the building is no longer wanted. The permission check asks for
    // the demand again and stops the press.
    build.botTaskQueue = { tasksByVillageId: {}, errorsByVillageId: {} };
    await pressSend(isStillRight);
  };
  await scene.dueCycle();
  expect(scene.journal.entries).toMatchObject([{ taskId: 'hall', status: 'refused', code: 'execution-not-allowed' }]);
  expect(scene.game.presses).toBe(0);
});

test.each([true, false])('nothing is sent for a building that waits for troops: %s', async (isWaiting) => {
  // Only village 1 is reported as waiting. While it waits there is no need at all, hence an empty
  // journal and not a skipped entry.
  const { scene } = marketForBuilder({ isBuildWaitingForTroops: ({ id }) => isWaiting && id === '1' });
  await scene.dueCycle();
  expect(scene.journal.entries.map(({ status }) => status)).toEqual(isWaiting ? [] : ['sent']);
});

test.each([
  { enabled: true, is: { status: 'skipped', code: 'no-donor' } },
  { enabled: false, is: { status: 'sent', donorId: '2' } },
])('a donor whose queue has no known price yet, with BUILD on: $enabled', async ({ enabled, is }) => {
  // This task belongs to the donor and carries no details about its cost. With BUILD on, what the
  // donor must keep back is unknown and it may not give; with BUILD off its queue does not count.
  const tasksByVillageId = { 2: [taskOf('hall', upgrade(26, 'mainBuilding', 2))] };
  const botTaskQueue = { tasksByVillageId, errorsByVillageId: {} };
  const scene = market({ getBuildStatus: () => ({ enabled, botTaskQueue, queuePresentationByVillageId: {} }) });
  await scene.dueCycle();
  expect(scene.journal.entries).toMatchObject([is]);
});

test('between two sends it gives way to more urgent work', async () => {
  const scene = market({ donors: 3 });
  // Villages 1 and 2 starve and 3 and 4 can give, so the decision has two plans.
  scene.starving.push('2');
  // The waiter turns up while the first form is being filled. That send is finished, as waiting
  // work is asked about only before the second plan; one press and one remembered plan remain.
  scene.form.leaveField = async () => void Object.assign(scene, { isWanted: true });
  expect(await scene.dueCycle()).toMatchObject({ status: 'yielded', nextDelayMs: 30_000 });
  expect([scene.game.presses, scene.runtime.getMarketSnapshot().lastPlans.length]).toEqual([1, 1]);
});

test("a page that may not be the village's counts as unread", async () => {
  const scene = market();
  // The level does not fit the rest of the page. The read is then rejected as a whole, so the
  // donor is listed as a read failure and not judged by its stock.
  scene.shows = { marketplaceLevel: 4 };
  await scene.dueCycle();
  const donorReadFailures = [{ donorId: '2', readFailureReason: 'market-page-inconsistent' }];
  expect(scene.journal.entries).toMatchObject([{ code: 'no-donor', detail: { donorReadFailures } }]);
});

test('nothing is read or sent without the journal', async () => {
  const { journal, dueCycle, visits, runtime } = market();
  // `visits` is the scene's own array, so the expectation sees visits made after the
  // destructuring. It stays empty, as the journal is read before any village is activated.
  journal.faults.read = true;
  expect([await dueCycle(), visits]).toEqual([{ status: 'journal-unreadable' }, []]);
  expect(runtime.getMarketStatus().journal).toEqual({
    ok: false,
    error: 'market-journal-unreadable',
    total: 0,
    entries: [],
  });
});

const reserved = createPageReservationGate();
// The conflict covers the minute from NOW, the very moment at which the cycle is asked for.
reserved.setConflictFinder(() => ({ jobKey: 'a', startAt: NOW, endAt: NOW + MINUTE }));

// Each row breaks a single dependency of an otherwise working market. A rejection by the lock
// itself counts as cancelled, while an error thrown inside the cycle counts as failed.
test.each<[string, Partial<MarketRuntimeDeps>]>([
  ['market-execution-not-allowed', { isExecutionAllowed: () => false }],
  ['market-disabled', { isBotRunning: () => false }],
  ['dodge-reserved', { canStartPageHold: reserved.forKey('MARKET') }],
  ['cancelled', { pageLock: { withPageLock: () => Promise.reject(new Error('reset')), hasWaiterAbove: () => false } }],
  ['cycle-failed', { ensureSession: () => Promise.reject(new Error('closed')) }],
])('run now is refused: %s', async (reason, changes) => {
  expect(await market(changes).runtime.runMarketCycleNow(PAGE)).toMatchObject({ accepted: false, reason });
});

test('the status names the next wake, and who starves when', async () => {
  // Holds the runtime's onScheduled once the worker has started, so the test can report schedules
  // as the worker loop would.
  let report: (schedule: WorkerSchedule) => void = () => {};
  const { runtime, cycle, config } = market({
    runAutonomousWorker: ({ onScheduled = report }) => {
      report = onScheduled;
      // A promise that never settles keeps the worker running; if it resolved, the runtime would
      // see its loop end.
      return new Promise(() => {});
    },
  });
  void runtime.startMarketRuntime(PAGE, { signal: new AbortController().signal });
  // This cycle notices the need and sets its send for 30 s from NOW, which the next expectations
  // rely on.
  await cycle(0);
  const wakeAfter = (schedule: WorkerSchedule) => {
    report(schedule);
    const { state, nextWake } = runtime.getMarketSnapshot();
    return [state, nextWake?.reason, nextWake && nextWake.at - NOW];
  };
  const onBreak = { paused: true, delayMs: null, label: 'paused', reason: 'long-break', resumeInMs: HOUR } as const;

  // A wake at 29 s is too early for the send and counts as a check; at 30 s the send is due, so
  // the same kind of schedule is named after it.
  expect(wakeAfter({ paused: false, delayMs: 29_000, label: '' })).toEqual(['idle', 'check', 29_000]);
  expect(wakeAfter({ paused: false, delayMs: 30_000, label: '' })).toEqual(['idle', 'send', 30_000]);
  expect(wakeAfter(onBreak)).toEqual(['long-break', 'long-break', HOUR]);
  expect(runtime.getMarketStatus().starvation).toMatchObject([
    { villageId: '1', hoursLeft: 0.5, starvesAtMs: NOW + HOUR / 2 },
  ]);
  // Switching the market off outweighs the break that is still reported: the state is off and no
  // wake is given, hence undefined for the reason and null for the time.
  config.market.enabled = false;
  expect(wakeAfter(onBreak)).toEqual(['off', undefined, null]);
});
