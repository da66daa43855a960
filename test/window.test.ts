/*
 * Opens a browser window on a small page and checks the bridge to the command object, the window's
 * own questions and the ways in which it ends. Calls go from the page to the operations handed
 * over in openWindow, and log entries go the other way through logged to the listeners in the
 * page. One window is shared by nearly all tests, so their order counts: one test closes it, the
 * next needs it closed, and the last opens a window of its own. Tests before the closing one have
 * to leave the page usable for those that follow.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { type ControlWindow, openControlWindow } from '../desktop/window.ts';
import { COMMAND_EVENTS, COMMAND_OPERATIONS, createCommandObject } from '../src/control/commandObject.ts';
import type { LogEntry } from '../src/logging/logStore.ts';
import { letGo } from '../src/utils/letGo.ts';
import { createListeners } from '../src/utils/listeners.ts';
import { SCENES } from '../ui/preview/scenes.ts';

/**
 * The policy forbids connections, so a call from the page cannot go out by fetch and the bridge
 * has to do without it.
 */
const PAGE = `<!doctype html>
<meta http-equiv="Content-Security-Policy" content="default-src 'self'; connect-src 'none'; frame-src 'none'">
<title>Page</title><script src="page.js"></script>`;
/**
 * The keys are taken in the page's first script, so an object that was added later would make it
 * fail. The heard list starts empty with every load.
 */
const SCRIPT = `
globalThis.keysAtFirst = Object.keys(vurizozEzi);
globalThis.heard = [];
vurizozEzi.onLog(({ message }) => heard.push(message));`;
const CONTROL_PAGE = 'https://taloven.invalid/index.html';

const logged = createListeners<[LogEntry]>();
const log = (message: string) => logged.notify({ timestamp: 1, level: 'info', message });
/**
 * The answer repeats the argument, so one call shows both that the argument arrived and that the
 * answer came back.
 */
const selectGameWorld = vi.fn((wuid: string) => ({ success: false, reason: 'invalid-wuid', asked: wuid }) as const);

const folder = mkdtempSync(join(tmpdir(), 'window-'));
writeFileSync(join(folder, 'index.html'), PAGE);
writeFileSync(join(folder, 'page.js'), SCRIPT);

let window: ControlWindow;
let page: Page;

const openWindow = () =>
  openControlWindow(
    {
      commands: createCommandObject({
        selectGameWorld,
        getBotStatus: () => SCENES.calm({ now: Date.now() }).status,
        getAppSettings: () => ({ success: true, settings: { language: 'en', combineVillageVisits: false } }),
        // This operation always fails, so that the way of an error back to the page can be tested.
        startBot: () => Promise.reject(new Error('Cannot start while the application is stopping.')),
        onLog: logged.add,
      }),
      pageFolder: folder,
      profileFolder: join(folder, 'profile'),
      browserPath: process.env.TALOVEN_BROWSER ?? '/usr/bin/chromium',
      headless: true,
    },
    new AbortController().signal,
  );

beforeAll(async () => {
  window = await openWindow();
  page = window.page;
});
afterAll(() => window.close());

test('the page finds the whole command object before its first script runs, and cannot change it', async () => {
  expect(await page.evaluate('keysAtFirst')).toEqual([...Object.keys(COMMAND_OPERATIONS), ...COMMAND_EVENTS]);
  const attempts = ['vurizozEzi.startBot = 1', 'vurizozEzi = 1', 'delete globalThis.vurizozEzi'];
  for (const attempt of attempts) {
    // In strict mode a refused write throws a TypeError. Without 'use strict' it would be ignored
    // in silence, and there would be nothing to check.
    await expect(page.evaluate(`(() => { 'use strict'; ${attempt} })()`)).rejects.toThrow('TypeError');
  }
});

test('a call passes what the operation takes and brings back the answer; a failure fails it', async () => {
  // The operation takes one argument. The second one, the page's document, has to be dropped on
  // the way, and the back end sees a single call with 'w1'.
  const answer = await page.evaluate(`vurizozEzi.selectGameWorld('w1', document)`);
  expect(answer).toEqual({ success: false, reason: 'invalid-wuid', asked: 'w1' });
  expect(selectGameWorld).toHaveBeenCalledExactlyOnceWith('w1');
  await expect(page.evaluate('vurizozEzi.startBot()')).rejects.toThrow(
    'Cannot start while the application is stopping.',
  );
});

