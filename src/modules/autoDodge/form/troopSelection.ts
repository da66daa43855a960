/*
 * Fills the Send troops form by pressing the count beside each soldier type and reading back what
 * landed in its field. For each type fillType reads the form, presses, waits and reads again, and
 * answers either a count or the reason for a skip. selectAvailableTroopCounts gathers these
 * answers, so one type that fails doesn't stop the others. typesLeftBehind later picks from the
 * skipped types those whose soldiers stayed at home.
 */
import { onlyAmountIn } from '../../../game/texts.ts';
import { createLogger } from '../../../logging/logger.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { restHand } from '../../../utils/pace.ts';
import { SOLDIER_KEYS, type SoldierKey, type TroopCounts } from '../../rallyPoint/selectors.ts';
import { countLinkSelector, lookAtForm, numberIn } from './formControls.ts';

type SkipReason = 'input-missing' | 'input-disabled' | 'no-clickable-count' | 'zero-available' | FailedFill;

export type TroopSelection = {
  /** What stands in the form's fields, read back. */
  verifiedValues: TroopCounts;
  totalSelected: number;
  skippedTypes: { unitKey: SoldierKey; reason: SkipReason }[];
};

type FailedFill = (typeof FAILED_FILLS)[number];
/**
 * Exactly one of the two shapes, told apart by whether 'count' is present.
 */
type Fill = { count: number } | { reason: SkipReason; figures?: string };

/**
 * Reasons that arise only after a count above 0, or one that couldn't be read, had been found.
 * They are a runtime list because typesLeftBehind also searches it.
 */
const FAILED_FILLS = ['click-failed', 'value-not-filled', 'value-mismatch'] as const;
const AFTER_PRESS_MS = [150, 400] as const;

const log = createLogger('AUTODODGE | Troops', '🛡️');

/** Presses the count of every unit type but the hero, so that the game itself fills in how many can go. */
export async function selectAvailableTroopCounts(page: GamePage): Promise<TroopSelection> {
  const selection: TroopSelection = { verifiedValues: {}, totalSelected: 0, skippedTypes: [] };
  for (const unitKey of SOLDIER_KEYS) {
    const fill = await fillType(page, unitKey);
    if ('count' in fill) {
      selection.verifiedValues[unitKey] = fill.count;
      selection.totalSelected += fill.count;
      log.info(`${unitKey} clicked | available: ${fill.count} | verified: ${fill.count}`);
    } else {
      selection.skippedTypes.push({ unitKey, reason: fill.reason });
      log.info(`${unitKey} skipped | ${fill.reason}${fill.figures ?? ''}`);
    }
  }
  log.info(`selected types: ${Object.keys(selection.verifiedValues).length} | total units: ${selection.totalSelected}`);
  return selection;
}

/** The types that are at home, by the overview or by the form, and not in the form. */
export function typesLeftBehind({ skippedTypes }: TroopSelection, atHome: TroopCounts): SoldierKey[] {
  // A t3 skipped as 'zero-available' is listed if the overview shows 5 at home, but not if it
  // shows 0. A t4 skipped as 'click-failed' is listed even without an overview count.
  return skippedTypes
    .filter(({ unitKey, reason }) => atHome[unitKey] || FAILED_FILLS.some((failed) => failed === reason))
    .map(({ unitKey }) => unitKey);
}

async function fillType(page: GamePage, unitKey: SoldierKey): Promise<Fill> {
  const before = await readType(page, unitKey);
  if (!before) return { reason: 'input-missing' };
  if (before.disabled) return { reason: 'input-disabled' };
  if (before.countLink === null) return { reason: 'no-clickable-count' };
  // A count that can't be read still fills its field: nobody stays at home for it.
  const available = /\d/.test(before.countLink) ? onlyAmountIn(before.countLink) : 0;
  // Text without a digit counts as 0 and ends here, while null, an amount that couldn't be read,
  // goes on to the press.
  if (available === 0) return { reason: 'zero-available' };

  try {
    await humanMouseClick(page, page.locator(countLinkSelector(unitKey)));
  } catch {
    return { reason: 'click-failed' };
  }
  await restHand(...AFTER_PRESS_MS);

  // Read anew, since the earlier reading is from before the press.
  const after = await readType(page, unitKey);
  const count = after && !after.disabled ? (after.filled ?? 0) : 0;
  if (!Number.isInteger(count) || count <= 0) return { reason: 'value-not-filled' };
  // With an unreadable amount there is nothing to compare, so the field's own count is accepted.
  if (available !== null && count !== available)
    return { reason: 'value-mismatch', figures: ` | available: ${available} | got: ${count}` };
  return { count };
}

async function readType(page: GamePage, unitKey: SoldierKey) {
  // A failed reading is treated like a missing type: 'input-missing' before the press,
  // 'value-not-filled' after it.
  const form = await lookAtForm(page).catch(() => null);
  const unit = form?.root?.units.find(({ key }) => key === unitKey);
  return unit ? { ...unit, filled: numberIn(form?.values.troops[unitKey]) } : null;
}
