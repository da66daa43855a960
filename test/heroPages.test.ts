/*
 * Checks the reading of the hero and the sending of him on adventures, first through whole tasks
 * in a practice world, then through parsers fed with hand-written markup. openHero builds a world,
 * a signed-in tab and a store for each test and passes the same tools to reading and exploring, so
 * what one call stores is what the next one finds. The adventure tests guard one rule above
 * others: a press goes out once, is stored as unknown before its request is answered, and a
 * refused one leaves no stored press. The markup tests share one tab with blank pages.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { runAdventureListRead } from '../src/modules/hero/adventures/adventureRead.ts';
import { ARMED, NO_DODGE, RULES } from '../src/modules/hero/adventures/adventures.fixture.ts';
import { runAdventureTask } from '../src/modules/hero/adventures/adventureTask.ts';
import type { AdventureTaskInputs } from '../src/modules/hero/adventures/adventureTaskTypes.ts';
import { createHeroPageAdapter, type HeroPageAdapter } from '../src/modules/hero/heroPage/heroPageAdapter.ts';
import { HERO_PAGE_SELECTORS, type HeroPageSelectors } from '../src/modules/hero/heroPage/heroPageSelectors.ts';
import { runHeroReadTask } from '../src/modules/hero/heroPage/heroReadTask.ts';
import { readAdventureListEvidenceInPage } from '../src/modules/hero/heroPage/parsers/adventureList.page.ts';
import { parseAdventureListEvidence } from '../src/modules/hero/heroPage/parsers/adventureList.ts';
import { readHeroAttributesEvidenceInPage } from '../src/modules/hero/heroPage/parsers/attributes.page.ts';
import { parseHeroAttributesEvidence } from '../src/modules/hero/heroPage/parsers/attributes.ts';
import { readCombatSimulatorEvidenceInPage } from '../src/modules/hero/heroPage/parsers/simulatorHero.page.ts';
import { parseCombatSimulatorHeroEvidence } from '../src/modules/hero/heroPage/parsers/simulatorHero.ts';
import { readTopBarHeroEvidenceInPage } from '../src/modules/hero/heroPage/parsers/topBar.page.ts';
import { parseTopBarHeroEvidence } from '../src/modules/hero/heroPage/parsers/topBar.ts';
import { readHero } from '../src/modules/hero/heroPage/readHero.ts';
import { SIMULATOR_SELECTORS } from '../src/modules/hero/simulator/form/simulatorSelectors.ts';
import { openTestStore, TIMING } from '../src/modules/hero/state/hero.fixture.ts';
import type { StateRead } from '../src/modules/hero/state/heroStore.ts';
import { createHeaderClick } from '../src/modules/navigation/headerClick.ts';
import { recoverFromBlockingDialogOverlay } from '../src/modules/pageSafety/blockingDialog.ts';
import { hitsShowDialogOverlay } from '../src/modules/pageSafety/gameDialogs.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { installPageInputGate } from '../src/utils/pageInputGate.ts';
import type { Scenario } from '../world/scenario.ts';
import type { StatePatch } from '../world/switches.ts';
import { createPracticeWorld } from '../world/world.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openSignedIn } from './signedIn.fixture.ts';

type Setting = { scenario?: Scenario; states?: StatePatch };

/** Where a page never shows what is waited for, the wait is cut to this. */
const IN_VAIN_MS = 3_000;

/**
 * The real header click with its dialog recovery, but with a page cover that never blocks. That a
 * covered page stops a press is tested through the input gate instead.
 */
const clickVillageViewControl = createHeaderClick({
  dialogs: { hitsShowDialogOverlay, recoverFromBlockingDialogOverlay },
  pageCover: { isPageCoverBlocking: () => false, reportPageCoverSuspect() {} },
});

let browser: Browser;

