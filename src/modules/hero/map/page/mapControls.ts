/*
 * Works the map's ordinary controls: the link that opens it and the coordinate form. Both presses
 * go through pressTheOnly, which refuses unless exactly one element matches, and failures come
 * back as reasons. A move by coordinates takes enterCoordinate once per axis and then
 * submitCoordinates, since typing alone sends no form.
 */
import { waitForDocument } from '../../../../game/waitForAddress.ts';
import type { GamePage } from '../../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../../utils/hand/click.ts';
import { typeIntoField } from '../../../../utils/hand/typing.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import type { StepResult } from '../tileSource.ts';
import { appears, countOf } from './mapLooks.ts';
import { MAP_SELECTORS } from './mapSelectors.ts';

/** A press that failed is `clicked` too: the game may have received it, and one move too many does no harm. */
export type PressResult = StepResult & { clicked: boolean };

export async function openMap(page: GamePage, { mapOpenTimeoutMs }: HeroTiming): Promise<PressResult> {
  const { mapLink, mapContainer, coordinateForm } = MAP_SELECTORS;
  const press = await pressTheOnly(page, mapLink, {
    notUnique: 'map-link-not-unique',
    failed: 'map-link-click-failed',
  });
  if (!press.ok) return press;
  const isShown =
    (await appears(page, mapContainer, mapOpenTimeoutMs)) && (await appears(page, coordinateForm, mapOpenTimeoutMs));
  if (!isShown) return { ok: false, reason: 'map-not-proven', clicked: true };
  // The script that draws the map may still be on its way.
  await waitForDocument(page, mapOpenTimeoutMs);
  return press;
}

export async function enterCoordinate(
  page: GamePage,
  { typeDelayMs }: HeroTiming,
  axis: 'x' | 'y',
  value: number,
): Promise<StepResult> {
  const text = String(value);
  try {
    const input = page.locator(axis === 'x' ? MAP_SELECTORS.xInput : MAP_SELECTORS.yInput);
    if ((await input.count()) !== 1) return { ok: false, reason: 'coordinate-input-not-unique' };
    await typeIntoField(page, input, text, { site: 'HERO map coordinate typing', keyDelayMs: typeDelayMs });
    // Typing can lose or change characters, so the field must read back exactly the text meant:
    // for -34 that is "-34" and nothing else.
    return (await input.inputValue()) === text
      ? { ok: true, reason: null }
      : { ok: false, reason: 'coordinate-readback-mismatch' };
  } catch {
    return { ok: false, reason: 'coordinate-entry-failed' };
  }
}

export function submitCoordinates(page: GamePage): Promise<PressResult> {
  return pressTheOnly(page, MAP_SELECTORS.submitButton, {
    notUnique: 'submit-button-not-unique',
    failed: 'submit-click-failed',
  });
}

export async function pressTheOnly(
  page: GamePage,
  selector: string,
  reasons: { notUnique: string; failed: string },
): Promise<PressResult> {
  // An unanswered count is null, so it is refused here like none or several, and nothing has been
  // pressed yet.
  if ((await countOf(page, selector)) !== 1) return { ok: false, reason: reasons.notUnique, clicked: false };
  try {
    await humanMouseClick(page, page.locator(selector));
    return { ok: true, reason: null, clicked: true };
  } catch {
    // The error may have come after the button went down, so the press still counts as made.
    return { ok: false, reason: reasons.failed, clicked: true };
  }
}
