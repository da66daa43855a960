/*
 * Runs the Android page adapter, and the game modules that work on top of it, against a phone
 * fixture joined to a practice world. Most tests plug a back end of this process into the phone by
 * its lines, while the pipe test bundles the checks fixture and has the phone launch it. One
 * phone, one world and one scratch folder serve the whole suite, so the message log and the
 * world's ledger carry over from test to test. Tests that look at requests therefore note the
 * log's length first and read from there. Visibility is set back before each test, and other phone
 * settings must be restored by the test that changes them.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { withPageLock } from '../src/core/pageLock.ts';
import { resolveFarmListWrapperByKey } from '../src/modules/farm/page/farmLists.ts';
import { getSelectableRowIds } from '../src/modules/farm/page/rowBoxes.ts';
import { resolveStartButton } from '../src/modules/farm/page/startButtons.ts';
import { createFarmStartPress } from '../src/modules/farm/page/startPress.ts';
import { scrapeFarmListTargets } from '../src/modules/farm/page/targetRows.ts';
import { selectFarmListTargets } from '../src/modules/farm/page/targetSelection.ts';
import { clickWithProvenEffect } from '../src/modules/navigation/provenClick.ts';
import { createOpenRallyPoint } from '../src/modules/navigation/rallyPoint.ts';
import { createVillageViews } from '../src/modules/navigation/villageViews.ts';
import { recoverFromBlockingDialogOverlay } from '../src/modules/pageSafety/blockingDialog.ts';
import { hitsShowDialogOverlay, isUnidentifiedOverlayShown } from '../src/modules/pageSafety/gameDialogs.ts';
import { createLostPageRecovery } from '../src/modules/pageSafety/lostPage.ts';
import { checkPage } from '../src/modules/pageSafety/pageCheck.ts';
import { createGameSession } from '../src/modules/session/gameSession.ts';
import { createSelectedWorldStore } from '../src/modules/session/selectedWorld.ts';
import { createStoragePersistencePolicy } from '../src/modules/storage/persistencePolicy.ts';
import { createAndroidBrowserRuntime } from '../src/platform/android/browser/androidBrowserRuntime.ts';
import { createAndroidLoginInput } from '../src/platform/android/browser/loginInput.ts';
import { createPagePowerPolicy } from '../src/platform/android/browser/pagePowerPolicy.ts';
import { createGeckoPage } from '../src/platform/android/page/geckoPage.ts';
import { MAX_LINE_LENGTH } from '../src/platform/android/transport/lineReader.ts';
import { createLineTransport } from '../src/platform/android/transport/lineTransport.ts';
import type { ElementHandle } from '../src/utils/gamePage.ts';
import { typeIntoField } from '../src/utils/hand/typing.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { launchBrowser } from './browser.fixture.ts';
import { openPhone, type PhoneInWorld, skipsAndroidRoads } from './phone.fixture.ts';

/**
 * Has no gameWorldUrl, because the world's address is known only once beforeAll has opened the
 * phone. The login test adds it when saving.
 */
const WORLD = { wuid: '7b1e0c52-practice-1', name: 'Practice 1', avatarName: 'Ada', workspaceId: null };
/**
 * The expected ids and counts below depend on this exact shape. There are four paragraphs, of
 * which b is hidden by attribute and e is empty and so has no height. The title of c holds a comma
 * and a `>`, which a selector parser must not take for separators. The button changes its own text
 * when clicked, so "Press" proves that no click came through.
 */
const MARKUP = `
  <div id="outer" class="box"><p id="a">Cancel <b>all</b></p><p id="b" hidden>cancel</p>
    <div id="inner" class="box"><p id="c" title="x, y > z">Other</p><input id="d" type="checkbox" checked disabled></div>
  </div><p id="e"></p><input id="field" value="old"><button id="press" onclick="this.textContent = 'pressed'">Press</button>`;

let phone: PhoneInWorld['phone'];
let world: PhoneInWorld['world'];
let scratch: string;

