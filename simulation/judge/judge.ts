import type { LedgerEntry } from '../../world/ledger.ts';
import { judgeDefence } from './defence.ts';
import type { Figure } from './figure.ts';
import { judgeHarm } from './harm.ts';
import { openLedger, type RunLedger } from './ledger.ts';
import { judgeWork } from './work.ts';

const HEAP_GROWTH_MB = 5;

/** All figures of a run, from the world's ledger and nothing else. */
export function judge(lines: readonly LedgerEntry[]): Figure[] {
  const ledger = openLedger(lines);
  return [...judgeHarm(ledger), ...judgeDefence(ledger), ...judgeWork(ledger), judgeHeap(ledger)];
}

/** Over the second half of the last life: in the first, code is compiled and the bounded logs fill up. */
function judgeHeap({ changes }: RunLedger): Figure {
  const weights = changes('heap weighed');
  const lastLife = weights.filter(({ life }) => life === weights.at(-1)?.life).map(({ megabytes }) => megabytes);
  const growth = (lastLife.at(-1) ?? 0) - (lastLife[Math.floor(lastLife.length / 2)] ?? 0);
  return {
    name: "heap growth in the second half of the program's last life",
    value: growth,
    unit: 'MB',
    atMost: HEAP_GROWTH_MB,
  };
}
