import { createCleanPage } from '../src/modules/farm/page/cleanPage.ts';
import { readFarmLists } from '../src/modules/farm/page/farmLists.ts';
import { FARM_LIST_WRAPPER_SELECTOR } from '../src/modules/farm/page/selectors.ts';
import { scrapeFarmListTargets } from '../src/modules/farm/page/targetRows.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { launchBrowser } from '../test/browser.fixture.ts';
import { createPracticeWorld } from '../world/world.ts';
import { medianWaitMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const LISTS = 10;
const ROWS = 100;
const SIZE = `${LISTS} farm lists of ${ROWS} rows`;
const LIMIT = { unit: 'ms', limit: 1_000 };

/** What it takes to read a big farm-list page in a real browser. */
export async function bench(): Promise<BenchRow[]> {
  const browser = await launchBrowser();
  const { log, warn } = console;
  try {
    const world = createPracticeWorld({ scenario: { incoming: [], farmland: { lists: LISTS, rows: ROWS } } });
    for (const list of world.state().farmLists) list.expanded = true;
    const context = await browser.newContext({ viewport: { width: 1280, height: 720 } });
    await world.attach(context);
    const tab = await context.newPage();
    await tab.goto(world.lobbyUrl);
    await tab.click('button.playNow');
    await tab.waitForURL('**/dorf1.php');
    await tab.goto(`${world.worldUrl}/build.php?id=39&gid=16&tt=99`);
    const page = asGamePage(tab);

    Object.assign(console, { log() {}, warn() {} });
    const look = await medianWaitMs(() => readFarmLists(page));
    const sweep = await medianWaitMs(() => createCleanPage().sweepFarmListsClean(page));
    const targets = await medianWaitMs(async () => {
      for (const list of await page.$$(FARM_LIST_WRAPPER_SELECTOR)) await scrapeFarmListTargets(list);
    });
    return [
      { name: `${SIZE}, one look at all`, value: look, ...LIMIT },
      { name: `${SIZE}, proven free of ticks`, value: sweep, ...LIMIT },
      { name: `${SIZE}, every target read`, value: targets, ...LIMIT },
    ];
  } finally {
    Object.assign(console, { log, warn });
    await browser.close();
  }
}
