import { createCleanPage } from '../src/modules/farm/page/cleanPage.ts';
import { readFarmLists } from '../src/modules/farm/page/farmLists.ts';
import { FARM_LIST_WRAPPER_SELECTOR } from '../src/modules/farm/page/selectors.ts';
import { scrapeFarmListTargets } from '../src/modules/farm/page/targetRows.ts';
import { getHumanMs } from '../src/utils/pace.ts';
import { launchBrowser } from '../test/browser.fixture.ts';
import { createPracticeFarm } from '../test/practiceFarm.fixture.ts';
import { startPracticeGame } from '../test/practiceGame.fixture.ts';
import { medianWaitMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const LISTS = 10;
const ROWS = 100;
const SIZE = `${LISTS} farm lists of ${ROWS} rows`;
const LIMIT = { unit: 'ms', limit: 1_000 };
/** Enough for a dozen raids: a cycle of half a minute. */
const TROOPS = 200;

/** What a big farm-list page takes in a real browser: to read it, and to raid from it beyond what a person would take. */
export async function bench(): Promise<BenchRow[]> {
  const browser = await launchBrowser();
  const { log, warn, debug } = console;
  Object.assign(console, { log() {}, warn() {}, debug() {} });
  try {
    const farmland = { lists: LISTS, rows: ROWS };
    await using game = await startPracticeGame(browser, {
      scenario: { incoming: [], villages: { 20001: { troops: { t1: TROOPS } } }, farmland },
    });
    const { page, tab, world } = game;
    for (const list of world.state().farmLists) list.expanded = true;

    const { runFarmQueueCycle } = createPracticeFarm(game, { settings: {} });
    const before = { at: performance.now(), humanMs: getHumanMs() };
    await runFarmQueueCycle(page);
    const humanShare = (getHumanMs() - before.humanMs) / (performance.now() - before.at);

    await tab.reload();
    const look = await medianWaitMs(() => readFarmLists(page));
    const sweep = await medianWaitMs(() => createCleanPage().sweepFarmListsClean(page));
    const targets = await medianWaitMs(async () => {
      for (const list of await page.$$(FARM_LIST_WRAPPER_SELECTOR)) await scrapeFarmListTargets(list);
    });
    return [
      { name: `${SIZE}, one look at all`, value: look, ...LIMIT },
      { name: `${SIZE}, proven free of ticks`, value: sweep, ...LIMIT },
      { name: `${SIZE}, every target read`, value: targets, ...LIMIT },
      { name: `${SIZE}, page held beyond the hand's own time`, value: 100 * (1 - humanShare), unit: '%', limit: 20 },
    ];
  } finally {
    Object.assign(console, { log, warn, debug });
    await browser.close();
  }
}
