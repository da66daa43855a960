/*
 * Brings the merchant's dialog to the point where only the press is left. prepareExchange opens
 * it, fillDialog selects the resources, lets the page distribute the rest and calculates the
 * target, and typeAndVerify enters that target and checks what the dialog then shows. Each stage
 * spreads the findings of the next one over its own, so an ending tells what was known when the
 * run stopped. A step of null means that the dialog is ready; any other step is where the run
 * ended.
 */
import type { Config } from '../../../config/config.ts';
import type { ResourceAmounts } from '../../../config/npcExchange.ts';
import type { GameForm } from '../../../game/forms.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { formatAmounts, NPC_RESOURCES, WAREHOUSE_RESOURCES } from '../amounts.ts';
import { applyDesiredValues, selectLumberClayIron, triggerDistributeRemaining } from '../dialog/filling.ts';
import { openNpcDialog } from '../dialog/opening.ts';
import { readDialogState } from '../dialog/reading.ts';
import { type DialogExpectation, verifyDialogState } from '../dialog/verification.ts';
import { failAt, log, logDiagnostics } from './exchangeLog.ts';
import type { Ending, Findings } from './exchangeResult.ts';
import { calculateNpcTargetDistribution } from './targetDistribution.ts';

export type CapitalStores = Pick<DialogExpectation, 'capitalVillageDid' | 'warehouseCapacity' | 'granaryCapacity'>;

/** A dialog that holds the target and waits only for the press. */
export type PreparedExchange = Findings & { step: null; goldCost: number; target: ResourceAmounts };

type Distribution = Config['npcExchange']['targetDistribution'];

const NOT_ALL_POSITIVE =
  'Calculated NPC target requires at least 1 unit of Lumber, Clay, and Iron each; the configured distribution would leave one or more at 0.';

/** From the marketplace's Management tab to the verified dialog. Costs nothing; whoever calls closes the dialog. */
export async function prepareExchange(
  page: GamePage,
  form: GameForm,
  capital: CapitalStores,
  distribution: Distribution,
): Promise<PreparedExchange | Ending> {
  const dialog = await openNpcDialog(page);
  if (!dialog.success) return failAt('open-dialog', dialog.reason);
  const { dialogVillageDid } = dialog;
  return { dialogVillageDid, ...(await fillDialog(page, form, { ...capital, dialogVillageDid }, distribution)) };
}

async function fillDialog(
  page: GamePage,
  form: GameForm,
  expected: Omit<DialogExpectation, 'target'>,
  distribution: Distribution,
): Promise<PreparedExchange | Ending> {
  const { capitalVillageDid, dialogVillageDid, warehouseCapacity } = expected;
  // Checked before anything in the dialog is selected or typed. A dialog whose village is unknown
  // fails here too.
  if (dialogVillageDid !== capitalVillageDid) {
    const reason = `Dialog villageId (${dialogVillageDid}) does not match capitalVillageDid (${capitalVillageDid})`;
    return failAt('dialog-village-mismatch', reason);
  }
  const selected = await selectLumberClayIron(page);
  if (!selected.success) return failAt('select-resources', selected.reason);
  log.info('Selected resources | lumber, clay, iron | crop skipped');
  const distributed = await triggerDistributeRemaining(page);
  if (!distributed.success) return failAt('distribute', distributed.reason);
  // The sum read here is what the target is calculated from. The amounts that the page itself
  // proposed are only logged.
  const { original, originalSum, desired } = await readDialogState(page);
  log.info(`Travian Distribute produced | ${formatAmounts(desired)} | Sum: ${originalSum}`);

  const found = { originalSum, warehouseCapacity };
  // A sum that could not be read becomes 0, which the calculation refuses, so the run ends at
  // 'calculate-target-failed' and nothing is typed.
  const calculated = calculateNpcTargetDistribution(distribution, { ...expected, originalSum: originalSum ?? 0 });
  if (!calculated.success) {
    return { ...found, ...failAt('calculate-target-failed', calculated.reason, 'calculate-target') };
  }
  const { target, capped } = calculated;
  if (capped.length > 0) {
    const list = capped.map(({ key, from, to }) => `${key} ${from}→${to}`).join(', ');
    // In exact mode crop takes all the excess; by ratio it is shared among the weighted resources
    // whose stores are not full.
    log.info(`Target capped | ${list} | excess ${distribution.mode === 'exact' ? 'moved to crop' : 'redistributed'}`);
  }
  log.info(`Target calculated | ${formatAmounts(target)}`);

  // A zero can come from a weight of 0 or from a tiny stock: 2 units by weights 1, 1, 1, 0 give 1,
  // 1, 0, 0, and iron stops the run.
  if (WAREHOUSE_RESOURCES.some((key) => target[key] <= 0)) {
    return { ...found, target, ...failAt('target-requires-positive-lumber-clay-iron', NOT_ALL_POSITIVE) };
  }
  // The target is compared with what the village holds, not with what the dialog proposes. A
  // difference of one unit in one resource is enough to go on.
  if (NPC_RESOURCES.every((key) => target[key] === original[key])) {
    log.info('Redeem skipped | The stock is distributed as the target asks already');
    return { ...found, target, step: 'nothing-to-exchange', originalResources: original, goldCharged: 0 };
  }
  // The last spread decides the step, which is null only after the typed dialog has passed its
  // verification.
  return { ...found, target, ...(await typeAndVerify(page, form, { ...expected, target })) };
}

async function typeAndVerify(
  page: GamePage,
  form: GameForm,
  expected: DialogExpectation,
): Promise<PreparedExchange | Ending> {
  const { target, warehouseCapacity } = expected;
  const typed = await applyDesiredValues(page, target);
  if (!typed.success) return failAt('apply-target-failed', typed.reason, `apply-target | Field: ${typed.field}`);
  log.info('Target applied | visible keyboard entry, readback verified per field');

  // The dialog is read afresh, because the earlier reading is from before the typing. This one
  // goes through form, which the caller also hands to the press.
  const state = await form.read(() => readDialogState(page));
  const { original, originalSum, desired, newSum, remaining, goldCost } = state;
  // Gathered before the verification, so that a failed check still reports the amounts and the
  // price that the dialog showed.
  const found = { originalResources: original, originalSum, desiredResources: desired, newSum, remaining, goldCost };
  const verification = verifyDialogState(state, expected);
  if (!verification.verified) {
    const { failedCheck, reason, diagnostics } = verification;
    const ending = failAt('verify', reason);
    logDiagnostics(failedCheck, diagnostics);
    return { ...found, ...ending, failedCheck, diagnostics };
  }
  log.info(`Distributed | ${formatAmounts(desired)} | Sum: ${newSum} | Rest: ${remaining}`);
  log.info(`Verified | Matches calculated target exactly | Warehouse capacity: ${warehouseCapacity}`);
  // The price comes from the verification, where it is a plain number; the one in found may be
  // null. It has to follow the spread to win.
  return { ...found, step: null, target, goldCost: verification.goldCost };
}
