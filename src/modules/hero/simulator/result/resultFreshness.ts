/*
 * Decides whether the result tables on the page belong to the form as it stands now. The checks
 * run from the button's state through the unit counts to the kind of movement, and the first doubt
 * found is returned. Nothing is corrected or guessed: whatever can't be compared counts as a doubt
 * of its own.
 */
import { RAID_EVENT_TYPE } from '../../../rallyPoint/selectors.ts';
import { onlyOne } from '../../heroPage/parsers/heroText.ts';
import type { CountInput } from '../form/simulatorForm.page.ts';
import { readInputAmount, wholeNumberIn } from '../shownText.ts';
import { SIMULATOR_RESULT_REASON as REASON, type SimulatorResultReason } from './resultReading.ts';
import type { SimulatorResultEvidence, SimulatorResultSide } from './simulatorResult.page.ts';
import { rowsByColumn } from './unitRows.ts';

/**
 * Narrows the evidence to the case where both tables are there, so the checks need no null tests
 * for the sides.
 */
export type ShownResult = SimulatorResultEvidence & Record<'attack' | 'defence', SimulatorResultSide>;

/** Why the tables are not those of a raid with exactly the counts now in the form; null when they are. */
export function doubtAboutResult(result: ShownResult): SimulatorResultReason | null {
  if (!result.simulateButton) return REASON.FRESHNESS_UNPROVEN;
  // Any change of the form switches the button on again.
  if (!result.simulateButton.disabled) return REASON.STALE;

  const matches = [
    inputsMatchInitial(result.attackerInputs.units, result.attack),
    inputsMatchInitial(result.defenderInputs.units, result.defence),
  ];
  // Asked before the mismatch, so one side that can't be compared outweighs a difference found on
  // the other.
  if (matches.includes(null)) return REASON.INPUTS_UNVERIFIABLE;
  if (matches.includes(false)) return REASON.INPUTS_MISMATCH;

  // Two ticked radios, or none, leave no single movement, and that counts as unreadable.
  const movement = onlyOne(result.movementRadios.filter(({ checked }) => checked))?.value;
  if (movement !== 'raid' && movement !== 'attack') return REASON.MOVEMENT_UNREADABLE;
  const eventType = wholeNumberIn(result.resultEventType);
  if (eventType === null) return REASON.EVENT_TYPE_UNREADABLE;
  // The ticked radio and the result's own event type must both say raid; one of them alone is not
  // enough.
  return movement === 'raid' && eventType === Number(RAID_EVENT_TYPE) ? null : REASON.MOVEMENT_NOT_RAID;
}

/** Null when the two can't be compared. */
function inputsMatchInitial(inputs: readonly CountInput[], side: SimulatorResultSide): boolean | null {
  const initial = rowsByColumn(side).initial.value;
  if (!initial || inputs.length === 0) return null;
  // The first field that can't be compared or differs decides. With 5 entered and 5 simulated the
  // loop goes on; with 5 and 4 it ends in false.
  for (const { t, value } of inputs) {
    const entered = readInputAmount(value);
    // Only keys such as "t1" are looked up, and a column missing from the row yields undefined,
    // not 0.
    const simulated = t && /^t\d+$/.test(t) ? initial[t] : undefined;
    if (entered === null || simulated === undefined) return null;
    if (entered !== simulated) return false;
  }
  return true;
}