test('no other page takes the place of the control page, opens beside it or calls the back end', async () => {
  await page.evaluate(`location.href = 'https://example.com/'`);
  // The void keeps the new window's object from becoming the result that evaluate would try to
  // bring back.
  await page.evaluate(`void open('https://example.com/')`);
  // A second page may exist for a moment before it is closed, hence the poll. In the end the
  // context holds the control page alone.
  await expect.poll(() => page.context().pages()).toEqual([page]);
  expect(page.url()).toBe(CONTROL_PAGE);

  const intruder = `<script>globalThis.callTaloven?.('selectGameWorld', ['intruder'])</script>`;
  // The navigation may fail or be overtaken by the way back, and either is fine here. What counts
  // is that the page ends at the control address and that the intruder's call was not carried out.
  await Promise.allSettled([page.goto(`data:text/html,${intruder}`)]);
  await page.waitForURL(CONTROL_PAGE);
  expect(selectGameWorld).not.toHaveBeenCalledWith('intruder');
});

test('the mouse’s back button leads nowhere: what is typed stays', async () => {
  // A global variable lives as long as the document, so it would be lost if the page were loaded
  // again or left.
  await page.evaluate(`globalThis.typed = 'half a form'`);
  expect(await page.goBack()).toBeNull();
  expect(await page.evaluate('globalThis.typed')).toBe('half a form');
});

test('events arrive in order, in a page that was loaded again too', async () => {
  const heard = () => page.evaluate('heard.join()');
  // After a load the page may not be listening yet, so every poll logs another 'begin' until one
  // is heard. Several may arrive, which is why the pattern below looks at the end of the list.
  const begin = () => {
    log('begin');
    return heard();
  };
  // The first round takes the page as it is and the second loads it again, which gives a new
  // script with a new subscription.
  for (const load of [() => {}, () => page.reload()]) {
    await load();
    await expect.poll(begin).toContain('begin');
    for (const message of ['a', 'b']) log(message);
    // A new hash keeps the same document, so the subscription has to outlive it and 'c' must still
    // follow 'a' and 'b'.
    await page.evaluate(`location.hash = 'farm'`);
    log('c');
    await expect.poll(heard).toMatch(/begin,a,b,c$/);
  }
  await expect(page.evaluate('vurizozEzi.onLog(1)')).rejects.toThrow('onLog requires a function callback.');
});

test('the owner confirms inside the window, and by nothing but the button', async () => {
  const question = { title: 'Leave?', lines: ['You lose access.'], cancelLabel: 'Cancel', confirmLabel: 'Leave' };
  /** Of the double click that led to the question. */
  const pressSecondHalf = async () => {
    await page.getByRole('button', { name: 'Leave' }).hover();
    await page.mouse.down({ clickCount: 2 });
    await page.mouse.up({ clickCount: 2 });
  };
  for (const { press, answer } of [
    { press: () => page.getByRole('button', { name: 'Leave' }).click(), answer: true },
    { press: () => page.getByRole('button', { name: 'Cancel' }).click(), answer: false },
    { press: () => page.keyboard.press('Escape'), answer: false },
    { press: () => page.reload(), answer: false },
    { press: () => pressSecondHalf().then(() => page.keyboard.press('Escape')), answer: false },
  ]) {
    // The promise is kept and awaited after the press. Awaiting it here would never end, since
    // nobody would have answered yet.
    const confirmed = window.dialogs.confirm(question);
    await page.getByRole('alertdialog', { name: 'Leave?' }).waitFor();
    await press();
    expect(await confirmed).toBe(answer);
    expect(await page.getByRole('alertdialog').count()).toBe(0);
  }
});

test('a question with a no of its own tells that from being dismissed', async () => {
  const question = { title: 'Let in?', lines: [], cancelLabel: 'Later', denyLabel: 'Deny', confirmLabel: 'Approve' };
  // Later and Escape both give null, so a caller can leave the matter open, while Deny is a
  // decision of its own.
  for (const { press, choice } of [
    { press: () => page.getByRole('button', { name: 'Approve' }).click(), choice: 'confirmed' },
    { press: () => page.getByRole('button', { name: 'Deny' }).click(), choice: 'denied' },
    { press: () => page.getByRole('button', { name: 'Later' }).click(), choice: null },
    { press: () => page.keyboard.press('Escape'), choice: null },
  ]) {
    const decided = window.dialogs.decide(question);
    await page.getByRole('alertdialog', { name: 'Let in?' }).waitFor();
    await press();
    expect(await decided).toBe(choice);
  }

  // With neither a confirm nor a deny label the question is a mere notice: it has one button, and
  // pressing it gives null.
  const told = window.dialogs.decide({ title: 'Too late', lines: [], cancelLabel: 'OK' });
  await page.getByRole('alertdialog', { name: 'Too late' }).getByRole('button').click();
  expect(await told).toBeNull();
});

