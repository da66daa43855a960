/*
 * Exercises the real input path, from click to keys to scroll, and compares it with what the probe
 * page noted about the events. The whole probe runs in one hold of the page lock, so no other
 * task's input mixes with it. The page collects its notes in the body's `data-probe` attribute,
 * which is read once at the end and judged line by line.
 */
import { type WithPageLock, withPageLock } from '../../../core/pageLock.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { wheelScrollWithin } from '../../../utils/hand/wheelScrollWithin.ts';
import { assertPageInputAllowed } from '../../../utils/pageInputGate.ts';
import { asRecord, asText } from '../../../utils/readers.ts';
import type { GeckoPage } from '../page/geckoPage.ts';
import { type CheckLine, describeWorlds, verdict } from './checkLines.ts';
import { readScrollTop } from './checks.page.ts';

export type InputProbeDeps = { page: GeckoPage; runtime: { isActive(): boolean }; lock?: WithPageLock };

const PROBE_TYPED_TEXT = 'Ab1';
const KEY_DELAY_MS = 120;

/** Taps, types and scrolls on the app's own probe page, and reads back how that arrived. */
export function runInputProbe({ page, runtime, lock = withPageLock }: InputProbeDeps): Promise<CheckLine[]> {
  return lock(
    () => {
      // The wait for the lock can be long enough for a bot to start, and opening the probe page
      // would take its page away.
      if (runtime.isActive()) throw new Error('the bot runtime was armed while the probe waited');
      return probe(page);
    },
    { priority: 'NORMAL', label: 'android-input-probe' },
  );
}

async function probe(page: GeckoPage): Promise<CheckLine[]> {
  await page.openInputProbe();
  await humanMouseClick(page, page.locator('#probe-button'));
  // Puts the focus into the field; the typing below names no target.
  await humanMouseClick(page, page.locator('#probe-field'));
  assertPageInputAllowed('android input probe typing');
  await page.keyboard.type(PROBE_TYPED_TEXT, { delay: KEY_DELAY_MS });
  // Shows that a special key arrives as well as text: `Ab1` must end up as `Ab`, which is what the
  // verdict compares.
  await page.keyboard.press('Backspace');
  const box = page.locator('#probe-scroll');
  const { scrolled, reason, before, after } = await wheelScrollWithin(page, box, {
    direction: 'down',
    // Measures the container from outside the page's own notes, so the two scroll verdicts below
    // rest on separate evidence.
    readScrollTop: () => box.evaluate(readScrollTop),
  });

  // A missing attribute becomes an empty record, so the verdicts drawn from it fail instead of the
  // probe breaking off. Text that is not JSON still throws.
  const seen = asRecord(JSON.parse((await page.locator('body').getAttribute('data-probe')) ?? '{}')) ?? {};
  return [
    verdict(seen.clickTrusted === true, `button click trusted (pointer ${asText(seen.pointerType) || 'none'})`),
    verdict(
      seen.fieldValue === PROBE_TYPED_TEXT.slice(0, -1),
      `typed text reached the field (${JSON.stringify(seen.fieldValue)})`,
    ),
    verdict(seen.keyTrusted === true, 'key events trusted'),
    verdict(scrolled, `wheel drag scrolled the container (${reason}: ${before} -> ${after})`),
    verdict(seen.scrolled === true, `the page saw the scroll (scrollTop ${seen.scrollTop})`),
    describeWorlds(page.stats),
  ];
}
