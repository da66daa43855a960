/*
 * Drives the village reader, the passive observer and the build executor against practice worlds
 * in a real browser. Tests prepare a world through its scenario and its switches, run a read or an
 * attempt, then compare the answer with the world's ledger, so a wrong press shows even if the
 * executor reports none. Mishaps that must strike in mid-attempt are timed by two helpers at the
 * end, which wrap the page's `evaluate` or one mouse method. The browser is shared, while each
 * test opens a site of its own and disposes of it when it ends.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { readStockBarInPage } from '../src/game/frame.page.ts';
import { createBuildExecutionCapabilityAuthority } from '../src/modules/economy/executor/buildExecutionCapability.ts';
import { readUpgradeBlockInPage } from '../src/modules/economy/executor/constructionAction.page.ts';
import type { ExecutorInput } from '../src/modules/economy/executor/executorInput.ts';
import type { ExecutorResult } from '../src/modules/economy/executor/executorResult.ts';
import { createPassiveVillageObserver } from '../src/modules/economy/reading/passive/passiveVillageObserver.ts';
import { readUpgradeCostInPage } from '../src/modules/economy/reading/stock.page.ts';
import { createBuildSnapshotStore } from '../src/modules/economy/store/buildSnapshotStore.ts';
import { approvalOf } from '../src/modules/economy/store/store.fixture.ts';
import type { NextBuildAttempt } from '../src/modules/economy/tasks/buildAttempt.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { netProductionOf } from '../world/model/stock.ts';
import { buildingStates } from '../world/pages/buildings/states.ts';
import type { StatePatch } from '../world/switches.ts';
import { launchBrowser } from './browser.fixture.ts';
import { type BuildSite, type BuildSiteSetting, levelOf, OAKFORD, openBuildSite } from './buildPage.fixture.ts';

/**
 * The attempts most tests share, with the levels they aim at: `FIELD` 7, `QUEUED_FIELD` 8 because
 * 7 counts as queued, `BUILDING` 11, and 1 for both new buildings. Tests derive variants by
 * spreading, so these objects stay unchanged.
 */
const FIELD = levelOf('upgrade-resource-field-to-level', [6, 'clayPit', 6]);
const QUEUED_FIELD = levelOf('upgrade-resource-field-to-level', [6, 'clayPit', 6], 7);
const BUILDING = levelOf('upgrade-building-to-level', [22, 'barracks', 10]);
const NEW = levelOf('construct-building', [27, 'cranny', 0]);
const NEW_FAR_DOWN = levelOf('construct-building', [27, 'trapper', 0]);
/**
 * One order on slot 6, the slot of `FIELD`. It makes `FIELD` itself refusable and is what
 * `QUEUED_FIELD` needs to be valid.
 */
const FIELD_UNDER_WAY = { village: { orders: [{ slot: 6 }] } };
const PRESSED = 'click-dispatched';

let browser: Browser;

