/*
 * Drives the offers through whole passes against a fake Offer tab, an in-memory journal and fake
 * timers. The market helper builds one such scene; a test then bends the fake game, the scene or
 * the settings, runs passes, and looks at the presses, the journal, the alerts and the projection.
 * Context, settings and scene are live objects, so a change made in the middle of a pass is seen
 * by the code still running. Time stands still between passes and moves on only through them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { marketDefaults } from '../../../config/market.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { buildSafeDefaultVillage } from '../../villages/defaultVillage.ts';
import { projectIncomingAttacks } from '../decide/incomingAttacks.ts';
import { memoryJournal } from '../journal/journal.fixture.ts';
import { createWorkingJournal } from '../journal/workingJournal.ts';
import { goods, HOUR, MINUTE, NOW, PLENTY, sendPage, transports, village } from '../market.fixture.ts';
import type { MarketContext } from '../marketContext.ts';
import type { MarketSettings } from '../settings/marketFields.ts';
import { createMarketOffers } from './marketOffers.ts';
import { fakeOfferTab, LUMBER, openOffer } from './offers.fixture.ts';
import type { OfferForm } from './tab/offerForm.ts';

type Market = ReturnType<typeof market>;

const PAGE = {} as GamePage;
/**
 * The places matter where merchants are seen on their way: (6|5) is an own village, (1|0) from the
 * transports fixture is not.
 */
const HOME = { ...buildSafeDefaultVillage('1', 'V1'), x: 5, y: 5 };
const SECOND = { ...buildSafeDefaultVillage('2', 'V2'), x: 6, y: 5 };
const GROUP = { give: true, receive: true, offers: true, offerTemplates: [LUMBER] };

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

/** Village 1 is rich and wants three offers, live. Its stock bar never moves by itself. */
function market() {
  const lines: string[] = [];
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation((line) => lines.push(line));
  // Handed out by reference, so a test that changes it acts like an owner who edits the settings
  // at that moment.
  const settings: MarketSettings = { ...marketDefaults(), enabled: true, offersMode: 'live', villages: { 1: GROUP } };
  const { tab, game } = fakeOfferTab();
  const journal = memoryJournal();
  const scene = {
    isRunning: true,
    waiter: null as 'HIGH' | 'CRITICAL' | null,
    stock: PLENTY,
    barOf: null as string | null,
    hasMarketplace: true,
    visits: [] as string[],
    alerts: [] as string[],
  };
  const open = async () =>
    scene.hasMarketplace
      ? ({ ok: true, wayIn: 'quick-link', url: '' } as const)
      : ({ ok: false, code: 'no-marketplace', details: {} } as const);
  const absent = new Map<string, number>();
  const context: MarketContext = {
    now: () => Date.now(),
    random: () => 0.5,
    getSettings: () => settings,
    getOwnVillages: () => [HOME, SECOND],
    isBotRunning: () => scene.isRunning,
    isExecutionAllowed: () => true,
    isMarketEnabled: () => settings.enabled,
    // Any waiter counts as higher priority, but just the critical one may break off the proof of a
    // press.
    hasHigherPriorityWaiter: () => scene.waiter !== null,
    hasCriticalWaiter: () => scene.waiter === 'CRITICAL',
    openOfferTab: open,
    openSendResources: open,
    noteAbsentMarketplace: (villageId) => void absent.set(villageId, Date.now() + 6 * HOUR),
    absentMarketplaces: () => absent,
    publishMarketplaceRead() {},
    recordActivity() {},
    sendAlert: (text) => void scene.alerts.push(text),
    async activateVillage(_, { id }) {
      game.villageId = id;
      return scene.visits.push(id) > 0;
    },
    // The stock stays as the test set it, whatever has been offered, so the code under test has to
    // count its own offers off. Setting barOf makes the bar belong to another village.
    observeStockBar: async () => ({ villageId: scene.barOf ?? game.villageId, ...scene.stock }),
  };
  const attacks = projectIncomingAttacks(null, NOW, { attackDetectionEnabled: false, maxScanIntervalSeconds: 60 });
  let offers = createMarketOffers(context, () => tab);

  async function pass(afterMs = 0, forceOffersCheck = false) {
    vi.advanceTimersByTime(afterMs);
    const inputs = {
      rawVillages: [HOME, SECOND],
      attacks,
      listVillages: () => [],
      retake: ({ id }: { id: string }) => village(id),
    };
    // Each pass gets its own copy, as a cycle would, so that it can't change the stored entries
    // except through the store.
    const working = createWorkingJournal(journal.store, structuredClone(journal.entries));
    // Not awaited yet: the pass waits on fake timers, which move only when the next line runs
    // them, so awaiting here would hang.
    const result = offers.runOffersPass(PAGE, inputs, working, { pageUsed: false, forceOffersCheck });
    await vi.runAllTimersAsync();
    return result;
  }
  return {
    scene,
    settings,
    context,
    tab,
    game,
    journal,
    pass,
    offers: () => offers,
    logged: (text: string) => lines.filter((line) => line.includes(text)),
    statuses: () => journal.entries.map(({ status }) => status),
    reason: () => offers.projectOffers().villages[0]?.rows[0]?.reason,
    restart() {
      // The journal, settings and context live on, so anything remembered after this must come
      // from them.
      offers = createMarketOffers(context, () => tab);
    },
  };
}

