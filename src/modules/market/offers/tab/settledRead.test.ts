/*
 * Checks under fake timers when `readSettledOfferTab` accepts a list and how long it pauses
 * between looks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { OfferTabRead } from './offerTabRead.ts';
import { readSettledOfferTab } from './settledRead.ts';

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }));

test('a list is believed 4 s after it was drawn, not later, and looked at every 400 to 700 ms', async () => {
  // The pauses are random, so one round could pass by luck.
  for (let round = 0; round < 50; round += 1) {
    const looks: number[] = [];
    const readOffers = async () => {
      looks.push(Date.now());
      // The first look fails, so the wait has to start at the second, where the list first shows.
      return (looks.length > 1 ? DRAWN : { ok: false, reason: 'offer-table-missing' }) as OfferTabRead;
    };
    const reading = readSettledOfferTab({ readOffers }, '1', { interrupt: () => false, now: Date.now });
    await vi.runAllTimersAsync();

    expect(await reading).toEqual(DRAWN);
    // Measured from `looks[1]`, the first look that returned the list.
    expect((looks.at(-1) ?? 0) - (looks[1] ?? 0)).toBe(4_000);
    const pauses = looks.slice(1).map((at, index) => at - (looks[index] ?? 0));
    expect(Math.min(...pauses)).toBeGreaterThanOrEqual(400);
    expect(Math.max(...pauses)).toBeLessThanOrEqual(700);
  }
});

const DRAWN = { ok: true, activeVillageId: '1', offers: [] } as unknown as OfferTabRead;
