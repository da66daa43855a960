import { createCleanPage } from '../src/modules/farm/page/cleanPage.ts';
import { readFarmLists } from '../src/modules/farm/page/farmLists.ts';
import { FARM_LIST_WRAPPER_SELECTOR } from '../src/modules/farm/page/selectors.ts';
import { scrapeFarmListTargets } from '../src/modules/farm/page/targetRows.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { startBot } from '../test/rig/rig.ts';
import { medianWaitMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const LISTS = 10;
const ROWS = 100;
const SIZE = `${LISTS} farm lists of ${ROWS} rows`;
const LIMIT = { unit: 'ms', limit: 1_000 };
/** Enough for a short cycle, which leads to the page. */
const TROOPS = 40;

/** What a big farm-list page takes to read in a real browser. */
export async function bench(): Promise<BenchRow[]> {
  const farmland = { lists: LISTS, rows: ROWS };
  const scenario = { incoming: [], villages: { 20001: { troops: { t1: TROOPS } } }, farmland };
  await using bot = await startBot({ scenario, skipsTime: false });
  await bot.atRest();
  for (const list of bot.world.state().farmLists) list.expanded = true;
  await bot.run('farm.run-now');

  // The readers are called from here, and talk.
  const { log } = console;
  console.log = () => {};
  return await bot
    .withPage(async () => {
      const page = asGamePage(bot.tab);
      await bot.tab.reload();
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
    })
    .finally(() => Object.assign(console, { log }));
}
