/*
 * Checks when clickWithProvenEffect counts a press as effective, with the mouse click mocked and
 * the clock faked. The fake page can reload its main frame, load some other frame or change its
 * address without a frame event, so each sign is tried by itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { clickWithProvenEffect } from './provenClick.ts';

vi.mock('../../utils/hand/click.ts', () => ({ humanMouseClick: vi.fn() }));

const CONTROL = { evaluateAll: async () => null } as unknown as Locator;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function fakePage() {
  const mainFrame = {};
  let url = '/dorf1.php';
  let tell: (frame: object) => void = () => {};
  const page = {
    url: () => url,
    mainFrame: () => mainFrame,
    viewportSize: () => null,
    waitForLoadState: async () => {},
    // Keeps the listener so that the test can report a navigation itself.
    on: (_event: string, listener: typeof tell) => {
      tell = listener;
    },
  } as unknown as GamePage;
  return {
    page,
    reload: () => tell(mainFrame),
    // An object other than mainFrame is another frame to the tracker, so its count stays the same.
    loadAdvert: () => tell({}),
    leave: () => {
      url = '/hero';
    },
  };
}

test.each([
  { follows: 'leave', afterMs: 0, effective: true },
  { follows: 'leave', afterMs: 9_900, effective: true },
  { follows: 'leave', afterMs: 10_500, effective: false },
  { follows: 'reload', afterMs: 1_000, effective: true },
  { follows: 'loadAdvert', afterMs: 1_000, effective: false },
] as const)('counts a press: $effective ($follows after $afterMs ms)', async ({ follows, afterMs, effective }) => {
  const fake = fakePage();
  vi.mocked(humanMouseClick).mockImplementationOnce(async () => {
    // Set while the press runs, so afterMs is counted from the press.
    setTimeout(fake[follows], afterMs);
    return { x: 0, y: 0 };
  });
  const click = clickWithProvenEffect(fake.page, CONTROL);
  // Goes past the limit of 10,000 ms but stops before 10,500, so the late change of address has
  // not happened when the answer is read; the one at 9,900 falls within the limit.
  await vi.advanceTimersByTimeAsync(10_200);
  expect(await click).toMatchObject({ clicked: true, effective, urlBefore: '/dorf1.php' });
});

test('says when the press failed', async () => {
  vi.mocked(humanMouseClick).mockRejectedValueOnce(new Error('gone'));
  const { page } = fakePage();
  const nothing = { clicked: false, effective: false, urlBefore: '/dorf1.php' };
  expect(await clickWithProvenEffect(page, CONTROL)).toEqual(nothing);
});
