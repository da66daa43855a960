import { join } from 'node:path';
import { REPOSITORY_ROOT_DIR } from '../src/modules/storage/appManifest.ts';
import { launchBrowser } from '../test/browser.fixture.ts';
import type { BenchRow } from './types.ts';

type PreviewBuild = typeof import('../ui/preview/openControlPage.mjs');

const POLL_MS = 1_000;
const POLLS = 7;

/** What the control page costs its computer each second while nothing changes, with thirty villages. */
export async function bench(): Promise<BenchRow[]> {
  const { buildPreview, openControlPage }: PreviewBuild = await import(
    join(REPOSITORY_ROOT_DIR, 'ui/preview/openControlPage.mjs')
  );
  const [browser, preview] = await Promise.all([launchBrowser(), buildPreview()]);
  try {
    const context = await browser.newContext({ viewport: { width: 1280, height: 800 } });
    await context.clock.setFixedTime(new Date('2026-12-26T13:42:00Z'));
    const page = await openControlPage(context, preview, { state: 'thirty' });
    const session = await context.newCDPSession(page);
    await session.send('Performance.enable');
    const scriptMs = async () => {
      const { metrics } = await session.send('Performance.getMetrics');
      return 1_000 * (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? Number.NaN);
    };
    const rows: BenchRow[] = [];
    for (const screen of ['dashboard', 'villages', 'farm']) {
      await page.locator(`.nav-item[data-view="${screen}"]`).click();
      const costs: number[] = [];
      for (let poll = 0; poll < POLLS; poll += 1) {
        const before = await scriptMs();
        await page.waitForTimeout(POLL_MS);
        costs.push((await scriptMs()) - before);
      }
      const median = costs.sort((a, b) => a - b)[(POLLS - 1) / 2] ?? Number.NaN;
      rows.push({ name: `control page, ${screen}: a poll with nothing new`, value: median, unit: 'ms', limit: 4 });
    }
    return rows;
  } finally {
    await browser.close();
    preview.remove();
  }
}
