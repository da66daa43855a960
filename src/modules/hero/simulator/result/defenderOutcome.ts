/*
 * Works out what the defender lost from the three unit rows of the result table. The rows vouch
 * for one another: losses are accepted only if initial minus lost equals result for each unit.
 * When a row can't be used, the totals stay null and the loss fraction carries the reason.
 */
import { notShown, type Shown, shown, UNKNOWN_REASON, type UnitAmounts } from './resultReading.ts';
import type { SimulatorResultSide } from './simulatorResult.page.ts';
import { rowsByUnit, type UnitRows } from './unitRows.ts';

export type DefenderOutcome = {
  initial: Shown<UnitAmounts>;
  killed: Shown<UnitAmounts>;
  initialTotal: number | null;
  killedTotal: number | null;
  lossFraction: Shown<number>;
};

const NO_TOTALS = { initialTotal: null, killedTotal: null };

export function readDefenderUnits(defence: SimulatorResultSide): DefenderOutcome {
  const rows = rowsByUnit(defence);
  const { initial } = rows;
  const killed = readKilled(rows);
  // The initial row is asked first, so if both are unreadable the loss fraction names the reason
  // of the initial row.
  if (initial.reason) return { initial, killed, ...NO_TOTALS, lossFraction: initial };
  if (killed.reason) return { initial, killed, ...NO_TOTALS, lossFraction: killed };

  const initialTotal = totalOf(initial.value);
  const killedTotal = totalOf(killed.value);
  // An empty defence would mean 0 divided by 0, hence its own reason. With 20 animals and 5 killed
  // the fraction is 0.25.
  const lossFraction =
    initialTotal === 0 ? notShown(UNKNOWN_REASON.NO_DEFENDER_TROOPS) : shown(killedTotal / initialTotal);
  return { initial, killed, initialTotal, killedTotal, lossFraction };
}

/** The game shows the defender's losses as negative numbers. They count only where the three rows add up. */
function readKilled({ initial, lost, result }: UnitRows): Shown<UnitAmounts> {
  if (lost.reason) return lost;
  // Zero passes, since a unit without losses shows 0; one positive amount makes the whole row
  // unusable.
  if (Object.values(lost.value).some((amount) => amount > 0)) return notShown(UNKNOWN_REASON.LOSS_SIGN_UNEXPECTED);
  if (result.reason) return result;
  if (initial.reason) return initial;

  const killed = Object.fromEntries(Object.entries(lost.value).map(([unit, amount]) => [unit, Math.abs(amount)]));
  const units = Object.entries(initial.value);
  // Equal lengths plus a lookup by each initial unit mean that all three rows name the same units.
  // For 10 initial and -4 lost, fell is 4 and the result must be 6; a result of 5 rejects the
  // whole row.
  const addsUp =
    [killed, result.value].every((row) => Object.keys(row).length === units.length) &&
    units.every(([unit, had]) => {
      const fell = killed[unit];
      return fell !== undefined && fell <= had && result.value[unit] === had - fell;
    });
  return addsUp ? shown(killed) : notShown(UNKNOWN_REASON.DEFENDER_ROWS_INCONSISTENT);
}

function totalOf(row: UnitAmounts): number {
  return Object.values(row).reduce((sum, amount) => sum + amount, 0);
}
