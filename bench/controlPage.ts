/*
 * Opens the preview of the control page in a real browser with a long queue, and measures the
 * script time of a poll whose content has not changed. The page's answers are first replaced by
 * two equal copies that take turns, then the queue and build screens are measured one after the
 * other on the same page. Browser and preview are removed at the end, whatever happens.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { REPOSITORY_ROOT_DIR } from '../src/modules/storage/appManifest.ts';
import { launchBrowser } from '../test/browser.fixture.ts';
import type { BenchRow } from './types.ts';

type PreviewBuild = typeof import('../ui/preview/openControlPage.mjs');

const POLL_MS = 1_000;
const POLLS = 7;
const NOW = Date.parse('2026-12-26T13:42:00Z');

/** What the control page costs its computer each second while nothing changes, with a very long queue. */
export async function bench(): Promise<BenchRow[]> {
  const { buildPreview, openControlPage }: PreviewBuild = await import(
    join(REPOSITORY_ROOT_DIR, 'ui/preview/openControlPage.mjs')
  );
  const [browser, preview] = await Promise.all([launchBrowser(), buildPreview()]);
  try {
    const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
    // Only the date stands still; timers go on, so the page keeps polling while no clock on it has
    // anything new to show.
    await context.clock.setFixedTime(NOW);
    const rows: BenchRow[] = [];
    const page = await openControlPage(context, preview, { state: 'longQueue' });
    await page.evaluate(answerInTurns);
    for (const screen of ['queue', 'build']) rows.push(await measurePoll(page, screen));
    return rows;
  } finally {
    await browser.close();
    preview.remove();
  }
}

async function measurePoll(page: Page, screen: string): Promise<BenchRow> {
  const session = await page.context().newCDPSession(page);
  // Thread ticks count processor time, so waiting and other programs on the computer weigh less on
  // the result.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const scriptMs = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    // The metric is a running total in seconds. If it is missing, the result becomes NaN and
    // cannot pass for a cost of nothing.
    return 1_000 * (metrics.find((metric) => metric.name === 'ScriptDuration')?.value ?? Number.NaN);
  };
  await page.locator(`.nav-item[data-view="${screen}"]`).click();
  const costs: number[] = [];
  for (let poll = 0; poll < POLLS; poll += 1) {
    const before = await scriptMs();
    await page.waitForTimeout(POLL_MS);
    costs.push((await scriptMs()) - before);
  }
  // POLLS has to be odd for this index to be whole: 7 samples give index 3, the middle one. The
  // median also keeps out a single dear sample, such as one that still contains the drawing after
  // the click.
  const median = costs.sort((a, b) => a - b)[(POLLS - 1) / 2] ?? Number.NaN;
  return {
    name: `control page, ${screen} with 200 tasks: a poll with nothing new`,
    value: median,
    unit: 'ms',
    limit: 4,
  };
}

/** As from the real back end, no poll brings the records of the one before. */
async function answerInTurns(): Promise<void> {
  // This function is sent into the page as text, so it can use nothing from the module around it.
  const status = JSON.stringify(await Reflect.get(globalThis, 'vurizozEzi')?.getBotStatus());
  const copies = [JSON.parse(status), JSON.parse(status)];
  const { answers } = Reflect.get(globalThis, 'controlPagePreview');
  // Reversing changes the array in place, so each read of the property hands out the other copy:
  // equal in content, but with no object in common.
  Object.defineProperty(answers, 'getBotStatus', { get: () => copies.reverse()[0] });
}