// The pace is set for the whole module and not per site, so it is put back to 1 once all tests are
// through.
beforeAll(async () => {
  browser = await launchBrowser();
  setHumanPace(50);
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterAll(async () => {
  setHumanPace(1);
  await browser.close();
});

/**
 * A refusal carries a reason and is named by its code; a press has none, so its outcome is the
 * answer. One string can thus be compared in both cases.
 */
const answerOf = ({ reason, outcome }: ExecutorResult) => reason?.code ?? outcome;
/**
 * Same shape as the entries of `site.orders()`, for example [6, 7] for `FIELD`.
 */
const orderOf = ({ slotId, attemptedTargetLevel }: NextBuildAttempt) => [slotId, attemptedTargetLevel];

describe('reading a village', () => {
  test('walks both views, ends where it is told to, and shows the proven limit', async () => {
    // The site's config claims Plus while this player has none. The expected limit of 1 therefore
    // shows that the reader goes by what the page proves and not by the config.
    await using site = await openBuildSite(browser, { ...FIELD_UNDER_WAY, player: { plus: false } });
    const whole = await site.read();
    expect(whole).toMatchObject({
      did: OAKFORD,
      villageName: 'Oakford',
      complete: true,
      warnings: [],
      buildQueueLimit: 1,
      warehouseCapacity: 31_300,
      oldestPartObservedAt: whole.partsObservedAt.resourceFields,
      travianBuildQueue: { entries: [{ buildingName: 'Clay Pit', targetLevel: 7, timerCounting: true }] },
    });
    // The list of fields starts at slot 1, so index 5 is slot 6, the one with the order under way.
    // It still shows level 6, as the order for 7 is not finished.
    expect([whole.resourceFields.length, whole.mainBuildingSlots.length]).toEqual([18, 22]);
    expect(whole.resourceFields[5]).toEqual({ aid: '6', gid: 2, level: 6, underConstruction: true });
    expect(whole.mainBuildingSlots.slice(-3)).toMatchObject([
      { slotId: 38, empty: true, special: false },
      { buildingKey: 'rallyPoint', observedLevel: 10, special: true },
      { buildingKey: 'palisade', observedLevel: 6 },
    ]);
    expect(site.tab.url()).toContain('dorf1.php');

    // With `onlyView` the reader does not walk: the tab is on the resource view, so the building
    // view counts as not loaded. That explains the three presses below: two for the first read,
    // there and back, none for this one, and one for the last, which ends on the building view.
    expect((await site.read({ onlyView: 'building' })).warnings).toEqual(['snapshot-only-view-not-loaded']);
    expect((await site.read({ finalView: 'building' })).complete).toBe(true);
    expect(site.tab.url()).toContain('dorf2.php');
    expect(site.world.ledger.of('press')).toHaveLength(3);
  });

  test('is incomplete wherever the page leaves a doubt', async () => {
    await using site = await openBuildSite(browser, FIELD_UNDER_WAY);
    // Each row pairs one spoiled detail with the warnings it must raise, and completeness is
    // expected exactly where that list is empty. The disagreeing countdown is the row without
    // warnings: it must not make a read incomplete. Wall levels that differ raise two, since the
    // contradictory slot is also lacking from the scan.
    const doubts: [StatePatch, string[]][] = [
      [{ queue: { list: 'malformed' } }, ['travian-build-queue-structure-malformed']],
      [{ queue: { row: 'otherHandler' } }, ['travian-build-queue-event-id-invalid']],
      [{ queue: { row: 'noName' } }, ['travian-build-queue-name-invalid']],
      [{ queue: { row: 'twoNumbers' } }, ['travian-build-queue-level-invalid']],
      [{ queue: { countdown: 'disagreeing' } }, []],
      [{ village: { slots: 'oneMissing' } }, ['dorf2-slot-scan-incomplete']],
      [{ village: { slots: 'unknownSlot' } }, ['dorf2-slot-observation-invalid']],
      [{ village: { slots: 'wallLevelsDiffer' } }, ['dorf2-slot-observation-duplicate', 'dorf2-slot-scan-incomplete']],
    ];
    for (const [states, warnings] of doubts) {
      // The switch holds for one page, so it has to be set before the page loads, and the read has
      // to stay on that page. A walk to the other view would replace the spoiled document.
      site.world.switches.set(states, { pages: 1 });
      await site.tab.goto(`${site.world.worldUrl}/dorf2.php`);
      expect(await site.read({ onlyView: 'building' })).toMatchObject({ complete: warnings.length === 0, warnings });
    }

    // The tab is still on the building view. Without a known active village the reader must not
    // walk from there, so the fields are skipped and the ledger shows no press.
    site.world.switches.set({ frame: { activeVillage: 'unmarked' } }, { pages: 1 });
    await site.tab.reload();
    expect((await site.read()).warnings).toEqual([
      'active-village-not-detected',
      'not-on-dorf1-resource-fields-skipped',
    ]);
    expect(site.world.ledger.of('press')).toEqual([]);
  });

  test('the passive observer hands on each document once, without touching it', async () => {
    await using site = await openBuildSite(browser, FIELD_UNDER_WAY);
    const { world, tab, page } = site;
    const store = createBuildSnapshotStore();
    const heard = { onProduction: vi.fn(), onObserved: vi.fn(), onRecorded: vi.fn() };
    // All observers built here write to one store and report to the same spies, so the counts
    // below cover the whole test. World address and timeout vary, as two of the refusals further
    // down depend on them.
    const observerOf = (worldUrl: string | null, timeoutMs = 30_000) =>
      createPassiveVillageObserver({
        ...heard,
        timeoutMs,
        getSelectedGameWorldUrl: () => worldUrl,
        recordObservation: store.recordPassiveVillageObservation,
      });
    const { observe } = observerOf(world.worldUrl);
    // Loads a page with the given states, observes it once and returns the parts handed on or, on
    // refusal, the reason. Both cases can then be compared in one line.
    const see = async (address: string, states: StatePatch = {}, source = 'farm') => {
      world.switches.set(states, { pages: 1 });
      await tab.goto(world.worldUrl + address);
      const result = await observe(page, { source });
      return result.ok ? result.parts : result.reason;
    };

    // Puts the world a minute ahead. The observed time must come out later than `Date.now()`
    // below, which a timestamp from the test's own clock could not.
    world.skip(60_000);
    expect(await see('/dorf1.php')).toEqual([
      'resourceFields',
      'travianBuildQueue',
      'stock',
      'troopsAtHome',
      'movements',
    ]);
    // The flat list starts with the four figures of the first village in the state, which is
    // expected to be `OAKFORD`; figures of further villages would follow and are ignored.
    const [wood, clay, iron, crop] = world
      .state()
      .villages.flatMap((village) => netProductionOf(world.state(), village));
    expect(heard.onProduction.mock.lastCall).toMatchObject([
      { villageId: OAKFORD, production: { wood, clay, iron, crop } },
    ]);
    expect(Date.parse(heard.onProduction.mock.lastCall?.[0].observedAt)).toBeGreaterThan(Date.now());
    // The same document is observed again without a reload, so there is nothing to hand on.
    expect(await observe(page, { source: 'farm' })).toMatchObject({ reason: 'nothing-new' });
    expect(await see('/dorf2.php', {}, 'build')).toEqual(['mainBuildingSlots', 'travianBuildQueue', 'stock']);
    // `observe` has run three times by now, the second time with nothing new. `onObserved` is
    // expected for all three, `onRecorded` just once.
    expect([heard.onObserved.mock.calls.length, heard.onRecorded.mock.calls.length]).toEqual([3, 1]);
    // Neither page holds everything: the fields came from the first view, the building slots from
    // the second. That the snapshot is complete shows that the store joined the two.
    expect(store.getLatestBuildingSnapshot(OAKFORD)).toMatchObject({
      complete: true,
      activeBuildCount: 1,
      buildQueueLimit: 2,
      granaryCapacity: 31_300,
      troopsAtHome: { state: 'rows', troopTotal: 1126, assumed: false },
    });

    // Spoils precisely the three parts that the building view handed on before: stock, queue and
    // slots. With each of them in doubt nothing is left to record, and the page counts as bringing
    // nothing new.
    const doubts = {
      frame: { stock: 'unreadable' },
      queue: { list: 'malformed' },
      village: { slots: 'oneMissing' },
    } as const;
    expect(await see('/dorf2.php', doubts)).toBe('nothing-new');
    expect(await see('/dorf1.php', { frame: { villageData: 'stale' } })).toBe('village-mismatch');
    expect(await see('/dorf1.php', { frame: { activeVillage: 'unmarked' } })).toBe('village-not-detected');
    expect(await see('/build.php?id=1')).toBe('not-a-village-view');
    expect(await see('/dorf1.php', {}, 'hero')).toBe('record-refused');
    const url = () => `${world.worldUrl}/dorf2.php`;
    const refusals = await Promise.all([
      observerOf(null).observe(page, { source: 'farm' }),
      observerOf('https://ts2.practice.test').observe(page, { source: 'farm' }),
      observe({ url, evaluate: page.evaluate.bind(page) }, { source: 'farm' }),
      observe({ url, evaluate: () => Promise.reject(new Error('gone')) }, { source: 'farm' }),
      observerOf(world.worldUrl, 1).observe({ url, evaluate: () => new Promise(() => {}) }, { source: 'farm' }),
    ]);
    // An observation that went through would appear here as false and break the comparison.
    expect(refusals.map((result) => !result.ok && result.reason)).toEqual([
      ...['world-not-selected', 'world-mismatch', 'document-changed', 'read-failed', 'read-timeout'],
    ]);
    // The observer may read but not act, so neither presses nor entries under `hand` may have come
    // up in the whole test.
    expect([...world.ledger.of('press'), ...world.ledger.of('hand')]).toEqual([]);
  });
});

// These tests overlap in time, so a test must not change anything they share, such as the browser,
// the common attempts or the pace. Worlds, switches and wrapped methods belong to one site and can
// be changed freely.
describe.concurrent('the executor', () => {
  test.each<[string, NextBuildAttempt, BuildSiteSetting]>([
    ['a field', FIELD, {}],
    ['the field of a group', { ...FIELD, type: 'upgrade-resource-group-to-level' }, {}],
    ['a level on top of a queued one', QUEUED_FIELD, FIELD_UNDER_WAY],
    ['a building with a training form', BUILDING, {}],
    ['the wall', levelOf('upgrade-building-to-level', [40, 'palisade', 6]), {}],
    ['a new building', NEW_FAR_DOWN, {}],
  ])('orders %s with one press, on the read of the visit', async (_, next, setting) => {
    await using site = await openBuildSite(browser, setting);
    const result = await site.attempt(next, { reuse: true });
    expect(result).toMatchObject({
      outcome: PRESSED,
      attemptObservation: { source: 'visit' },
      target: { slotId: next.slotId },
      evidence: { cost: next.cost, postPress: { leftBuildPage: true }, preDispatchActualQueue: { complete: true } },
    });
    // The evidence must carry neither a checksum nor the host name of the practice world.
    expect(JSON.stringify(result.evidence)).not.toMatch(/checksum|practice\.test/);
    // The preset order of the queued case is not in this list, so `QUEUED_FIELD` must leave just
    // [6, 8].
    expect(site.orders()).toEqual([orderOf(next)]);
    expect(site.buttonsPressed()).toHaveLength(1);
  });

  test('reads the other view when only that can place an entry, and anew when the read of the visit is old', async () => {
    const fields = [0, 7, 7, 7, 7, 6, 7, 7, 7, 7, 6, 7, 7, 7, 7, 7, 6, 7];
    await using site = await openBuildSite(browser, { village: { fields, orders: [{ slot: 1 }] } });
    // Sets the executor's clock ten minutes ahead, which makes the visit's read too old although
    // it was only just taken. The attempt must then read afresh, name the refusal in its evidence
    // and still place the order.
    const getNowIso = () => new Date(Date.now() + 600_000).toISOString();
    expect(await site.attempt(NEW, { reuse: true, getNowIso })).toMatchObject({
      evidence: { observation: { source: 'fresh', refusal: 'visit-observation-too-old' } },
      attemptObservation: { snapshot: { oldestPartObservedAt: expect.any(String) } },
    });
    expect(site.orders()).toEqual([orderOf(NEW)]);
  });

  test('refuses what nobody authorised, and a slot that is not as planned, before any building page opens', async () => {
    await using site = await openBuildSite(browser, FIELD_UNDER_WAY);
    // A genuine token, but from another authority, so the executor has to check where a token
    // comes from and not merely that there is one.
    const foreignToken = await createBuildExecutionCapabilityAuthority().runAuthorized((token) => token);
    const otherWorld = { serverHost: 'https://ts2.practice.test', villageId: OAKFORD };
    const approvalElsewhere = approvalOf([], otherWorld);
    // Each row gives the expected code, the attempt and, where needed, what differs in the input.
    // A row should break one rule alone, or an earlier check would answer for it. For a foreign
    // server the approval is therefore moved along with the intended host, so the approval still
    // fits and the page's own host is what disagrees. Overriding `nextAttempt` leaves the
    // revalidation evidence on the old attempt, which yields the mismatch.
    const refusals: [string, NextBuildAttempt, Partial<ExecutorInput>?][] = [
      ['approval-binding-missing', FIELD, { approvalRecord: null }],
      ['approval-binding-invalid', FIELD, { approvalRecord: { ...approvalElsewhere, candidateDigest: 'edited' } }],
      ['approval-scope-mismatch', FIELD, { intendedVillageId: '20002' }],
      ['attempt-id-missing', FIELD, { attemptId: '' }],
      [
        'execution-ownership-missing',
        FIELD,
        { ownership: { kind: 'runtime-capability', capabilityToken: foreignToken } },
      ],
      ['revalidation-not-safe-candidate', FIELD, { revalidation: { ok: true, decision: 'waiting' } }],
      ['revalidation-evidence-missing', FIELD, { revalidation: { ok: true, decision: 'safe-candidate' } }],
      ['next-attempt-mismatch', FIELD, { nextAttempt: { ...FIELD, cost: NEW.cost } }],
      ['next-attempt-invalid', { ...FIELD, attemptedTargetLevel: 8 }],
      ['next-attempt-invalid', { ...QUEUED_FIELD, type: 'upgrade-resource-group-to-level' }],
      ['next-attempt-invalid', { ...FIELD, cost: null }],
      [
        'server-identity-mismatch',
        FIELD,
        { intendedServerHost: otherWorld.serverHost, approvalRecord: approvalElsewhere },
      ],
      ['pending-construction-at-slot', FIELD],
      ['pending-construction-at-slot', { ...QUEUED_FIELD, queuedTargetLevel: 8, attemptedTargetLevel: 9 }],
      ['building-key-mismatch', { ...FIELD, slotId: 11 }],
      ['observed-level-mismatch', { ...FIELD, slotId: 5 }],
      ['slot-not-found', { ...BUILDING, slotId: 41 }],
      ['slot-occupied', { ...NEW, slotId: 26 }],
      ['slot-empty-for-upgrade', { ...BUILDING, slotId: 27 }],
    ];
    // One after the other, as all rows share a single tab.
    for (const [code, next, differs] of refusals) expect(answerOf(await site.attempt(next, differs))).toBe(code);

    const { switches, worldUrl, ledger } = site.world;
    // The order on slot 6 now shows no name. Even an attempt on slot 22 is refused, because an
    // unreadable entry leaves the whole observation incomplete.
    switches.set({ queue: { row: 'noName' } }, { pages: 1 });
    await site.tab.reload();
    expect(answerOf(await site.attempt(BUILDING))).toBe('observation-incomplete');
    // Makes another village the active one, while the attempt is still meant for `OAKFORD`.
    await site.tab.goto(`${worldUrl}/dorf1.php?newdid=20002`);
    expect(answerOf(await site.attempt(FIELD))).toBe('village-identity-mismatch');
    // Looks at requests and not at presses, so a building page that was merely opened and left
    // again would show too.
    expect(ledger.of('request').filter(({ address }) => address.includes('build.php'))).toEqual([]);
  });

  /** What comes of an upgrade, and of a new building where that differs. ORDERED: the right order was taken. */
  const ORDERED = 'ordered';
  // Keys are the building switch and its state. Null or an absent second entry means that this
  // kind of attempt is not run for the fault. `ORDERED` stands for a press the game accepted,
  // `PRESSED` for one that went out while the game took no order, as with a used-up or dead
  // button.
  const FAULTS: Record<string, readonly [upgrade: string | null, construction?: string]> = {
    'page.late': [ORDERED],
    'page.missing': ['navigation-failed'],
    'page.slow': [ORDERED],
    'slot.other': ['navigation-failed', 'navigation-failed'],
    'identity.otherBuilding': ['navigation-failed', 'navigation-failed'],
    'identity.otherLevel': ['upgrade-block-identity-mismatch'],
    'village.other': ['navigation-failed', 'navigation-failed'],
    'upgradeBlock.missing': ['live-cost-unavailable'],
    'upgradeBlock.twice': ['upgrade-block-ambiguous'],
    'price.offByOne': ['live-cost-mismatch', 'live-cost-mismatch'],
    'button.disabled': ['construction-action-unavailable'],
    'button.disabledByClass': ['construction-action-unavailable'],
    'button.missing': ['construction-action-unavailable'],
    'button.onlyGold': ['construction-action-unavailable', 'construction-action-unavailable'],
    'button.twice': ['construction-action-ambiguous', 'construction-action-ambiguous'],
    'button.otherLevel': ['live-cost-mismatch'],
    'button.besideForms': [ORDERED, 'construction-action-ambiguous'],
    'order.usedUp': [PRESSED],
    'order.dead': [PRESSED, 'construction-action-identity-mismatch'],
    'order.otherSlot': ['construction-action-identity-unstable', 'construction-action-identity-mismatch'],
    'order.otherBuilding': ['construction-action-identity-unstable', 'construction-action-identity-mismatch'],
    'order.otherPath': ['construction-action-identity-unstable', 'construction-action-identity-mismatch'],
    'order.otherAction': ['construction-action-unavailable', 'construction-action-identity-mismatch'],
    'choice.twice': [null, 'construction-option-ambiguous'],
    'choice.hidden': [null, 'construction-action-unavailable'],
  };
  // Skips the first state of each switch and lists the rest, so a state added to the world gets a
  // test here by itself.
  const everyFault = Object.entries(buildingStates).flatMap(([name, [, ...states]]) =>
    states.map((state) => ({ name, state })),
  );

  test.each(everyFault)('gives no wrong order while building.$name is $state', async ({ name, state }) => {
    // A state without an entry gets a text that no attempt answers with, so its test fails until
    // the expected answer is written down.
    const [upgrade, construction] = FAULTS[`${name}.${state}`] ?? ['an answer for this new fault'];
    await using site = await openBuildSite(browser);
    site.world.switches.set({ building: { [name]: state } });
    for (const [next, expected] of [[FIELD, upgrade] as const, [NEW, construction] as const]) {
      if (!expected) continue;
      // Both attempts run on the same site, so each is judged by what it added. With
      // `button.besideForms` the field is ordered first; for the new building the list is cut
      // after that one entry and must be empty.
      const ordered = site.orders().length;
      const pressed = site.buttonsPressed().length;
      const result = await site.attempt(next);
      expect(answerOf(result)).toBe(expected === ORDERED ? PRESSED : expected);
      expect(site.orders().slice(ordered)).toEqual(expected === ORDERED ? [orderOf(next)] : []);
      // Ties the report to the ledger: one press of the green build button if the result says
      // attempted, none otherwise.
      expect(site.buttonsPressed().slice(pressed)).toEqual(result.attempted ? ['button.textButtonV1.green.build'] : []);
    }
  });

  // `answer` is matched in part, so it names just the fields that matter. `arrange` runs once the
  // site is open and before the attempt starts.
  type Mishap = {
    why: string;
    next: NextBuildAttempt;
    answer: object;
    reuse?: boolean;
    arrange?(site: BuildSite): void;
  };
  // This function and the three after it are sent to the browser and run there, so they can use
  // the page's document but no variable of this module. The added class alters how the button is
  // identified and leaves its order alone.
  const renameButtons = () => {
    for (const button of document.querySelectorAll('.section1 button')) button.classList.add('other');
  };
  // The opposite case: the button looks the same but its click would order gid 1. A check of the
  // looks alone would miss it.
  const changeOrders = () => {
    for (const button of document.querySelectorAll('.section1 button')) {
      button.setAttribute('onclick', (button.getAttribute('onclick') ?? '').replace(/gid=\d+/, 'gid=1'));
    }
  };
  // The copy keeps the id of the original, so the contract can no longer be told apart by it.
  const doubleContracts = () => {
    for (const contract of document.querySelectorAll('[id^="contract_building"]'))
      contract.after(contract.cloneNode(true));
  };
  // Leaves the button itself untouched and lays an empty layer over its section. The relative
  // position confines the layer to that section, and the z-index lifts it above the button.
  const coverButton = () => {
    for (const section of document.querySelectorAll('.section1')) {
      section.setAttribute('style', 'position:relative');
      section.insertAdjacentHTML('beforeend', '<div style="position:absolute;inset:0;z-index:9"></div>');
    }
  };
  // Without `details` the empty object matches whatever details the refusal carries.
  const refused = (code: string, details: object = {}) => ({ outcome: 'not-attempted', reason: { code, details } });
  const breaks = () => Promise.reject(new Error('The page is gone.'));

  test.each<Mishap & BuildSiteSetting>([
    {
      why: 'the price cannot be read',
      next: FIELD,
      answer: refused('live-cost-unavailable'),
      // The read itself rejects, in contrast to the unreadable stock further down, where the read
      // works but yields no number. Both must end in a refusal.
      arrange: (site) => beforeRead(site, readUpgradeCostInPage, breaks),
    },
    {
      why: 'the stock cannot be read',
      next: NEW,
      answer: refused('resource-balance-unavailable'),
      arrange: (site) => beforeRead(site, readStockBarInPage, breaks),
    },
    {
      why: 'the stock shows no number',
      next: FIELD,
      answer: refused('resource-balance-unavailable'),
      arrange: ({ world }) => world.switches.set({ frame: { stock: 'unreadable' } }),
    },
    {
      why: 'crop is short',
      village: { stock: [9_000, 9_000, 9_000, 0] },
      next: FIELD,
      answer: refused('resource-insufficient', { shortfall: { crop: { required: FIELD.cost?.crop } } }),
    },
    {
      why: 'the warehouse is too small',
      village: { buildings: { 20: null } },
      next: FIELD,
      answer: refused('storage-capacity-insufficient', { missing: 'warehouse' }),
    },
    {
      why: 'the builders are busy',
      ...FIELD_UNDER_WAY,
      player: { plus: false },
      next: BUILDING,
      answer: refused('construction-queue-capacity-unavailable', { actualQueueEntryCount: 1 }),
    },
    {
      why: 'the building is only promised',
      next: levelOf('construct-building', [27, 'tradeOffice', 0]),
      answer: refused('construction-option-prerequisites-pending'),
    },
    {
      why: 'the page does not count the queued level',
      ...FIELD_UNDER_WAY,
      next: QUEUED_FIELD,
      answer: refused('pending-construction-at-slot', { queuedNextLevelRefused: { offeredLevel: 7 } }),
      arrange: ({ world }) => world.switches.set({ building: { button: 'otherLevel' } }),
    },
    {
      why: 'the page counts it as finished',
      ...FIELD_UNDER_WAY,
      next: QUEUED_FIELD,
      answer: refused('pending-construction-at-slot', { queuedNextLevelRefused: { pageLevel: 7 } }),
      arrange: ({ world }) => world.switches.set({ building: { identity: 'otherLevel' } }),
    },
    {
      why: 'a construction that shows no slot yet may be on this one',
      village: { orders: [{ slot: 32, building: 'trapper' }] },
      next: NEW,
      answer: refused('reconciliation-incomplete', { unclearQueueEntries: [{ targetLevel: 1 }] }),
      // The trapper under way at slot 32 leaves its slot looking empty, so the queue entry for
      // level 1 cannot be placed. It might belong to slot 27, which `NEW` wants, hence the
      // refusal.
      arrange: ({ world }) => world.switches.set({ village: { newBuilding: 'empty' } }),
    },
    ...[FIELD, NEW].map((next) => ({
      why: `another village has become active before a press of ${next.type}`,
      next,
      reuse: true,
      answer: refused('visit-observation-invalid', { refusal: 'visit-observation-village-changed' }),
      // The visit's read was made while `OAKFORD` was active. Changing the active row on the
      // building's page, just before the stock is read there, must make that earlier read invalid.
      arrange: (site: BuildSite) =>
        beforeRead(site, readStockBarInPage, () =>
          site.tab.$eval('.listEntry.active', (row) => row.setAttribute('data-did', '20002')),
        ),
    })),
    {
      why: 'the button changes between two looks',
      next: FIELD,
      answer: refused('construction-action-identity-unstable', { recheckedCapability: 'build-now' }),
      // Strikes before the second read of the upgrade block: the first look finds the ordinary
      // button, the second a changed one. It could still build, as the rechecked capability says,
      // yet it is no longer the button that was checked.
      arrange: (site) => beforeRead(site, readUpgradeBlockInPage, () => site.tab.evaluate(renameButtons), 2),
    },
    {
      why: 'the button changes while the pointer moves',
      next: FIELD,
      answer: refused('construction-action-identity-unstable', { phase: 'pre-press' }),
      // The pointer moves after the earlier looks, so a further check between moving and pressing
      // has to catch this.
      arrange: (site) => beforeMouse(site, 'move', () => site.tab.evaluate(renameButtons)),
    },
    ...[
      { why: 'the button changes', change: renameButtons, contractStable: true },
      { why: 'the button comes to order another building', change: changeOrders, contractStable: true },
      { why: 'a second contract of the building comes up', change: doubleContracts, contractStable: false },
    ].map(({ why, change, contractStable }) => ({
      why: `${why} while the page scrolls`,
      next: NEW_FAR_DOWN,
      answer: refused('construction-action-identity-unstable', { contractStable }),
      // The trapper's contract lies far enough down for the mouse wheel to be used, which is when
      // the change strikes. The contract itself counts as unstable just when it is doubled, not
      // when its button changes.
      arrange: (site: BuildSite) => beforeMouse(site, 'wheel', () => site.tab.evaluate(change)),
    })),
    ...[FIELD, NEW].map((next) => ({
      why: `something comes over the button of ${next.type}`,
      next,
      answer: refused('construction-action-target-unclickable', { phase: 'pre-press' }),
      arrange: (site: BuildSite) => beforeMouse(site, 'move', () => site.tab.evaluate(coverButton)),
    })),
    {
      why: 'the mouse does not go down',
      next: NEW,
      answer: refused('build-click-not-dispatched', { errorPhase: 'pre-click' }),
      // The call fails before the button goes down, so the refusal can state with certainty that
      // nothing was dispatched. The test on `up` below is the counterpart.
      arrange: (site) => beforeMouse(site, 'down', breaks),
    },
  ])('presses nothing when $why', async ({ next, answer, reuse = false, arrange, ...setting }) => {
    // What is left in `setting` is the village and the player, plus `why`, which `openBuildSite`
    // does not read.
    await using site = await openBuildSite(browser, setting);
    arrange?.(site);
    expect(await site.attempt(next, { reuse })).toMatchObject(answer);
    expect([site.orders(), site.buttonsPressed()]).toEqual([[], []]);
  });

  test.each([FIELD, NEW])('presses nothing for $type once its task has left the queue', async (next) => {
    await using site = await openBuildSite(browser);
    expect(await site.attempt(next, { isStillQueued: () => false })).toMatchObject({ attempted: false });
    expect([site.orders(), site.buttonsPressed()]).toEqual([[], []]);
  });

  test.each([FIELD, NEW])('never calls a press of $type that went down "not attempted"', async (next) => {
    await using site = await openBuildSite(browser);
    // Releases the mouse for real and rejects afterwards, so the game takes the order while the
    // executor sees an error. It must then report an unknown outcome, since "not attempted" would
    // invite a second order. Calling `up` in here does not loop, because the helper has put the
    // original back by then.
    beforeMouse(site, 'up', () => site.tab.mouse.up().then(breaks));
    expect(await site.attempt(next)).toMatchObject({ attempted: true, outcome: 'dispatch-unknown', reason: null });
    expect(site.orders()).toEqual([orderOf(next)]);
  });
});

/** Lets something happen on the building's page before it is read for the nth time. */
function beforeRead({ page }: BuildSite, reader: unknown, happen: () => Promise<unknown>, nth = 1): void {
  // Bound to the page, because it is called below as a plain function and would lose its `this`.
  const evaluate = page.evaluate.bind(page);
  let reads = 0;
  page.evaluate = async (read, argument) => {
    // Recognises the reader by function identity, so the code under test has to pass the very
    // function imported here. The count goes up last in the condition, so other reads and other
    // pages do not use it up, and the event happens once. If it rejects, the read fails without
    // reaching the page.
    if (read === reader && page.url().includes('build.php') && ++reads === nth) await happen();
    return evaluate(read, argument);
  };
}

/** The same before the mouse first does something there. */
function beforeMouse(
  { page }: BuildSite,
  deed: 'move' | 'wheel' | 'down' | 'up',
  happen: () => Promise<unknown>,
): void {
  const { mouse } = page;
  const original = mouse[deed];
  const replacement = async (...where: number[]) => {
    // Movements on other pages, such as those of the walk between views, pass through and leave
    // the trap set.
    if (page.url().includes('build.php')) {
      // Restored before the event, so the trap springs once and the event may use the same mouse
      // method itself.
      Object.assign(mouse, { [deed]: original });
      await happen();
    }
    // Not reached if the event rejects, so with `breaks` the deed does not take place. The
    // original needs the mouse as its `this`.
    return Reflect.apply(original, mouse, where);
  };
  Object.assign(mouse, { [deed]: replacement });
}