/**
 * Changes each form the tab reads, before and after it is filled; a case that should strike only
 * after filling checks the want amount itself.
 */
const showing = (change: (form: OfferForm) => Partial<OfferForm>) => (m: Market) => {
  m.game.showForm = (form) => ({ ...form, ...change(form) });
};
/** Once the dialog is filled. */
const meanwhile = (change: (m: Market) => unknown) => (m: Market) => {
  // The want amount is empty until the dialog is filled, which makes it the sign to act. Every
  // later read of the form runs the change again, so it must bear repeating.
  m.game.showForm = (form) => {
    if (form.want.amount) change(m);
    return form;
  };
};
const inGame = (change: Partial<Market['game']>) => (m: Market) => void Object.assign(m.game, change);
const byHand = (change: Partial<Market['tab']>) => (m: Market) => void Object.assign(m.tab, change);
const fails = () => Promise.reject(new Error('covered'));

test.each<[string, (m: Market) => void]>([
  ['create-dialog-already-open', inGame({ isOpen: true })],
  ['create-offer-button-missing', inGame({ openButtons: 0 })],
  ['create-offer-button-missing', inGame({ openButtons: 2 })],
  ['create-dialog-not-opened', inGame({ opens: false })],
  ['create-dialog-not-opened', byHand({ press: fails })],
  ['give-resource-not-active', showing(({ give }) => ({ give: { ...give, active: ['lumber', null] } }))],
  [
    'give-resource-not-active',
    showing(({ give, want }) => (want.amount ? { give: { ...give, active: ['crop'] } } : {})),
  ],
  ['give-amount-mismatch', showing(({ give }) => ({ give: { ...give, amount: null } }))],
  ['give-amount-mismatch', showing(({ give, want }) => (want.amount ? { give: { ...give, amount: 10_000 } } : {}))],
  ['want-resource-not-active', showing(({ want }) => (want.amount ? { want: { ...want, active: [] } } : {}))],
  ['want-input-disabled', showing(({ want }) => ({ want: { ...want, inputDisabled: true } }))],
  ['want-amount-mismatch', showing(({ want }) => ({ want: { ...want, amount: 90 } }))],
  ['max-time-not-off', showing(() => ({ maxTimeChecked: null }))],
  ['own-alliance-not-off', showing(() => ({ ownAllianceChecked: true }))],
  ['create-button-missing', showing(() => ({ createDisabled: null }))],
  ['create-button-disabled', showing(() => ({ createDisabled: true }))],
  ['amount-input-missing', byHand({ typeAmount: async () => false })],
  ['form-click-failed', byHand({ typeAmount: fails })],
  ['form-click-failed', byHand({ pick: fails })],
])('%s: no press, and the row rests for half an hour', async (code, putWrong) => {
  const m = market();
  putWrong(m);
  expect(await m.pass()).toMatchObject({ offered: 0, refused: 1, yielded: false });
  expect(m.journal.entries.map((entry) => entry.mismatch ?? entry.code)).toEqual([code]);
  // Forced, so the village is visited although no check is due; just the row's own rest holds it
  // back. One more minute completes the thirty.
  await m.pass(29 * MINUTE, true);
  expect([m.game.presses, m.game.isOpen, m.reason()]).toEqual([0, false, 'offer-refusal-cooldown']);
  expect(await m.pass(MINUTE, true)).toMatchObject({ planned: 3 });
});