/** The lower half of a back end in this process, joined to the phone by its lines. */
function plugIn() {
  // The arrow reads toPhone only when a line is written, which lets the transport exist before the
  // phone's end does. Nothing may be written until phone.plugIn has returned, or the read throws
  // because the constant is not yet set.
  const transport = createLineTransport({ writeLine: (line) => toPhone(line) });
  // A bare spy lets input through. A test shuts the gate by giving it an implementation that
  // throws.
  const inputGate = vi.fn();
  const notify = vi.fn();
  const page = createGeckoPage({ transport, inputGate, allowedOrigins: () => [world.lobbyUrl, world.worldUrl] });
  const toPhone = phone.plugIn({ write: transport.receive, close: transport.close });
  const power = createPagePowerPolicy({ page, isWorking: () => true, idleDelayMs: 1 });
  const browser = createAndroidBrowserRuntime({
    page,
    power,
    enterLoginField: createAndroidLoginInput({ notify }),
    lobbyUrl: () => world.lobbyUrl,
    shouldAbortStart: () => false,
  });
  return { transport, page, power, browser, inputGate, notify };
}

/** A document of the game's with markup of our own in it. */
async function showMarkup() {
  const backEnd = plugIn();
  await backEnd.page.goto(world.lobbyUrl);
  // Runs after goto, since a navigation replaces the document and the markup with it.
  // JSON.stringify turns the markup into a script string with its quotes and line breaks escaped.
  // The button's inline onclick still works when set through innerHTML.
  await phone.run(`document.body.innerHTML = ${JSON.stringify(MARKUP)}`);
  return backEnd;
}

/**
 * Handed to the page to run there, so it must use nothing but its argument. No match gives an
 * empty string.
 */
const idsOf = (elements: Element[]) => elements.map(({ id }) => id).join(' ');
const requestsSince = (mark: number) => phone.messages.slice(mark).map(({ cmd }) => cmd);

/**
 * Fails at the lookup itself when nothing was found, since expect.unreachable throws. Callers get
 * a handle that cannot be null.
 */
async function held(found: Promise<ElementHandle | null>): Promise<ElementHandle> {
  return (await found) ?? expect.unreachable('no such element');
}

