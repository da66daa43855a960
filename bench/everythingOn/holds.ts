import type { Page } from 'playwright-core';
import type { BenchRow } from '../types.ts';
import { type HoldsOfAKind, meterHolds, nothingSpent, type Spent, USES, type Use } from './holdMeter.ts';

const THE_REST: Partial<Record<Use, string>> = {
  loading: 'a page that loads',
  looks: 'pauses between two looks at a page that is to change',
  stillness: 'a scrolled page coming to rest',
  browser: "the browser's answers to readings and presses",
  computing: 'computing and writing',
};

/** Tells how much of the time in which the page is held, while this plays, a person would not have needed. */
export async function measureHolds(tab: Page, play: () => Promise<void>): Promise<BenchRow[]> {
  using meter = meterHolds(tab);
  await play();

  const kinds = meter.kinds().filter(({ spent }) => totalOf(spent) > 0);
  const all = sumUp(kinds);
  const share = (name: string, ms: number, spent: Spent) => ({ name, value: (100 * ms) / totalOf(spent), unit: '%' });
  const rest = (name: string, spent: Spent) => share(name, totalOf(spent) - spent.person, spent);
  return [
    { ...rest("of the page's holds, neither a person's pause nor his hand", all), limit: 10 },
    share('  less the waits of set length', totalOf(all) - all.person - setWaitsOf(all), all),
    ...USES.flatMap((use) => (THE_REST[use] ? share(`  spent on ${THE_REST[use]}`, all[use], all) : [])),
    ...kinds.flatMap((kind) => [
      rest(`  in ${Math.round(totalOf(kind.spent) / 1_000)} s of ${kind.label}`, kind.spent),
      share('    the waits of set length alone', setWaitsOf(kind.spent), kind.spent),
    ]),
  ];
}

function sumUp(kinds: readonly HoldsOfAKind[]): Spent {
  const all = nothingSpent();
  for (const { spent } of kinds) for (const use of USES) all[use] += spent[use];
  return all;
}

/** No quicker code shortens these: an offer tab, for one, is believed only once it has stayed the same for 4 s. */
function setWaitsOf({ looks, stillness }: Spent): number {
  return looks + stillness;
}

/** A dodge that waits for its second keeps the page on purpose. */
function totalOf(spent: Spent): number {
  return USES.reduce((sum, use) => sum + spent[use], 0) - spent.dispatch;
}