beforeAll(async () => {
  browser = await launchBrowser();
  setHumanPace(50);
});
afterAll(async () => {
  setHumanPace(1);
  await browser.close();
});
beforeEach(() => {
  for (const level of ['log', 'warn', 'debug'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
// Without this the gate installed by a test would refuse input in the tests after it.
afterEach(() => {
  vi.restoreAllMocks();
  installPageInputGate(null);
});

const stateOf = <State>(read: StateRead<State>) => (read.ok ? read.state : null);

async function openHero({ scenario = {}, states = {} }: Setting = {}) {
  const world = createPracticeWorld({ scenario });
  world.switches.set(states);
  const tab = await openSignedIn(browser, world);
  const files = openTestStore();
  const { store } = files;
  // Adapters made here share the tab and differ in timings alone, so the patient and the impatient
  // one can be mixed within a test.
  const adapter = (timings = TIMING) => createHeroPageAdapter(asGamePage(tab), { timings, clickVillageViewControl });
  const villages = world.state().villages.map(({ id, name, x, y }) => ({ id: String(id), name, x, y }));
  const tools = { heroPage: adapter(), store, villages, shouldStop: () => null, onAttempt() {} };
  // These values let a press through: armed, 90 seconds left, no stop and no closed gate. Tests
  // replace one of them at a time; with 66 seconds left the task already refuses.
  const live: AdventureTaskInputs['live'] = {
    gateInput: () => ARMED,
    remainingMs: () => 90_000,
    timing: TIMING,
    pressShouldStop: () => null,
    lastGate: () => null,
  };

  return {
    world,
    tab,
    files,
    store,
    tools,
    live,
    impatient: adapter({ ...TIMING, heroPageTimeoutMs: IN_VAIN_MS }),
    // changes come last and replace whole entries. A test that alters one part of live or heroPage
    // has to spread the rest back in.
    explore: (changes: Partial<AdventureTaskInputs> = {}) =>
      runAdventureTask({
        ...tools,
        live,
        settings: RULES,
        autoDodge: () => NO_DODGE,
        onPress() {},
        homeReadAfterMs: null,
        refreshHero: async () => ({ ...(await runHeroReadTask(tools)), interrupted: false }),
        ...changes,
      }),
    // Counts requests that reached the world, not clicks tried, so a press is proven by its
    // effect.
    explorePresses: () => world.ledger.of('request').filter(({ address }) => address.endsWith('/explore')).length,
    adventures: () => stateOf(store.readAdventures()),
    runs: () => stateOf(store.readRuns())?.runs,
    async [Symbol.asyncDispose]() {
      await tab.context().close();
      files[Symbol.dispose]();
    },
  };
}

describe('reading the hero', () => {
  test('at home, again from his own page, on the way, and through a page that proves nothing', async () => {
    await using hero = await openHero({ states: { hero: { tabs: 'four' } } });
    const { world, tab, store, tools } = hero;
    const home = { villageId: '20001', name: 'Oakford', mapId: 77_582 };
    expect(await runHeroReadTask(tools)).toMatchObject({ code: 'HERO_READ_DONE', home, pageProven: true });
    expect(stateOf(store.readDecision())?.heroInputs).toMatchObject({
      heroState: { status: 'home', healthPercent: 90, fightingStrength: 8_350, mounted: true },
      heroDetails: {
        experience: 1_284,
        speedFieldsPerHour: 14,
        offBonus: { percent: 0 },
        items: { fightingStrength: 250 },
      },
    });

    // Changed in the world alone, so 55 must come from a new look at the page and not from the
    // store.
    world.state().hero.health = 55;
    const read = await readHero(tools);
    expect(read).toMatchObject({ heroState: { healthPercent: 55 } });
    const reuse = read.kind === 'read' ? read : null;
    expect(await readHero({ ...tools, reuse })).toMatchObject({ reused: true, home });

    world.state().hero.health = 90;
    await runHeroReadTask(tools);
    await hero.explore();
    // The earlier read is offered again, but the hero is on his way. Exact equality shows that the
    // old values are not passed on once the page hints at his absence.
    expect(await readHero({ ...tools, reuse, readWhenAway: false })).toEqual({ kind: 'away-hint', awayHint: true });
    expect(await runHeroReadTask(tools)).toMatchObject({ code: 'HERO_AWAY_HINT', awayHint: true, home });
    expect(store.readHeroAwayRead().away).toMatchObject({ targetX: -5, targetY: 8, arrivalAt: expect.any(String) });

    await tools.heroPage.leaveToResourceView();
    // Takes the links to the hero and the map away, so the top bar has to do; the reload is needed
    // for the open page to show the change.
    world.switches.set({ frame: { heroAndMapLinks: 'none' } });
    await tab.reload();
    // No home and no proof of the page this time, just the hint. The stored decision keeps the
    // last full read: the home village, and the status home from before he left.
    expect(await runHeroReadTask(tools)).toEqual({ code: 'HERO_AWAY_HINT', awayHint: true });
    expect(stateOf(store.readDecision())).toMatchObject({
      home,
      heroRead: { homeMapId: 77_582, topBarAttemptedAt: expect.any(String) },
      heroInputs: { heroState: { status: 'home' } },
    });
  });

  // The flag says whether the portrait was clicked before the failure. Only the doubled link fails
  // ahead of any click; the other pages are found wrong after it.
  test.each<[StatePatch, string, boolean]>([
    [{ frame: { heroAndMapLinks: 'twice' } }, 'hero-portrait-not-unique', false],
    [{ hero: { content: 'missing' } }, 'hero-page-not-proven', true],
    [{ hero: { tabs: 'five' } }, 'hero-tabs-unexpected', true],
    [{ hero: { content: 'twoAttributes' } }, 'hero-attributes-not-proven', true],
  ])('%j: %s', async (states, reason, portraitClicked) => {
    await using hero = await openHero({ states });
    // A page that does not prove itself is given up at the end of a wait, so these cases take the
    // adapter with the short one.
    const heroPage = reason.endsWith('not-proven') ? hero.impatient : hero.tools.heroPage;
    // On a busy machine the short wait may end a step sooner.
    await expect.poll(heroPage.openHeroAttributes).toMatchObject({ ok: false, reason, portraitClicked });
  });

  test('a read that may not begin touches nothing', async () => {
    await using hero = await openHero();
    // A stop before the start gives back just its code, yet is stored with the phase it fell in,
    // so the state still tells where the run ended.
    expect(await runHeroReadTask({ ...hero.tools, shouldStop: () => 'OASIS_YIELDED' })).toEqual({
      code: 'OASIS_YIELDED',
    });
    expect(stateOf(hero.store.readDecision())?.lastStop).toMatchObject({ code: 'OASIS_YIELDED', phase: 'top-bar' });
    // Both files are made unreadable under the running store. The tasks must then stop with their
    // code rather than start from nothing and press something.
    hero.files.put('decision.json', '');
    hero.files.put('adventures.json', '');
    expect(await runHeroReadTask(hero.tools)).toEqual({ code: 'OASIS_STATE_UNREADABLE' });
    expect(await hero.explore()).toEqual({ code: 'HERO_ADVENTURE_STATE_UNREADABLE' });
    expect(hero.world.ledger.of('press')).toEqual([]);
  });

  test("the simulator's hero is the one of the hero page", async () => {
    await using hero = await openHero({ scenario: { hero: { mounted: false, damageReduction: 3 } } });
    await hero.tab.goto(`${hero.world.worldUrl}/build.php?gid=16&tt=3`);
    const simulator = hero.tab.locator(SIMULATOR_SELECTORS.root);
    expect(
      parseCombatSimulatorHeroEvidence(
        await simulator.evaluate(readCombatSimulatorEvidenceInPage, SIMULATOR_SELECTORS),
      ),
    ).toMatchObject({
      heroState: { healthPercent: 90, fightingStrength: 8_350, mounted: false, homeVillageId: '20001' },
      details: { damageReduction: 3, homeVillageName: 'Oakford' },
    });
  });
});

describe('an adventure', () => {
  test('is explored with one press, far down a long list, and no second one follows', async () => {
    // The lakes lie far off, from x 60 to 179, and fill the rows before the cave, which comes last
    // at index 120. So the right row has to be found deep in a long list.
    const far = Array.from({ length: 120 }, (_, n) => ({
      x: 60 + n,
      y: 90,
      place: 'lake',
      title: 'Lake',
      hard: false,
    }));
    const adventures = [...far, { x: -9, y: 5, place: 'cave', title: 'Cave', hard: true }];
    // The page data name a wrong danger. The stored press still has to say hard, which is what the
    // row's icon shows.
    await using hero = await openHero({ scenario: { adventures }, states: { adventures: { dataDanger: 'wrong' } } });

    expect(await hero.explore()).toEqual({
      code: 'HERO_ADVENTURE_STARTED',
      outcome: 'started',
      leaveFailed: false,
      pageProven: true,
    });
    expect(hero.world.state().adventures.map(({ place }) => place)).toEqual(far.map(() => 'lake'));
    const { arrivalAt = '' } = hero.adventures()?.away ?? {};
    const journey = hero.world.state().movements.find(({ kind }) => kind === 'adventure');
    expect(Math.abs(Date.parse(arrivalAt) - (journey?.arrivesAt ?? 0))).toBeLessThan(10_000);
    expect(hero.adventures()?.lastPress).toMatchObject({
      outcome: 'started',
      rowIndex: 120,
      danger: 'hard',
      arrivalAt,
    });
    expect(hero.runs()).toMatchObject([{ outcome: 'adventure-started', place: 'cave', arrivalAt }]);
    expect(hero.store.readHeroAwayRead().away).toMatchObject({
      arrivalAt,
      arrivalClock: expect.stringMatching(/^\d+:\d\d$/),
    });
    expect(hero.tab.url()).toMatch(/dorf1\.php$/);

    // Even a second run asked for after the first press finds the hero away and stops there; the
    // count of requests stays at one.
    const homeReadAfterMs = Date.parse(hero.adventures()?.lastPress?.at ?? '');
    expect(await hero.explore({ homeReadAfterMs })).toMatchObject({ reasons: ['ADVENTURE_HERO_AWAY'] });
    expect(hero.explorePresses()).toBe(1);
  });

  test.each<[Setting, string, string?]>([
    [{ scenario: { hero: { health: 0 } } }, 'ADVENTURE_HERO_AWAY'],
    [{ scenario: { adventures: [] } }, 'ADVENTURE_NONE'],
    [{ states: { adventures: { explore: 'disabledByClass', table: 'late' } } }, 'ADVENTURE_EXPLORE_DISABLED'],
    [{ states: { adventures: { rows: 'otherTime' } } }, 'ADVENTURE_LIST_UNPROVEN', 'duration-mismatch'],
    [{ states: { adventures: { table: 'short' } } }, 'ADVENTURE_LIST_UNPROVEN', 'count-mismatch'],
    [{ states: { adventures: { rows: 'moving' } } }, 'hero-explore-row-changed'],
  ])('is not pressed with %j', async (setting, reason, detail) => {
    await using hero = await openHero(setting);
    await hero.explore();
    const { lastTask, lastAttempt, lastPress = null } = hero.adventures() ?? {};
    expect([lastTask?.reasons, lastAttempt?.detail ?? undefined, lastPress]).toEqual([[reason], detail, null]);
    expect(hero.explorePresses()).toBe(0);
  });

  test('is not pressed when anything speaks against it, up to the last moment', async () => {
    await using hero = await openHero();
    const { tab, store, live, tools } = hero;
    const stopped = (code: string) => ({ live: { ...live, pressShouldStop: () => code } });
    // Runs act when the task has made its choice and is about to press, then goes on to the real
    // press. That is the gap in which the page can change.
    const afterChoice = (act: () => unknown): Partial<AdventureTaskInputs> => {
      const pressExplore: HeroPageAdapter['pressExplore'] = async (...press) => {
        await act();
        return tools.heroPage.pressExplore(...press);
      };
      return { heroPage: { ...tools.heroPage, pressExplore } };
    };
    const inRows = (selector: string, change: (element: Element) => void) =>
      afterChoice(() => tab.$eval(`.adventureList ${selector}`, change));
    // Reads work, but each write of the adventure state fails. A press must not go out then, as it
    // could not be recorded first.
    const full = { ...store, writeAdventures: () => ({ ok: false, error: 'hero-state-write-failed' }) as const };

    // Each case speaks against the press in its own way, through the task's inputs or, with
    // afterChoice, once the choice is made. In the shifted case the first row is appended to its
    // own table body, so it ends up last. The input gate stands last in the list, because a reload
    // does not lift it, whereas it does undo the edits made to the page.
    const cases: [Partial<AdventureTaskInputs>, string][] = [
      [{ live: { ...live, gateInput: () => ({ ...ARMED, mode: 'dry-run' }) } }, 'HERO_LIVE_MODE_OFF'],
      [{ live: { ...live, remainingMs: () => 66_000 } }, 'LIVE_BUDGET_SHORT'],
      [stopped('OASIS_YIELDED'), 'OASIS_YIELDED'],
      [stopped('OASIS_DISABLED'), 'OASIS_DISABLED'],
      [{ live: { ...live, lastGate: () => 'HERO_ADVENTURES_OFF' } }, 'HERO_ADVENTURES_OFF'],
      [{ store: full }, 'HERO_ADVENTURE_STATE_WRITE_FAILED'],
      [inRows('tbody tr', (row) => row.parentElement?.append(row)), 'hero-explore-row-shifted'],
      [inRows('tr:last-child button', (button) => button.after(button.cloneNode())), 'hero-explore-button-not-unique'],
      [inRows('button', (button) => button.setAttribute('disabled', '')), 'hero-explore-disabled'],
      [afterChoice(() => installPageInputGate({ isBlocked: () => true })), 'hero-explore-page-covered'],
    ];
    for (const [changes, expected] of cases) {
      const onPress = vi.fn();
      const { code, blockers = [code] } = await hero.explore({ ...changes, onPress });
      // onPress may have been called, but its last value must be null, so that no press is left
      // announced.
      expect([blockers, hero.adventures()?.lastPress ?? null, onPress.mock.lastCall?.[0] ?? null]).toEqual([
        [expected],
        null,
        null,
      ]);
      await tab.reload();
    }
    // Ten cases, yet just two entries in the run log, both dry runs: a refusal is not by itself a
    // run.
    expect(hero.runs()?.map(({ outcome }) => outcome)).toEqual(['adventure-dry-run', 'adventure-dry-run']);
    expect(hero.explorePresses()).toBe(0);
  });

  test.each([
    ['ignored', 'not-started'],
    ['unclear', 'unknown'],
  ] as const)('whose press is %s is stored as %s, and was unknown before the click', async (explore, outcome) => {
    await using hero = await openHero({ states: { adventures: { explore } } });
    const before: unknown[] = [];
    // Looks at the store when the request leaves, before the world has answered. fallback then
    // hands the request on to the handlers registered earlier. One entry in before also means that
    // there was one request.
    await hero.tab.route('**/explore', (route) => {
      before.push(hero.adventures()?.lastPress?.outcome);
      return route.fallback();
    });
    // Takes the short wait for the press alone, since the result it waits for does not come; the
    // rest keeps its normal timings.
    await hero.explore({ heroPage: { ...hero.tools.heroPage, pressExplore: hero.impatient.pressExplore } });
    expect([before, hero.adventures()?.lastPress?.outcome]).toEqual([['unknown'], outcome]);
    expect(hero.runs()).toMatchObject([{ outcome: `adventure-${outcome}` }]);
  });

  test('whose page could not be left holds up no later one', async () => {
    await using hero = await openHero();
    const pressExplore = async () => {
      await hero.tab.$eval('a.resourceView', (link) => link.remove());
      throw new Error('gone');
    };
    const first = await hero.explore({ heroPage: { ...hero.tools.heroPage, pressExplore } });
    expect(first).toMatchObject({ outcome: 'unknown', leaveFailed: true, pageProven: false });
    expect(await runAdventureListRead(hero.tools)).toMatchObject({ code: 'HERO_ADVENTURES_READ', pageProven: true });

    // The gate input reports the failed leave, and still this run has to reach a press.
    const live = { ...hero.live, gateInput: () => ({ ...ARMED, leaveFailed: true }) };
    expect(await hero.explore({ live, homeReadAfterMs: Date.now() })).toMatchObject({
      outcome: 'started',
      pageProven: true,
    });
  });
});

describe('on markup written by hand', () => {
  // A text pattern changes its first match, and $& in the replacement stands for the matched text,
  // so $&$& doubles it.
  type Edit = [from: string | RegExp, to: string];
  let tab: Page;

  beforeAll(async () => {
    tab = await browser.newPage();
    // Answers each request with a blank page, so the address can be visited without a network and
    // the path is real for a reader that looks at it.
    await tab.route('**', (route) => route.fulfill({ contentType: 'text/html; charset=utf-8', body: '' }));
  });

  async function read<Evidence>(
    path: string,
    markup: string,
    [from, to]: Edit,
    reader: (selectors: HeroPageSelectors) => Evidence,
  ) {
    if (!tab.url().endsWith(path)) await tab.goto(`https://game.test${path}`);
    await tab.evaluate(
      (html) => {
        // Scripts set through innerHTML do not run, so the adventure list's render call stays
        // plain text for the reader to search.
        document.body.innerHTML = html;
      },
      markup.replace(from, to),
    );
    return tab.evaluate(reader, HERO_PAGE_SELECTORS);
  }

  const TOP_BAR = `<div id="topBarHeroWrapper"><div id="topBarHero">
    <div class="heroStatus"><a href="/dorf1.php?newdid=123&x=1"><i class="heroRunning"></i></a></div></div></div>`;

  // An added class on the icon or a second link leaves the status unknown, with the reason named.
  // A village id with a letter in it, 12a, loses just the id: the status still holds.
  test.each<[Edit, object]>([
    [['', ''], { hint: { status: 'away', statusLinkVillageId: '123' } }],
    [
      ['heroRunning', 'heroRunning big'],
      { hint: { status: 'unknown' }, unknown: { status: 'top-bar-status-icon-unproven' } },
    ],
    [['</a>', '</a><a></a>'], { hint: { status: 'unknown' }, unknown: { status: 'top-bar-status-link-not-single' } }],
    [['123&', '12a&'], { hint: { status: 'away', statusLinkVillageId: null } }],
    [['Wrapper', ''], { reason: 'top-bar-hero-block-missing' }],
  ])('the top bar with %j', async (edit, expected) => {
    const evidence = await read('/dorf1.php', TOP_BAR, edit, readTopBarHeroEvidenceInPage);
    expect(parseTopBarHeroEvidence(evidence)).toMatchObject(expected);
  });

  // Traps are built in: an empty block of the same class stands before the real one, an unnamed
  // input before power, and numbers carry direction marks, a true minus sign or a dot for
  // thousands.
  const ATTRIBUTES = `<div class="heroAttributes"></div><div id="heroV2"><div class="heroAttributes">
    <div class="heroState"><i class="icon statusRunning_medium"></i><a href="karte.php?d=12345"> Oak  ford </a>
      <a href="/karte.php?x=-12&y=34">(\u221212|34)</a><p>in <span class="timerReact">0:12:34</span> at 5:20</p></div>
    <div class="stats"><div class="name"><i class="x attributeHealth_medium"></i></div><hr><div class="value">\u206687 %\u2069</div></div>
    <div class="inputRatio"><input><input name="power" value="100"><b class="denominator"><b class="value">8.350</b></b></div>
    <div class="inputRatio"><input name="offBonus" value="0"><b class="denominator"><b class="value">12.5 %</b></b></div>
    </div><ul class="heroEquipmentBenefits"><li><b class="benefit">+1,250 Fighting strength</b><b class="benefit">+3 damage reduction</b>
      <b class="benefit">+15 % experience</b><b class="benefit">+10% faster</b><b class="benefit">MOUNTS HERO</b></li></ul></div>`;

  // 8.350 is read as 8350, while 12.5 % and 0,5% keep their decimals. The timer 0:12:34 gives 12 ×
  // 60 + 34 = 754 seconds, and 1:75:00 is refused, as 75 is no count of minutes. What is found
  // twice, such as a benefit or the health, becomes null instead of the first value winning, and
  // the rest of the page is still read. Losing the page's own markers fails the whole read.
  test.each<[Edit, object]>([
    [
      ['', ''],
      {
        heroState: { status: 'away', healthPercent: 87, fightingStrength: 8_350, homeMapId: 12_345, mounted: true },
        details: {
          homeVillageName: 'Oak ford',
          offBonus: { points: 0, percent: 12.5 },
          unrecognizedBenefits: ['+10% faster'],
          items: { fightingStrength: 1_250, damageReduction: 3, experiencePercent: 15 },
          away: { targetX: -12, targetY: 34, targetLabel: '(-12|34)', arrivalInSeconds: 754, arrivalClock: '5:20' },
        },
      },
    ],
    [['87 %', '100.0%'], { heroState: { healthPercent: null }, unknown: { healthPercent: 'health-value-unreadable' } }],
    [[/<div class="name">.*?%.<\/div>/, '$&$&'], { heroState: { healthPercent: null } }],
    [['8.350', '0'], { heroState: { fightingStrength: null } }],
    [['12.5 %', '0,5%'], { details: { offBonus: { percent: 0.5 } } }],
    [['icon ', 'statusHome_medium '], { heroState: { status: 'unknown', homeMapId: null }, details: { away: null } }],
    [[/<a href="karte.*?<\/a>/, '$&$&'], { heroState: { status: 'away', homeMapId: null } }],
    [['0:12:34', '1:75:00'], { details: { away: { arrivalAt: null } } }],
    [
      ['MOUNTS HERO', '+5 damage reduction'],
      { heroState: { mounted: null }, details: { items: { damageReduction: null } } },
    ],
    [['heroState', ''], { reason: 'hero-attributes-page-markers-missing' }],
  ])('the attributes with %j', async (edit, expected) => {
    const evidence = await read('/hero/attributes/', ATTRIBUTES, edit, readHeroAttributesEvidenceInPage);
    expect(parseHeroAttributesEvidence(evidence)).toMatchObject(expected);
  });

  const STARTED = `<div class="adventureStarted old_ruin withIcon"><div class="heroState">
    <p>in <span class="timerReact">0:10:05</span> at 14:05</p></div></div>`;
  const TABLE = /<table.*<\/table>/s;
  // The village name holds an escaped quote and a closing brace, and more text follows the object.
  // The end of the data can therefore not be found by counting braces without regard to strings.
  const LIST = `<div id="heroAdventure"><div class="heroState"><p><i class="statusHome_medium"></i></p></div>
    <table class="adventureList"><tr><td class="place"><img class="a old_ruin" alt=" Ruin "></td>
      <td class="difficulty"><i class="frame"></i><i class="difficulty_hard"></i></td>
      <td class="duration"><b class="duration">\u200E0:10:02</b></td><td class="button"><button class="green"></button></td></tr></table></div>
    <script>HeroAdventure.render({ viewData : {"data":{"ownPlayer":{"hero":{"status":{"status":100},"homeVillage":{"name":"\\"}"},
      "adventures":[{"number":7,"place":"old_ruin","distance":2.3,"travelingDuration":600,"difficulty":0}]}}}}, more: 1});</script>`;

  // An object lists the fields expected, a string the detail of a refusal. The data give 600
  // seconds for the way: 0:10:02 on the page, 602 seconds, still agrees, while 603 does not. A
  // started adventure and a table exclude each other, and with neither the read is refused as
  // well.
  test.each<[Edit, object | string]>([
    [
      ['', ''],
      {
        hero: { status: 100, homeIconShown: true, isRegenerating: null, homeVillage: { name: '"}' } },
        adventures: [{ number: 7, placeLabel: 'Ruin', danger: 'hard', durationText: '0:10:02', exploreEnabled: true }],
      },
    ],
    [['green', 'disabled'], { adventures: [{ exploreEnabled: false }] }],
    [[TABLE, STARTED], { hero: null, started: { place: 'old_ruin', arrivalInSeconds: 605, arrivalClock: '14:05' } }],
    [[TABLE, STARTED.replace('14:05', '14:05:31')], { started: { arrivalClock: '14:05' } }],
    [[TABLE, STARTED.replace('at 14:05', 'hrs.')], { started: { arrivalClock: null } }],
    [[TABLE, STARTED.replace('withIcon', 'cave')], 'adventure-started-place-unreadable'],
    [[TABLE, STARTED.replace('0:10:05', 'soon')], 'adventure-arrival-unreadable'],
    [[TABLE, STARTED + STARTED], 'adventure-started-not-unique'],
    [[TABLE, `$&${STARTED}`], 'adventure-started-with-table'],
    [[TABLE, '$&$&'], 'table-not-unique'],
    [[TABLE, ''], 'table-not-unique'],
    [[/<script.*/s, '$&$&'], 'render-script-not-unique'],
    [['render(', 'draw('], 'render-script-missing'],
    [['viewData', 'data'], 'view-data-missing'],
    [['"data"', 'data'], 'view-data-unparsable'],
    [['ownPlayer', 'player'], 'hero-missing'],
    [[':100', ':"home"'], 'hero-status-unreadable'],
    [['"adventures"', '"quests"'], 'adventures-missing'],
    [['"old_ruin"', '"old_ruin, a"'], 'adventure-invalid'],
    [['a old_ruin', 'a cave'], 'place-mismatch'],
    [['frame', 'difficulty_hard'], 'danger-icon-missing'],
    [['</button>', '</button><p><button></button></p>'], 'explore-button-not-unique'],
    [['0:10:02', '10:02'], 'duration-unreadable'],
    [['0:10:02', '0:10:03'], 'duration-mismatch'],
  ])('the adventure list %#', async (edit, expected) => {
    const evidence = await read('/hero/adventures/', LIST, edit, readAdventureListEvidenceInPage);
    expect(parseAdventureListEvidence(evidence)).toMatchObject(
      typeof expected === 'string' ? { detail: expected } : expected,
    );
  });
});
