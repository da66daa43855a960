/*
 * Checks that a dialog without exactly one cancel button is never pressed, and that a cover found
 * before the reload prevents it. The click is mocked and time is faked, so no real waiting takes
 * place.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GamePage } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { dismissDialog } from './dismissDialog.ts';
import { installPageCoverGuard } from './installedGuard.ts';
import { createPageCoverGuard } from './pageCoverGuard.ts';
import { UNWATCHED } from './unwatched.fixture.ts';

// Vitest lifts this call above the imports, so dismissDialog already gets the mocked click.
vi.mock('../../utils/hand/click.ts', () => ({ humanMouseClick: vi.fn() }));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  installPageCoverGuard(null);
  vi.useRealTimers();
});

// The looks are the answers to the page check in order: the first before the press, the second
// after the pause and before the reload.
test.each([
  { why: 'no cancel button', buttons: 0, looks: [true, true], via: 'reload-unproven', reloads: 1 },
  { why: 'more than one', buttons: 2, looks: [true, true], via: 'reload-unproven', reloads: 1 },
  {
    why: 'a cover comes before the page is loaded anew',
    buttons: 0,
    looks: [true, false],
    via: 'page-covered',
    reloads: 0,
  },
])(
  'a dialog without one sure way to close it is not pressed ($why) and ends as $via',
  async ({ buttons, looks, via, reloads }) => {
    const guard = createPageCoverGuard({ ...UNWATCHED, getPage: () => null });
    installPageCoverGuard({ ...guard, isPageFree: async () => looks.shift() === true });
    const reload = vi.fn(async () => {});
    const page = {
      reload,
      // The dialog stays shown whatever happens, so even a reload that works ends as
      // 'reload-unproven'.
      evaluate: async () => ({ isShown: true, identified: '#tileDetails' }),
      locator: () => ({ first: () => ({ isVisible: async () => true }), count: async () => buttons }),
    } as unknown as GamePage;

    // Not awaited yet: the pause inside waits on fake timers, which only run below.
    const dismissal = dismissDialog(page, {
      dialogSelector: '#tileDetails',
      cancelSelector: '.dialogCancelButton',
      allowReload: true,
      context: 'a test',
    });
    await vi.runAllTimersAsync();
    expect(await dismissal).toEqual({ dismissed: false, via });
    expect(reload).toHaveBeenCalledTimes(reloads);
    expect(humanMouseClick).not.toHaveBeenCalled();
  },
);
