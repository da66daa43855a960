/*
 * Starts the real control server on a local port and uses its page in a browser. The status comes
 * from a made-up scene with three villages, while commands end in mocks, so a test lays down the
 * answer before it presses anything. Server and browser are shared by the file; each test opens
 * its own page through newPage, checks at the end that no fault was collected, and closes it.
 */
import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { transform } from 'esbuild';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { createStatusScene } from '../src/control/status/statusScene.fixture.ts';
import { createControlServer } from '../src/control-server/controlServer.ts';
import { launchBrowser } from './browser.fixture.ts';

const PAGE_FOLDER = join(import.meta.dirname, '../src/control-ui');

const { startControlServer, stopControlServer } = createControlServer();
const getStatusSnapshot = createStatusScene({ villageCount: 3 }).buildControlStatusSnapshot;
const executeCommand = vi.fn();
const updateVillageSettingsCommand = vi.fn();

let browser: Browser;
let address = '';

beforeAll(async () => {
  browser = await launchBrowser();
  // Port 0 lets the system pick a free one, so the address is known only after the start.
  const options = { port: 0, getStatusSnapshot, executeCommand, updateVillageSettingsCommand };
  const { port } = await startControlServer(options);
  address = `http://127.0.0.1:${port}`;
});

afterEach(() => {
  // Drops recorded calls and any answer left unused, which the next test would otherwise receive.
  vi.resetAllMocks();
});

afterAll(async () => {
  await browser.close();
  await stopControlServer();
});

async function newPage(): Promise<{ page: Page; faults: unknown[] }> {
  const page = await browser.newPage();
  const faults: unknown[] = [];
  page.on('pageerror', (error) => faults.push(error));
  // Compiled as the build does it.
  await page.route(/\.[jt]s$/, async (route) => {
    // A request for a .js file is answered from the .ts file of the same name. Only the last part
    // of the path counts, so the scripts have to lie directly in the page folder.
    const name = basename(route.request().url()).replace(/\.js$/, '.ts');
    const { code } = await transform(await readFile(join(PAGE_FOLDER, name), 'utf8'), { loader: 'ts' });
    await route.fulfill({ contentType: 'text/javascript', body: code });
  });
  return { page, faults };
}

test('the control page shows the bot and switches its modules', async () => {
  const { page, faults } = await newPage();
  // As through a dead tunnel.
  await page.route('**/api/status', () => {});
  await page.goto(address);
  await page.getByText('The bot does not answer.').waitFor();
  expect(await page.locator('[role="switch"]:not([aria-checked])').count()).toBe(0);
  await page.unroute('**/api/status');

  const farm = page.getByRole('switch', { name: 'Farm' });
  await expect.poll(() => farm.textContent()).toBe('On');
  expect(await page.locator('#villages li').count()).toBe(3);
  expect(await page.locator('#state').textContent()).toBe('running');

  // The served status still has the farm on, so Off can only come from the snapshot within the
  // answer to the command.
  const snapshot = createStatusScene({ isFarmEnabled: false }).buildControlStatusSnapshot();
  executeCommand.mockResolvedValueOnce({ success: true, snapshot });
  await farm.click();
  await expect.poll(() => farm.textContent()).toBe('Off');
  expect(executeCommand).toHaveBeenCalledWith('farm.toggle');

  updateVillageSettingsCommand.mockResolvedValueOnce({ success: false, reason: 'bot-not-ready' });
  await page.getByRole('switch', { name: 'Village 2' }).click();
  await expect.poll(() => page.locator('#answer').textContent()).toBe('Only while the bot is running.');
  // Village 2 was on, so its switch asks for the opposite.
  expect(updateVillageSettingsCommand).toHaveBeenCalledWith('2', { enabled: false });
  expect(faults).toEqual([]);
  await page.close();
});

test('the control page says why nothing happens', async () => {
  const { page, faults } = await newPage();
  await page.goto(address);
  const runNow = page.getByRole('button', { name: 'Run now' });
  // Taken apart so that each press below can replace the last result of one module and leave the
  // rest as it was.
  const { farm, npcExchange, ...rest } = getStatusSnapshot();
  const press = async (index: number, snapshot: unknown) => {
    executeCommand.mockResolvedValueOnce({ success: true, snapshot });
    await runNow.nth(index).click();
  };
  const lastResult = { action: 'skip', reason: 'No runnable farmlists' };
  await press(0, { ...rest, npcExchange, farm: { ...farm, manualCycle: { lastResult } } });
  await page.getByText('The run ended: no runnable farmlists.').waitFor();
  const lastExchange = { redeemed: false, step: 'skipped-below-threshold' };
  const manual = { ...npcExchange.manual, lastResult: lastExchange };
  await press(1, { ...rest, farm, npcExchange: { ...npcExchange, manual } });
  await page.getByText('The run ended: skipped below threshold.').waitFor();

  const bot = { state: 'auth-failed', lastError: null, reason: 'login-refused' };
  // Nothing is pressed after this; the message has to come with the page's next request for the
  // status.
  await page.route('**/api/status', (route) => route.fulfill({ json: { ...getStatusSnapshot(), bot } }));
  await page.getByText('The game refused the user name or the password.').waitFor();
  expect(faults).toEqual([]);
  await page.close();
});