test.each<[string, (m: Market) => unknown]>([
  ['bot-stopped', ({ scene }) => Object.assign(scene, { isRunning: false })],
  ['market-not-allowed', ({ settings }) => Object.assign(settings, { enabled: false })],
  ['offers-mode-not-live', ({ settings }) => Object.assign(settings, { offersMode: 'dry-run' })],
  ['village-offers-off', ({ settings }) => Object.assign(settings.villages, { 1: { ...GROUP, offers: false } })],
  ['offer-row-removed', ({ settings }) => Object.assign(settings.villages, { 1: { ...GROUP, offerTemplates: [] } })],
])('%s, while the form is filled or with the pointer on the button: no press, no pause', async (code, change) => {
  // The change comes at two moments: while the form is read after filling, and when the pointer is
  // already on the button. The gate has to catch both.
  for (const moment of [meanwhile(change), (m: Market) => inGame({ onAim: () => void change(m) })(m)]) {
    const m = market();
    moment(m);
    await m.pass();
    expect(m.journal.entries).toMatchObject([{ status: 'offer-skipped', code, dialogClosed: true }]);
    expect([m.game.presses, m.scene.alerts, m.offers().projectOffers().checks]).toEqual([0, [], []]);
  }
});

test('what cannot be written down is not pressed', async () => {
  const { journal, pass, game, logged } = market();
  // The store refuses the pending entry, and without it a press could not be traced after a
  // restart.
  journal.faults.record = true;
  await pass();
  expect([game.presses, logged('not pressed: journal-write-failed; dialog closed: true.').length]).toEqual([0, 1]);
});

test('more urgent work takes the page before a press, and after a proven one; the village stays due', async () => {
  const m = market();
  meanwhile(({ scene }) => Object.assign(scene, { waiter: 'HIGH' }))(m);
  expect(await m.pass()).toMatchObject({ yielded: true, offered: 0, refused: 0 });
  // Giving way leaves no entry, so the row earns no rest and can be tried again.
  expect([m.game.presses, m.game.isOpen, m.journal.entries]).toEqual([0, false, []]);
  // The waiter is still there, so the pass ends before it visits a village.
  expect(await m.pass()).toMatchObject({ yielded: true, villages: 0 });

  m.scene.waiter = null;
  // The waiter now comes when the pointer is on the button. That press still goes through, but the
  // two other offers of the row are left for later.
  inGame({ showForm: (form) => form, onAim: () => void Object.assign(m.scene, { waiter: 'HIGH' }) })(m);
  expect(await m.pass()).toMatchObject({ yielded: true, offered: 1 });
});

