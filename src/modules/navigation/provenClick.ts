/*
 * Clicks a control and then watches the page for up to ten seconds for a main frame navigation or
 * a changed address. Both are noted before the click, and the answer tells apart a click that
 * failed, one that went through without effect and one that moved the page.
 */
import { LOOK_PAUSE_MS, waitForDocument } from '../../game/waitForAddress.ts';
import type { GamePage, Locator } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { pollUntil } from '../../utils/pollUntil.ts';
import { getNavigationTracker } from './navigationTracker.ts';

export type ProvenClick =
  | { clicked: false; effective: false; urlBefore: string }
  | { clicked: true; effective: boolean; urlBefore: string; urlAfter: string };

const EFFECT_TIMEOUT_MS = 10_000;

/** Presses a control that leads to another page; the press counts only when the page then goes somewhere. */
export async function clickWithProvenEffect(page: GamePage, locator: Locator): Promise<ProvenClick> {
  const urlBefore = page.url();
  const tracker = getNavigationTracker(page);
  const navigationsBefore = tracker.navigations();
  try {
    await humanMouseClick(page, locator, { scrollOptions: { mayBeFar: true } });
  } catch {
    return { clicked: false, effective: false, urlBefore };
  }

  // A reload of the same address shows only in the count, so comparing addresses alone would miss
  // it.
  const effective = await pollUntil(
    () => tracker.navigations() > navigationsBefore || page.url() !== urlBefore,
    Boolean,
    { timeoutMs: EFFECT_TIMEOUT_MS, pauseMs: LOOK_PAUSE_MS },
  );
  if (effective) await waitForDocument(page);
  return { clicked: true, effective, urlBefore, urlAfter: page.url() };
}

export const isWithoutEffect = ({ clicked, effective }: ProvenClick): boolean => clicked && !effective;
