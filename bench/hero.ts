import { commandsOn } from '../src/control/hero/heroCommands.fixture.ts';
import { decideOasisRaid } from '../src/modules/hero/decision/decideOasisRaid.ts';
import { BEARS, raidOn, situation } from '../src/modules/hero/decision/decision.fixture.ts';
import { toDryRunRecord } from '../src/modules/hero/decision/decisionRecords.ts';
import { openRuntime } from '../src/modules/hero/heroRuntime.fixture.ts';
import { seenAt } from '../src/modules/hero/map/map.fixture.ts';
import { medianMs } from './medianMs.ts';
import type { BenchRow } from './types.ts';

const RADIUS = 20;
const RUNS = 3_000;
const OASIS_EVERY = 8;

export async function bench(): Promise<BenchRow[]> {
  const span = Array.from({ length: 2 * RADIUS + 1 }, (_, index) => index - RADIUS);
  const places = span.flatMap((x) => span.map((y) => [x, y] as const));
  const tiles = places
    .filter(([x, y]) => Math.hypot(x, y) <= RADIUS && (x !== 0 || y !== 0))
    .map(([x, y], index) => seenAt(x, y, index % OASIS_EVERY === 0 ? { animals: BEARS } : { kind: 'landscape' }));
  using hero = openRuntime(tiles);
  const record = toDryRunRecord(decideOasisRaid(situation()));
  const runs = Array.from({ length: RUNS }, (_, index) => ({
    ...record,
    ...raidOn(index % RADIUS, (index - RUNS) * 240),
  }));
  hero.put('runs.json', JSON.stringify({ version: 1, runs }, null, 2));
  hero.settings.saveHeroSettings({ features: { oases: { radiusFields: RADIUS }, adventures: { enabled: true } } });
  hero.runtime.recordNextWake({ paused: false, delayMs: 60_000, label: 'check' });

  const summaryAnew = () => {
    hero.scene.minutes += 1;
    return hero.runtime.getDashboardSummary();
  };
  return [
    {
      name: `hero overview of ${tiles.length.toLocaleString('en')} tiles and 3,000 runs`,
      value: medianMs(commandsOn(hero).getHeroOverviewCommand),
      unit: 'ms',
      limit: 100,
    },
    { name: 'hero summary for the dashboard', value: medianMs(hero.runtime.getDashboardSummary), unit: 'ms', limit: 1 },
    { name: 'hero summary, read anew every 10 s', value: medianMs(summaryAnew), unit: 'ms', limit: 50 },
  ];
}
