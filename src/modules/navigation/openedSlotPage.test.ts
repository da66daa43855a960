/*
 * Runs verifyOpenedCitySlotPage inside runSlotOpening on a fake page that has little more than an
 * address, and checks the answer to a press on slot 25. The cases are the right slot, another
 * slot, no slot and another host.
 */
import { expect, test } from 'vitest';
import type { GamePage } from '../../utils/gamePage.ts';
import { verifyOpenedCitySlotPage } from './openedSlotPage.ts';
import { runSlotOpening } from './slotOpening.ts';

const WORLD = 'https://ts1.practice.test';

test.each([
  { url: `${WORLD}/build.php?id=25&gid=10`, answer: { ok: true, pageKind: 'building-page' } },
  { url: `${WORLD}/build.php?id=26&gid=10`, answer: { ok: false, code: 'navigation-slot-post-click-mismatch' } },
  { url: `${WORLD}/build.php`, answer: { ok: false, code: 'navigation-slot-post-click-mismatch' } },
  { url: 'https://ts2.practice.test/build.php?id=25', answer: { ok: false, code: 'navigation-host-changed' } },
])('after a press on slot 25, $url means $answer', async ({ url, answer }) => {
  const page = { url: () => url, waitForLoadState: async () => {}, evaluate: async () => null } as unknown as GamePage;
  // No building or village is expected, so the address decides and the null proof does no harm.
  const expected = { slotId: 25, expectEmpty: false, expectedVillageId: null, originBefore: WORLD };
  const opened = runSlotOpening(
    25,
    () => {},
    (opening) => verifyOpenedCitySlotPage(page, expected, opening),
  );
  expect(await opened).toMatchObject(answer);
});