test('the owner chooses which file is read, and where one is saved', async () => {
  // The wait is set up before the dialog is asked for, or the event could pass before anyone
  // listens.
  const chosen = page.waitForEvent('filechooser');
  const path = window.dialogs.chooseFile();
  await (await chosen).setFiles(import.meta.filename);
  expect(await path).toBe(import.meta.filename);

  // The browser's own save dialog cannot be worked from here, so it is replaced by one that
  // creates the file in the page's private storage. The handle stays in saved, and the content is
  // read back through it.
  await page.evaluate(`globalThis.showSaveFilePicker = async ({ suggestedName }) =>
    globalThis.saved = await (await navigator.storage.getDirectory()).getFileHandle(suggestedName, { create: true })`);
  expect(await window.dialogs.saveText({ fileName: 'settings.json', text: '{}' })).toBe('settings.json');
  expect(await page.evaluate('saved.getFile().then((file) => file.text())')).toBe('{}');

  // A browser reports a save dialog that the user closed as an AbortError. It has to come out as
  // null, not as a failure.
  await page.evaluate(`globalThis.showSaveFilePicker = async () => { throw new DOMException('', 'AbortError') }`);
  expect(await window.dialogs.saveText({ fileName: 'settings.json', text: '{}' })).toBeNull();
});

test('while the bot plays, closing the window is a question; loading its page again is none', async () => {
  // The status is read before and after the reload, so on both occasions the page knows of a bot
  // that plays. The reload in between has to go through without a question.
  await page.evaluate('vurizozEzi.getBotStatus()');
  await page.reload();
  await page.evaluate('vurizozEzi.getBotStatus()');
  const question = page.getByRole('alertdialog', { name: 'Close the window and stop the bot?' });
  // With runBeforeUnload the page is closed as if by hand, so it can object, and the call does not
  // wait for the page to be gone.
  await page.close({ runBeforeUnload: true });
  await question.getByRole('button', { name: 'Keep playing' }).click();
  // After the no the question is gone and the window still open, so the second attempt has to ask
  // anew. The yes to that one is what the next test builds on.
  await expect.poll(() => question.count()).toBe(0);
  await page.close({ runBeforeUnload: true });
  await question.getByRole('button', { name: 'Stop and close' }).click();
});

test('a closed window says so and leaves nothing behind', async () => {
  expect(await window.gone).toBe('closed');
  // Closing a window that is already gone has to be harmless, as afterAll does it once more.
  await window.close();
  // Nobody can answer in a closed window, so the question gives null at once instead of waiting
  // for ever.
  expect(await window.dialogs.chooseFile()).toBeNull();
});

test('a page that hangs, and can no longer be closed by hand, counts as crashed', async () => {
  // The intervals are faked before the window opens, so that those it sets run on the fake clock.
  // Timeouts stay real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const opened = await openWindow();
  onTestFinished(opened.close);
  let end = '';
  // The end of the window is noted on the side. Awaiting it would hold up the test, and an empty
  // string means that it is still open.
  letGo(opened.gone.then((how) => (end = how)));

  // Eight steps of 15 seconds make 120 seconds of fake time, which pass at once. The evaluate in
  // between takes real time, in which a page that is well can answer.
  const passTwoMinutes = async (isAnswering: boolean) => {
    for (let quarter = 0; quarter < 8; quarter += 1) {
      vi.advanceTimersByTime(15_000);
      if (isAnswering) await opened.page.evaluate('0');
    }
  };
  await passTwoMinutes(true);
  expect(end).toBe('');
  // The loop never ends and blocks the page's script, so this call gets no answer and must not be
  // awaited.
  letGo(opened.page.evaluate('while (true);'));
  await passTwoMinutes(false);
  await expect.poll(() => end).toBe('crashed');
});