test.each<[string, (m: Market) => void]>([
  ['no-new-offer-row', inGame({ rowsPerPress: 0 })],
  ['offer-count-jumped', inGame({ rowsPerPress: 2 })],
  ['dialog-still-open', inGame({ closes: false })],
  ['verify-read-failed', (m) => inGame({ onPress: () => void Object.assign(m.game, { villageId: '2' }) })(m)],
  ['verify-interrupted', (m) => inGame({ onPress: () => void Object.assign(m.scene, { waiter: 'CRITICAL' }) })(m)],
])('%s: one press, one alert, a paused row', async (verification, putWrong) => {
  const m = market();
  putWrong(m);
  expect(await m.pass()).toMatchObject({ offered: 0, unverified: 1 });
  // No offer was open before, so one is expected; neither zero nor two rows would prove the press.
  expect(m.journal.entries).toMatchObject([{ status: 'offer-unverified', verification, expectedCount: 1 }]);
  m.scene.waiter = null;
  await m.pass(5 * MINUTE, true);
  expect([m.game.presses, m.scene.alerts.length, m.reason()]).toEqual([1, 1, 'offer-unverified-pause']);
  expect(m.logged('not placed')).toEqual([expect.stringMatching(/unverified offer \(not before 2030-01-01T12:10/)]);
});

test.each([
  { rowsPerPress: 0, status: 'offer-unverified', more: 3 },
  { rowsPerPress: 1, status: 'offered', more: 2 },
])(
  'ten minutes later a read settles it as $status, and the next one goes on',
  async ({ rowsPerPress, status, more }) => {
    const { game, pass, journal, logged } = market();
    // A dialog that stays open makes the first offer unverified in both cases, whether or not a
    // row appeared. The rows per press decide what the later read finds.
    Object.assign(game, { rowsPerPress, closes: false });
    await pass();
    Object.assign(game, { rowsPerPress: 1, closes: true });
    expect(await pass(9 * MINUTE)).toMatchObject({ villages: 0 });
    // The visit that settles the offer makes no new one; the row goes on in the next pass, with
    // three offers missing or two.
    expect(await pass(MINUTE)).toMatchObject({ villages: 1, offered: 0 });
    expect(journal.entries[0]).toMatchObject({ status, settledCount: rowsPerPress });
    expect(logged('not placed')).toEqual([expect.stringContaining('unverified offer [offer-unverified-pause]')]);
    expect(await pass()).toMatchObject({ offered: more });
  },
);

test('a dialog that will not close ends the pass', async () => {
  const { game, settings, scene, pass } = market();
  settings.villages[2] = GROUP;
  Object.assign(game, { isOpen: true, cancels: false });
  expect([await pass(), scene.visits]).toMatchObject([{ yielded: true, refused: 1 }, ['1']]);
});

// The number is how many of the three wanted offers get made. With 5000 wood, 1000 per offer and a
// reserve of 3000, two fit: 5000 to 4000 to 3000, and a third would go below the reserve.
test.each<[string, number, (m: Market) => void]>([
  [
    'a bar that lags does not hide what was given',
    2,
    ({ scene }) => Object.assign(scene, { stock: goods({ wood: 5_000 }) }),
  ],
  ['a bar that has fallen', 1, (m) => inGame({ onPress: () => void Object.assign(m.scene, { stock: goods({}) }) })(m)],
  ['a bar that is lost', 1, (m) => inGame({ onPress: () => void Object.assign(m.scene, { barOf: '2' }) })(m)],
  ["another village's bar", 0, ({ scene }) => Object.assign(scene, { barOf: '2' })],
  ['a press that throws, yet works', 3, inGame({ onPress: () => JSON.parse('') })],
  [
    'positions raised meanwhile wait for the next visit',
    3,
    (m) => {
      m.game.onPress = () =>
        Object.assign(m.settings.villages, { 1: { ...GROUP, offerTemplates: [{ ...LUMBER, positions: 9 }] } });
    },
  ],
  [
    'positions lowered while the dialog is filled',
    1,
    meanwhile(({ game, settings }) => {
      // The first offer has to go through unchanged; on the second, one open offer already fills
      // the lowered row.
      if (game.offers.length === 0) return;
      Object.assign(settings.villages, { 1: { ...GROUP, offerTemplates: [{ ...LUMBER, positions: 1 }] } });
    }),
  ],
])('%s: %i offers', async (_, offered, arrange) => {
  const m = market();
  arrange(m);
  expect([await m.pass(), m.game.presses]).toMatchObject([{ offered }, offered]);
  // If the projection has no row, the defaults stand in. The missing ones are counted against
  // three positions even if the setting changed during the pass.
  const [{ openCount, missing } = { openCount: 0, missing: 3 }] = m.offers().projectOffers().villages[0]?.rows ?? [];
  expect([openCount, missing]).toEqual([offered, 3 - offered]);
});

// Planned are the offers that the stock still allows, not all that are missing: with 5000 wood the
// third is not among them.
test.each([
  { stock: PLENTY, rowsPerPress: 1, left: 0, why: 'all were made' },
  { stock: goods({ wood: 5_000 }), rowsPerPress: 1, left: 0, why: 'the stock was good for two' },
  { stock: PLENTY, rowsPerPress: 0, left: 3, why: 'none could be proven' },
])('$left offers stay planned after the visit: $why', async ({ stock, rowsPerPress, left }) => {
  const { scene, game, pass, offers } = market();
  Object.assign(scene, { stock });
  Object.assign(game, { rowsPerPress });
  await pass();
  expect(offers().projectOffers().villages[0]?.plannedOffers).toBe(left);
});

// Three offers are open, which fills the row, so a single press would mean that a bad list was
// believed. The cases are a list that is empty for 3.2 seconds, one that switches between three
// and two rows, one without an active village, and one that could not be read.
test.each<[string | null, (m: Market) => Market['game']['showList']]>([
  [null, () => (list) => (Date.now() < NOW + 3_200 ? { ...list, offers: [] } : list)],
  [
    'offer-tab-not-settled',
    ({ game }) =>
      (list) => ({ ...list, offers: list.offers.slice(game.reads % 2) }),
  ],
  ['offer-tab-not-settled', () => (list) => ({ ...list, offers: [], activeVillageId: null })],
  ['offer-table-without-rows', () => () => ({ ok: false, reason: 'offer-table-without-rows' })],
])('a list that is late, restless or unreadable earns no offer: %s', async (reason, showList) => {
  const m = market();
  inGame({ offers: [openOffer(), openOffer(), openOffer()], showList: showList(m) })(m);
  await m.pass();
  expect([m.game.presses, m.offers().projectOffers().villages[0]?.reason]).toEqual([0, reason]);
});

test('a reason is told once, an unchanged dry plan every half hour', async () => {
  const { settings, scene, pass, statuses, logged, game } = market();
  settings.offersMode = 'dry-run';
  scene.stock = goods({ wood: 5_000 });
  await pass();
  await pass(MINUTE, true);
  expect(logged('not placed')).toEqual([
    '🏪 MARKET | V1 (offers): lumber 1000 → iron 900 not placed — the stock would drop below the village reserve (stock 3000, give 1000, reserve 3000) [below-reserve]. | {"rowKey":"lumber:1000>iron:900","stock":3000,"give":1000,"reserve":3000}',
  ]);
  // The stock is good for two of three offers, so the skipped third and the plan get one entry
  // each, and the forced pass a minute later adds none.
  expect(statuses()).toEqual(['offer-skipped', 'would-offer']);
  await pass(30 * MINUTE, true);
  // With one offer open only two are missing and both fit, so the plan changes and no reason is
  // left. Taking it away brings back the third offer and its reason, which is then told anew.
  game.offers.push(openOffer());
  await pass(0, true);
  game.offers.pop();
  await pass(0, true);
  expect([statuses().slice(2), game.presses]).toEqual([
    ['would-offer', 'would-offer', 'offer-skipped', 'would-offer'],
    0,
  ]);
});

test('after a restart the journal remembers the last reason', async () => {
  const { scene, pass, restart, statuses } = market();
  scene.stock = goods({});
  await pass();
  // The new object visits the village again, but finds its reason in the journal and adds no
  // second entry.
  restart();
  expect([await pass(), statuses()]).toMatchObject([{ villages: 1 }, ['offer-skipped']]);
});

test('a village without a marketplace is announced for when one is looked for again, whoever has missed it', async () => {
  const { scene, settings, context, pass, offers } = market();
  scene.hasMarketplace = false;
  settings.villages[2] = GROUP;
  // Noted from outside the pass; the village is then not visited, yet its next check shows all the
  // same.
  context.noteAbsentMarketplace('2');
  await pass();
  expect(scene.visits).toEqual(['1']);
  expect(offers().projectOffers().checks).toEqual(
    ['1', '2'].map((villageId) => ({ villageId, nextCheckAtMs: NOW + 6 * HOUR, early: null })),
  );
});

test("a village is checked every hour, and early when merchants newly go to a stranger's", async () => {
  const { pass, offers, scene, settings, logged } = market();
  const outgoing = transports(goods({ wood: 1_000 }));
  const toSecond = outgoing.transports.map((route) => ({ ...route, coordinates: { x: 6, y: 5 } }));
  // Gives the number of visits so far, not those of this call, so an unchanged number means no
  // visit.
  const visitsAfter = async (ms: number, seen = transports()) => {
    offers().noteOutgoingForOffers(HOME, sendPage({ outgoing: seen }));
    await pass(ms);
    return scene.visits.length;
  };
  expect([await visitsAfter(0), await visitsAfter(HOUR - MINUTE), await visitsAfter(MINUTE)]).toEqual([1, 1, 2]);
  // Merchants on their way to an own village are no reason for an early check. To a stranger's
  // they are, but the same list seen twice counts once.
  expect(await visitsAfter(0, { ...outgoing, transports: toSecond })).toBe(2);
  expect([await visitsAfter(0, outgoing), await visitsAfter(0, outgoing)]).toEqual([3, 3]);

  settings.offersMode = 'off';
  expect(offers().projectOffers()).toMatchObject({ villages: [], checks: [] });
  expect([await pass(), await pass()]).toEqual([null, null]);
  offers().noteOffersPass('market-off');
  expect(logged('not running')).toEqual(['🏪 MARKET | Offers not running: offers mode is off [offers-off].']);
});

// The number counts visits over three passes: one at the start and, if the change matters to
// village 1, one more. The third pass shows that a change brings just one early check.
test.each<[string, (settings: MarketSettings) => void, number]>([
  ['the mode', (settings) => Object.assign(settings, { offersMode: 'live' }), 2],
  [
    'its rows',
    (settings) => Object.assign(settings.villages, { 1: { ...GROUP, offerTemplates: [LUMBER, LUMBER] } }),
    2,
  ],
  ['the reserve', (settings) => Object.assign(settings, { donorReservePercent: 0 }), 2],
  ['the hours between checks', (settings) => Object.assign(settings, { offersCheckMinMinutes: 5 }), 2],
  ['another village', (settings) => Object.assign(settings.villages, { 2: { give: false, receive: true } }), 1],
])('once the owner has changed %s, a village does not wait for the check planned before', async (_, change, visits) => {
  const { pass, scene, settings } = market();
  settings.offersMode = 'dry-run';
  await pass();
  change(settings);
  await pass(MINUTE);
  await pass(MINUTE);
  expect(scene.visits).toHaveLength(visits);
});

test('a change that the owner makes during a check brings the next check at once', async () => {
  const { pass, game, settings } = market();
  settings.offersMode = 'dry-run';
  // The owner's change comes in while the list is read. The check ends in the mode it began with,
  // and the next pass visits again after a minute instead of an hour.
  game.showList = (list) => {
    settings.offersMode = 'live';
    return list;
  };
  expect(await pass()).toMatchObject({ requestedMode: 'dry-run', villages: 1, planned: 3 });
  expect(await pass(MINUTE)).toMatchObject({ villages: 1, offered: 3 });
});
