/*
 * Drives shared readings with a fake page whose browser line already answers from the new document
 * while `url()` still gives the old address. Fake time decides whether the naming event comes
 * before or after the one-second limit.
 */
import { EventEmitter } from 'node:events';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { GamePage } from '../../utils/gamePage.ts';
import type { DevTools } from './directLine.ts';
import { writePlainText } from './plainText.page.ts';
import { shareTrips } from './sharedTrips.ts';

const OLD = 'https://ts1.test/build.php';
const NEW = 'https://ts1.test/dorf1.php';

// The departure of a trip, its limit and `Date.now()` all follow this clock, so no reading leaves
// until a test advances it.
beforeAll(() => void vi.useFakeTimers());
afterAll(() => void vi.useRealTimers());

/** The page has moved on to another document, whose address the automation library names so much later. */
function movedPage(namedAfterMs: number) {
  let address = OLD;
  const page = Object.assign(new EventEmitter(), { url: () => address, evaluate: async () => null });
  const value = writePlainText({ address: NEW, answers: [{ answer: 'read' }] });
  shareTrips(page as unknown as GamePage, { send: async () => ({ result: { value } }) } as unknown as DevTools);
  setTimeout(() => {
    address = NEW;
    page.emit('framenavigated');
  }, namedAfterMs);
  return page as unknown as GamePage;
}

test('whoever has read a new document finds its address too', async () => {
  const page = movedPage(300);
  const seen = page.evaluate('').then((answer) => [answer, page.url()]);
  await vi.advanceTimersByTimeAsync(400);
  expect(await seen).toEqual(['read', NEW]);
});

test('an address that is never named holds up one reading, and not for long', async () => {
  // An hour lies far beyond both waits of ten seconds. The first reading runs into the limit at
  // 1000 ms and the address is remembered as never named, so the second takes 0 ms.
  const page = movedPage(3_600_000);
  const tookMs = async () => {
    const askedAt = Date.now();
    const answer = page.evaluate('').then(() => Date.now() - askedAt);
    await vi.advanceTimersByTimeAsync(10_000);
    return answer;
  };
  expect([await tookMs(), await tookMs()]).toEqual([1_000, 0]);
});