describe.skipIf(skipsAndroidRoads())('in Firefox', () => {
  beforeAll(async () => {
    const opened = await openPhone({ scenario: { incoming: [] } });
    // The outer parentheses are needed: without them the brace would open a block instead of
    // assigning to the three variables above.
    ({ phone, world, scratch } = opened);
    setHumanPace(50);
    for (const method of ['log', 'warn', 'error', 'debug'] as const)
      vi.spyOn(console, method).mockImplementation(() => {});
    // Vitest runs a function returned from beforeAll as the teardown after the suite. The number
    // after it is the time limit for opening the phone, two minutes in milliseconds.
    return () => opened[Symbol.asyncDispose]();
  }, 120_000);
  // Some tests end with the phone hidden, the login test among them, so the next one must not
  // inherit that.
  beforeEach(() => phone.show());

  test('goes from a blank page over the login to a raid, with trusted taps and keys only', async () => {
    world.switches.set({ lobby: { playNow: 'refused' } });
    const { browser, notify } = plugIn();
    const persistence = createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status: 'ready' }));
    const selectedWorldStore = createSelectedWorldStore({ folder: () => scratch, persistence });
    selectedWorldStore.saveSelectedWorld({ ...WORLD, gameWorldUrl: world.worldUrl });
    const session = createGameSession({
      config: { lobbyUrl: world.lobbyUrl, username: 'Ada', password: 'practice' },
      selectedWorldStore,
      getWorkspaceBinding: () => null,
      pageCover: { refusePageCovered: () => false },
      leaveErrorPage: async () => true,
      noteSession() {},
      navigation: { clickWithProvenEffect },
      // Puts "old" into the field before handing over to the runtime, so the login succeeds only
      // if entry replaces what is there instead of adding to it.
      async enterLoginField(page, entry) {
        await phone.run(`document.querySelector(${JSON.stringify(entry.selector)}).value = 'old'`);
        await browser.enterLoginField(page, entry);
      },
    });
    const page = await browser.start();
    expect(page.url()).toBe(world.lobbyUrl);

    // A hidden page must stop the login at the first field. The exact list of notify calls shows
    // one notice, for the username, and none for the password.
    phone.hide();
    expect(await session.establishGameSession(page)).toMatchObject({ reason: 'login-input-failed' });
    expect(notify.mock.calls).toEqual([[{ code: 'android-login-needs-visible-page', field: 'username' }]]);
    // Counts from the very start of the phone's log, so this test has to run before those that
    // type.
    expect(requestsSince(0)).not.toContain('key');
    phone.show();
    expect(await session.establishGameSession(page)).toMatchObject({ success: true });

    // The phone stays hidden from here to the end of the test, so opening the rally point,
    // selecting a target and starting the list must work without a shown page.
    phone.hide();
    const { navigateToVillageView } = createVillageViews({
      dialogs: { hitsShowDialogOverlay, recoverFromBlockingDialogOverlay },
      pageCover: { isPageCoverBlocking: () => false, reportPageCoverSuspect: vi.fn() },
    });
    const openRallyPoint = createOpenRallyPoint({
      session,
      navigateToVillageView,
      pressUntilHeard: (_page, _address, press) => press(),
    });
    expect(await openRallyPoint(page, { tab: 'farm-list' })).toMatchObject({ success: true });
    const container = await held(resolveFarmListWrapperByKey(page, 'list:701'));
    // Intends just the first scraped target, while all selectable rows are passed beside it. The
    // result must therefore hold the single id 90001, and the ledger below must show one raid for
    // list 701.
    const selection = await selectFarmListTargets(page, {
      container,
      intendedTargets: (await scrapeFarmListTargets(container)).slice(0, 1),
      allSelectableRowIds: await getSelectableRowIds(container),
      availableByTroopType: { t1: 100 },
    });
    expect(selection).toMatchObject({ success: true, selectedTargetIds: ['90001'] });
    const { clickFarmStartButton } = createFarmStartPress({
      pageSafety: {
        isUnidentifiedOverlayShown,
        reportUnidentifiedDialogUntouched: vi.fn(),
        refuseIfPageCovered: async () => false,
      },
    });
    const start = await resolveStartButton(page, 0);
    // A missing start button makes the expression falsy without a press, and toBe(true) then
    // fails.
    expect(start && (await clickFarmStartButton(page, start.button, 0))).toBe(true);

    // A function, so that each poll filters the ledger afresh until the world has recorded the
    // start. The expected array has one entry, so a list started twice would not match.
    const starts = () => world.ledger.of('change').filter(({ change }) => change === 'farm list started');
    await expect.poll(starts).toMatchObject([{ facts: { list: 701, raids: 1 } }]);
    // Events made by script are not trusted, while real input is. Looking for the start button
    // among the touches first keeps the last check from passing on an empty list.
    const touches = [...world.ledger.of('press'), ...world.ledger.of('hand')];
    expect(touches.map(({ element }) => element)).toContain('button.startFarmList');
    expect(touches.filter(({ trusted }) => !trusted)).toEqual([]);
  });

  test('finds what the desktop finds', async () => {
    const { page } = await showMarkup();
    // Results come in document order, so `#c, #a` gives "a c". Text matching ignores case and
    // folds runs of spaces: "CANCEL  all" finds a, whose text is "Cancel all", and plain "cancel"
    // also finds the hidden b. In the last row the later siblings of a are b, the second child,
    // and inner, the third.
    for (const [selector, ids] of Object.entries({
      '#c, #a': 'a c',
      'p:visible': 'a c',
      '.box:visible > p:has-text("CANCEL  all")': 'a',
      'p:has-text("cancel")': 'a b',
      '.box:has(> p:visible:has-text("Other"))': 'inner',
      'p:not(:visible)': 'b e',
      '[title="x, y > z"]:visible + input': 'd',
      '#a ~ :is(p, div):nth-child(n + 2)': 'b inner',
    })) {
      expect(await page.$$eval(selector, idsOf), selector).toBe(ids);
    }
    const inner = await held(page.$('#inner'));
    // Searches from a handle stay below it. `#outer p` finds nothing although c lies inside outer,
    // because outer is above the handle, and `.box` does not match the handle's own element.
    for (const [selector, ids] of Object.entries({ ':scope > p': 'c', '> input': 'd', '#outer p': '', '.box': '' })) {
      expect(await inner.$$eval(selector, idsOf), selector).toBe(ids);
    }
    const boxes = page.locator('.box');
    // The inner locator is tried relative to each box. Both boxes contain the checkbox, but it is
    // a direct child of inner alone.
    expect(await boxes.filter({ has: page.locator(':scope > input') }).evaluateAll(idsOf)).toBe('inner');
    // c lies in both boxes and is still listed once.
    expect(await boxes.locator('p').evaluateAll(idsOf)).toBe('a b c');
    expect(await boxes.nth(-1).getAttribute('id')).toBe('inner');
    // Reading text needs a single match, and two boxes fit here.
    await expect(boxes.textContent()).rejects.toMatchObject({ code: 'several-elements' });
    await expect(page.$('p >')).rejects.toThrow('not a valid selector');

    const box = page.locator('#d');
    expect([await box.isChecked(), await box.isDisabled(), await box.isVisible()]).toEqual([true, true, true]);
    expect([await page.locator('#b').boundingBox(), await page.locator('#no').isVisible()]).toEqual([null, false]);
    expect(page.viewportSize()).toEqual({ width: 1280, height: 720 });
  });

  test("runs functions among the page's own scripts, and waits for what comes late", async () => {
    const { page } = await showMarkup();
    // The three waits begin before the change that ends them and are awaited after it.
    // waitForFunction reports true and not the stock object it saw, and waiting for a detached
    // element gives null.
    const late = Promise.all([
      page.waitForFunction(() => Reflect.get(window, 'stock')),
      page.locator('#late').textContent(),
      page.waitForSelector('#a', { state: 'detached' }),
    ]);
    await phone.run(`(window.stock = { wood: 7 }, document.querySelector('#a').outerHTML = '<i id="late">here</i>')`);
    expect(await late).toEqual([true, 'here', null]);
    // The function runs in the page and cannot reach variables of this test, so the number travels
    // as an argument: 7 wood plus 1 gives 8.
    expect(await page.evaluate(async ({ more }) => Reflect.get(window, 'stock').wood + more, { more: 1 })).toBe(8);
    expect(await page.evaluate('document.querySelector("#c").id')).toBe('c');
    expect((await page.evaluateHandle(() => 5)).asElement()).toBeNull();
    await expect(page.evaluate(() => JSON.parse('{'))).rejects.toThrow('SyntaxError');
    // b is in the document but hidden, and the default wait is for a visible element, so the 100
    // ms run out.
    await expect(page.waitForSelector('#b', { timeout: 100 })).rejects.toMatchObject({ code: 'android-page-timeout' });
    await expect(page.waitForResponse(() => true)).rejects.toMatchObject({ code: 'android-adapter-unsupported' });
    await expect(page.goto('https://www.travian.com/')).rejects.toMatchObject({ code: 'android-navigation-refused' });
  });

  test('types over a field, scrolls to a far one, and calls a touch off when the gate shuts under it', async () => {
    const { page, inputGate } = await showMarkup();
    // e stands before the field, so its new height pushes the field below the 720 pixels of the
    // viewport and typing has to scroll first.
    await phone.run(`document.querySelector('#e').style.height = '1500px'`);
    await typeIntoField(page, page.locator('#field'), 'Né 1+', { site: 'test' });
    expect(await page.locator('#field').inputValue()).toBe('Né 1+');

    // A missing box falls back to the point 0, 0. The 5 added pixels move the touch from the
    // button's corner to its inside.
    const { x = 0, y = 0 } = (await page.locator('#press').boundingBox()) ?? {};
    await page.mouse.move(x + 5, y + 5);
    await page.mouse.down();
    // The gate shuts while the touch from mouse.down is still open.
    inputGate.mockImplementation(() => expect.unreachable('covered'));
    // Taken after the press, so the message for that touch is not counted.
    const mark = phone.messages.length;
    // mouse.up and mouse.down are passed without their object, so they must work without `this`.
    for (const input of [
      page.mouse.up,
      page.mouse.down,
      () => page.mouse.wheel(0, 1),
      () => page.keyboard.press('a'),
    ]) {
      await expect(input()).rejects.toThrow('covered');
    }
    await expect(page.keyboard.type('a')).rejects.toThrow('covered');
    // Five refused inputs leave one message, the cancel of the open touch. The others send
    // nothing, and the button keeps its text because a cancelled touch makes no click.
    expect(phone.messages.slice(mark)).toMatchObject([{ cmd: 'touch', action: 'cancel' }]);
    expect(await page.locator('#press').textContent()).toBe('Press');
  });

  test('handles die with their hold and their document, and a navigation leaves no call hanging', async () => {
    const { page, transport } = await showMarkup();
    // Handles taken inside a hold end with it, even though the document is still the same. The
    // second paragraph is asked for, so an empty result would fail here too.
    const ofHold = await withPageLock(() => page.$$('p'));
    await expect(ofHold[1]?.getAttribute('id')).rejects.toMatchObject({ code: 'handle-stale' });

    const body = await held(page.$('body'));
    // The catch is attached at once, so the rejection that comes during the reload is already
    // handled and its code can be read later.
    const hanging = page.evaluate('new Promise(() => {})').catch((error) => error.code);
    // This wait starts in the old document, whose body lacks the element, so just the reloaded one
    // can satisfy it. Unlike the running evaluation, a selector wait must live through the reload.
    const nextDocument = page.waitForSelector('#accountAvatars', { state: 'attached' });
    await page.reload();
    expect(await hanging).toBe('bridge-gone');
    await nextDocument;
    await expect(body.evaluate(({ localName }) => localName)).rejects.toMatchObject({ code: 'handle-stale' });
    expect(transport.pendingCount()).toBe(0);
  });

  test('comes back from an error page, from a strange one, and from a crash', async () => {
    const { page, browser } = await showMarkup();
    // Expects the page to have lost its bridge and to name the address that failed. The connection
    // comes back before recovery, because reentering loads the lobby again. For the strange page
    // the phone is already online and that step changes nothing.
    const comeBackFrom = async (address: string) => {
      await expect.poll(page.readBridgeLocation).toEqual({ bridge: false, href: null });
      await expect.poll(() => page.failedAddress?.()).toBe(address);
      expect(await checkPage(page)).toMatchObject({ finding: 'no-header' });
      phone.setOnline(true);
      const { leaveErrorPage } = createLostPageRecovery({
        isDeaf: () => false,
        isDetectingAttacks: () => false,
        sendMessage: vi.fn(),
        reenterGame: () => page.goto(world.lobbyUrl).then(() => true),
      });
      expect(await leaveErrorPage(page)).toBe(true);
      expect(await page.readBridgeLocation()).toEqual({ bridge: true, href: world.lobbyUrl });
    };
    phone.setOnline(false);
    await expect(page.reload()).rejects.toMatchObject({ code: 'android-navigation-failed' });
    await comeBackFrom(world.lobbyUrl);
    // The owner followed a link that leaves the game.
    await phone.run(`void (location.href = 'http://forum.test/')`);
    await comeBackFrom('http://forum.test/');

    const onGone = vi.fn();
    browser.onGone(onGone);
    await browser.start();
    // Left open on purpose, to show that a crash ends a waiting navigation with a code of its own.
    const hanging = page.waitForNavigation().catch((error) => error.code);
    await phone.crash();
    expect(await hanging).toBe('android-page-crashed');
    // The crash reaches the listener once and leaves no page, yet the next start brings a new one.
    // After a cut of the line, start is refused with android-page-closed.
    expect([onGone.mock.calls.length, browser.getTravianPage()]).toEqual([1, null]);
    expect((await browser.start()).url()).toBe(world.lobbyUrl);

    phone.cutOff();
    expect(onGone).toHaveBeenLastCalledWith(expect.objectContaining({ code: 'android-page-closed' }));
    await expect(browser.start()).rejects.toMatchObject({ code: 'android-page-closed' });
  });

  test('a hidden page is idled, resumed before the next hold, and untouched after a failed resume', async () => {
    const { page, power } = await showMarkup();
    const work = () => withPageLock(() => page.locator('p').count());
    power.install();
    // Registered with the test runner, so the policy is removed even when an expectation fails.
    onTestFinished(power.uninstall);
    phone.hide();
    await work();
    await expect.poll(phone.isIdle).toBe(true);

    phone.failResumes('no-paint');
    // Marked while the page is idle, so the log from here begins with the resume requests.
    const mark = phone.messages.length;
    await expect(work()).rejects.toMatchObject({ code: 'android-page-resume-refused', reason: 'no-paint' });
    phone.failResumes(null);
    expect(await work()).toBe(4);
    // The first resume is refused and no eval follows it, which shows that the work did not run.
    // The second succeeds, and then the count reaches the page. The slice leaves out what comes
    // later, such as the page being idled again.
    expect(requestsSince(mark).slice(0, 3)).toEqual(['bg-resume', 'bg-resume', 'eval']);
  });

  test('over two real pipes: both checks pass, bad lines are refused, and a cut ends every call', async () => {
    await showMarkup();
    const entry = join(scratch, 'entry.mjs');
    const source = fileURLToPath(new URL('androidChecks.fixture.ts', import.meta.url));
    // Bundles the TypeScript entry and its imports into one module that Node can run from the
    // scratch folder.
    await build({ entryPoints: [source], outfile: entry, bundle: true, platform: 'node', format: 'esm' });
    const backEnd = await phone.launch({ entry, appData: join(scratch, 'data') });

    // Starts listening before the write, so the notice cannot be missed.
    const refused = phone.next({ type: 'log' });
    // Sends broken JSON, a valid value that is no message object, an empty line, and a command
    // whose text alone has the maximum length, so that its whole line is too long. The echo after
    // it shows that the transport still works.
    phone.write(`{"type":\n[1]\n\n{"type":"command","name":"echo","text":"${'x'.repeat(MAX_LINE_LENGTH)}"}\n`);
    expect((await refused).text).toContain('was refused');
    // The three signs take 2, 3 and 4 bytes in UTF-8, so the text is 1.8 million bytes. It arrives
    // in pieces that may split a character, and the reader must join them correctly.
    const text = 'ä€😀'.repeat(200_000);
    // Compared with === so that a failure does not print both huge strings.
    expect((await phone.ask('echo', { type: 'echo' }, { text })).text === text).toBe(true);

    expect(await phone.ask('selfcheck', { type: 'report' })).toMatchObject({
      pass: true,
      lines: expect.arrayContaining([
        expect.stringMatching(/^page https:\S+ readyState complete, \d+ elements$/),
        'page world {"page":1}',
        'background visible',
      ]),
    });
    // Unlike the self-check, which may report further lines, the probe must give exactly these six
    // in this order.
    expect(await phone.ask('input-probe', { type: 'report' })).toMatchObject({
      pass: true,
      lines: [
        'PASS button click trusted (pointer touch)',
        'PASS typed text reached the field ("Ab")',
        'PASS key events trusted',
        expect.stringMatching(/^PASS wheel drag scrolled the container \(scrolled: 0 -> \d+\)$/),
        expect.stringMatching(/^PASS the page saw the scroll/),
        expect.stringMatching(/"content":\d+} \(the page's content policy forbids evaluation\)$/),
      ],
    });

    // Waits for an eval request to reach the phone, so the cut comes while the calls are open.
    await phone.ask('hang', { cmd: 'eval' });
    phone.cutOff();
    expect(await backEnd.exited).toBe(0);
    // The pattern is anchored at both ends, so nothing else may be printed, and the close notice
    // must come before the ends of the calls. The navigation's code is fixed, the other two are
    // left open.
    expect(backEnd.output()).toMatch(/^pipe closed\ncalls ended: android-page-closed \S+ \S+\n$/);
  });

  test("relays the web view's calls, replies and events", async () => {
    const { transport } = plugIn();
    // Answers with the arguments it was given and then sends an event. The view must get the reply
    // under its own id 7, although the back end answers by requestId.
    transport.onCommand('ui-call', ({ requestId, args }) => {
      transport.send({ type: 'ui', kind: 'reply', requestId, ok: true, value: args });
      transport.send({ type: 'ui', kind: 'event', channel: 'bot:log', payload: 2 });
    });
    const folder = join(scratch, 'view');
    mkdirSync(folder);
    writeFileSync(join(folder, 'index.html'), '<title>view</title>');
    // The listener is set before the call is posted, so the view cannot miss the answer.
    writeFileSync(
      join(folder, 'shim.js'),
      `window.heard = [];
       talovenUiBridge.onmessage = ({ data }) => heard.push(JSON.parse(data));
       talovenUiBridge.postMessage('{"kind":"call","id":7,"method":"getBotStatus","args":[1]}');`,
    );
    // The browser is disposed when the test ends, whether it passes or throws.
    await using chromium = await launchBrowser();
    const view = await chromium.newPage();
    await phone.showControlPage(view, { uiFolder: folder, shimFolder: folder });
    await expect
      .poll(() => view.evaluate('heard'))
      .toEqual([
        { kind: 'reply', id: 7, ok: true, value: [1] },
        { kind: 'event', channel: 'bot:log', payload: 2 },
      ]);
  });
});
