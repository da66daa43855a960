/*
 * Works the controls inside the merchant's dialog: it presses the lumber, clay and iron icons,
 * presses the distribute button, and types the four target amounts. Everything goes through
 * `attempt`, so a thrown error comes back as a failure that names the action, and the first
 * failure ends the method. Each success is followed by a short rest or ends in a read-back of what
 * was typed.
 */
import type { ResourceAmounts } from '../../../config/npcExchange.ts';
import { countOnPage } from '../../../game/elements.ts';
import { parseAmount } from '../../../game/texts.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import type { Pause } from '../../../utils/hand/limits.ts';
import { readField, typeIntoField } from '../../../utils/hand/typing.ts';
import { restHand } from '../../../utils/pace.ts';
import { type Failure, failure } from '../../../utils/results.ts';
import { NPC_RESOURCES, type NpcResource, WAREHOUSE_RESOURCES } from '../amounts.ts';
import { DONE, type Outcome } from '../outcome.ts';
import { DESIRED_INPUT_SELECTORS, DISTRIBUTE_BUTTON_SELECTOR, RESOURCE_ANCHOR_SELECTORS } from './selectors.ts';
import { attempt } from './step.ts';

const AFTER_ICON_MS: Pause = [150, 400];
const AFTER_DISTRIBUTE_MS: Pause = [300, 600];
const AFTER_FIELD_MS: Pause = [100, 250];
const APPLY_TYPE_DELAY_MS: Pause = [60, 129];

/**
 * Goes through the icons in the order of WAREHOUSE_RESOURCES and returns the first failure as it
 * is; icons pressed before it stay pressed.
 */
export async function selectLumberClayIron(page: GamePage): Promise<Outcome> {
  for (const key of WAREHOUSE_RESOURCES) {
    const icon = await press(page, `${key} resource icon`, RESOURCE_ANCHOR_SELECTORS[key], `the ${key} resource icon`);
    if (!icon.success) return icon;
    await restHand(...AFTER_ICON_MS);
  }
  return DONE;
}

/**
 * Success means only that the button was pressed. Whether anything is left to distribute shows in
 * a later reading of the dialog, where `verifyDialogState` insists on a remainder of zero.
 */
export async function triggerDistributeRemaining(page: GamePage): Promise<Outcome> {
  const label = 'Distribute remaining resources';
  const button = await press(page, `${label} button`, DISTRIBUTE_BUTTON_SELECTOR, label);
  if (button.success) await restHand(...AFTER_DISTRIBUTE_MS);
  return button;
}

/** Types the four amounts and reads each one back. */
export async function applyDesiredValues(
  page: GamePage,
  target: ResourceAmounts,
): Promise<typeof DONE | (Failure & { field: NpcResource })> {
  for (const field of NPC_RESOURCES) {
    const typed = await attempt(`apply ${field} desired value`, () => typeAmount(page, field, target[field]));
    // The field is added so that the caller learns which amount failed. Fields typed before it
    // keep their new values; nothing is put back.
    if (!typed.success) return { ...typed, field };
  }
  return DONE;
}

async function typeAmount(page: GamePage, key: NpcResource, amount: number): Promise<Outcome> {
  const selector = DESIRED_INPUT_SELECTORS[key];
  if ((await countOnPage(page, selector)) === 0) return failure(`${key} desired input not found (${selector})`);
  const input = page.locator(selector);
  await typeIntoField(page, input, String(amount), { site: 'NPC target typing', keyDelayMs: APPLY_TYPE_DELAY_MS });
  await restHand(...AFTER_FIELD_MS);
  // An unreadable field parses to null, which equals no amount, so it fails like a wrong one. With
  // a target of 1200, a field that shows 120 is refused here.
  const shown = parseAmount(await readField(input));
  if (shown === amount) return DONE;
  return failure(`${key} desired input readback (${shown}) does not match intended target value (${amount})`);
}

/**
 * `control` names the element in the not-found message, `pressed` names it when something throws.
 * DONE says the click did not throw, not that the page reacted.
 */
function press(page: GamePage, control: string, selector: string, pressed: string): Promise<Outcome> {
  return attempt(`click ${pressed}`, async () => {
    if ((await countOnPage(page, selector)) === 0) return failure(`${control} not found (${selector})`);
    await humanMouseClick(page, page.locator(selector));
    return DONE;
  });
}
