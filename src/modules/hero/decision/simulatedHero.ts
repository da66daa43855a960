/*
 * Builds the model's hero from two readings of the simulator, the form and the page data. A
 * missing value gives INPUTS_UNKNOWN, and a difference between the two gives INPUTS_DIFFER. A hero
 * is handed out only when both are complete and equal.
 */
import type { SimulatorHeroInputs } from '../simulator/evidenceSummary.ts';
import type { SimulatorHero } from '../simulator/simulationTypes.ts';
import { asCount, asPositiveCount } from '../state/heroSnapshot.ts';
import type { SimulatedHero } from '../state/simulatorCycle.ts';
import { SIM_GATE_CODE } from './decisionCodes.ts';

export type ModelHero = { ok: true; code: null; hero: SimulatedHero } | { ok: false; code: string; hero: null };

const SHOWN_TWICE = ['health', 'strengthPoints', 'offPoints', 'horse'] as const;

/** The hero that the game's simulator fought with: its form and the page's own data must show the same one. */
export function simulatorModelHero(form: SimulatorHeroInputs | null, page: SimulatorHero | null): ModelHero {
  const hero = form && page && heroOf(form, page);
  // This has to come before the comparison: two nulls are equal under ===, and would pass for a
  // match.
  if (!hero || form.strengthCalculated === null || page.strengthWithoutItems === null) {
    return { ok: false, code: SIM_GATE_CODE.INPUTS_UNKNOWN, hero: null };
  }
  const isSame =
    SHOWN_TWICE.every((key) => form[key] === page[key]) && form.strengthCalculated === page.strengthWithoutItems;
  return isSame ? { ok: true, code: null, hero } : { ok: false, code: SIM_GATE_CODE.INPUTS_DIFFER, hero: null };
}

function heroOf(form: SimulatorHeroInputs, page: SimulatorHero): SimulatedHero | null {
  const { health, strengthPoints, offPoints, offBonusPercent, horse: mounted } = form;
  // Fighting strength and damage reduction are taken from the page data, the other figures from
  // the form.
  const fightingStrength = asPositiveCount(page.fightingStrength);
  const damageReduction = asCount(page.damageReduction);
  // The tests are for null, not for falsy values, so health 0, 0 points and a hero without a horse
  // are still valid readings.
  if (health === null || strengthPoints === null || offPoints === null || mounted === null) return null;
  if (offBonusPercent === null || offBonusPercent < 0 || fightingStrength === null || damageReduction === null) {
    return null;
  }
  return { fightingStrength, offBonusPercent, mounted, damageReduction, strengthPoints, offPoints, health };
}
