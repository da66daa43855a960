import type { GamePage } from '../../../utils/gamePage.ts';
import { troopsOf } from '../farmListRow.ts';
import type { FarmPage } from '../farmPage.ts';
import type { RankedTarget } from './rankedTarget.ts';
import { setTargetCheckbox } from './targetCheckbox.ts';

/** How many troops of one kind are at home; null when the page did not say. */
export type TroopCapacity = { available: number | null; rejection: string | null };

const FOOTER_TIMEOUT_MS = 3_000;

/**
 * The footer of a list tells a kind of troops only while a row that sends them is ticked: ticks this target to read it.
 * The tick stays when the troops suffice for the target.
 */
export async function probeTroopCapacity(
  farmPage: FarmPage,
  page: GamePage,
  target: RankedTarget,
  unit: string,
): Promise<TroopCapacity> {
  const { targetId, listLabel } = target;
  const required = troopsOf(target);
  const label = `${listLabel} target ${targetId}`;
  console.log(`🛡️ ${label}: probing capacity for troop type ${unit}.`);
  const tick = await setTargetCheckbox(farmPage, page, target, true, `${label} (${unit} probe)`);
  if (!tick?.success) {
    console.warn(`⚠️ ${label}: probe click for ${unit} did not verify as checked (success=${tick?.success ?? false}).`);
    return reject(null, `probe click for troop type ${unit} could not be verified`);
  }

  const available = await readAvailableTroops(farmPage, page, target, unit);
  if (available === null) {
    console.warn(`⚠️ ${label}: capacity for ${unit} could not be determined.`);
    return reject(null, `available capacity for troop type ${unit} could not be determined`);
  }
  if (available < required) {
    const outlook = available === 0 ? '.' : '; capacity known, continuing.';
    console.warn(
      `⚠️ ${label}: capacity ${available} insufficient for troop type ${unit} (requires ${required})${outlook}`,
    );
    return reject(available, `troop type ${unit} has insufficient capacity (${available})`);
  }
  console.log(
    `🛡️ ${label}: troop type ${unit} capacity ${available} sufficient; kept checked ` +
      `(allocated ${required}/${available}).`,
  );
  return { available, rejection: null };

  async function reject(known: number | null, reason: string): Promise<TroopCapacity> {
    const untick = () => setTargetCheckbox(farmPage, page, target, false, `Restoring target ${targetId}`);
    const first = await untick();
    const restored = first?.success ? first : await untick();
    console.log(`🛡️ ${label}: reverted | Expected: false | Actual: ${restored?.finalState ?? null}`);
    return { available: known, rejection: reason };
  }
}

/** What the footer of the target's list says about its kind of troops now. */
export async function readAvailableTroops(
  farmPage: FarmPage,
  page: GamePage,
  target: RankedTarget,
  unit: string,
): Promise<number | null> {
  const container = await farmPage.resolveFarmListContainerForTarget(page, target);
  const tribe = target.requiredTribeClass;
  return container && tribe ? farmPage.waitForUnitIconValue(container, FOOTER_TIMEOUT_MS, tribe, unit) : null;
}
