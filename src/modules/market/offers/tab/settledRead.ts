import { clamp } from '../../../../utils/numbers.ts';
import { pauseBeforeLook } from '../../../../utils/pollUntil.ts';
import type { OfferTab } from './offerTab.ts';
import { OFFER_READ_FAILURE, type OfferTabRead } from './offerTabRead.ts';

export type SettledOfferRead = OfferTabRead | { ok: false; interrupted: true };

const OFFER_TAB_MAX_READS = 40;
const OFFER_SETTLE_MIN_READS = 3;
const OFFER_SETTLE_WINDOW_MS = 4_000;
const READ_PAUSE_MS = [400, 700] as const;

/** The game draws the list some time after the page: only a tab that has stayed the same for a while is believed. */
export async function readSettledOfferTab(
  tab: Pick<OfferTab, 'readOffers'>,
  expectedVillageId: string,
  { interrupt, now }: { interrupt(): boolean; now(): number },
): Promise<SettledOfferRead> {
  const notSettled = { ok: false, reason: OFFER_READ_FAILURE.NOT_SETTLED } as const;
  let run: { content: string | null; reads: number; since: number } = { content: null, reads: 0, since: 0 };
  let reads = 0;
  for (;;) {
    const settled = await look();
    if (settled) return settled;
    await pauseBeforeLook(pauseWithin(run.since + OFFER_SETTLE_WINDOW_MS - now()));
  }

  /** Null while there is reason to look again. */
  async function look(): Promise<SettledOfferRead | null> {
    const read = await tab.readOffers();
    reads += 1;
    const content = read.ok && read.activeVillageId === expectedVillageId ? JSON.stringify(read) : null;
    run = content === run.content ? { ...run, reads: run.reads + 1 } : { content, reads: 1, since: now() };
    if (content && run.reads >= OFFER_SETTLE_MIN_READS && now() - run.since >= OFFER_SETTLE_WINDOW_MS) return read;
    if (reads === OFFER_TAB_MAX_READS) return read.ok ? notSettled : read;
    return interrupt() ? { ok: false, interrupted: true } : null;
  }
}

/** Random, but so that the last pause can end with the window. */
function pauseWithin(leftMs: number): [min: number, max: number] {
  if (leftMs <= 0) return [...READ_PAUSE_MS];
  const [shortest, longest] = READ_PAUSE_MS;
  const laterPauses = Math.ceil(leftMs / longest) - 1;
  const inRange = (ms: number) => clamp(ms, shortest, longest);
  return [inRange(leftMs - laterPauses * longest), inRange(leftMs - laterPauses * shortest)];
}
