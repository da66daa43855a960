/*
 * Gathers the time, the presence of the form and the texts of scripts that hold the render call.
 * The form is sought under `root`, the scripts in the whole document.
 */
import type { SimulatorSelectors } from '../../simulator/form/simulatorSelectors.ts';

export type CombatSimulatorEvidence = { observedAtMs: number; simulatorPresent: boolean; scriptTexts: string[] };

export function readCombatSimulatorEvidenceInPage(
  root: Element,
  selectors: SimulatorSelectors,
): CombatSimulatorEvidence {
  return {
    observedAtMs: Date.now(),
    simulatorPresent: root.querySelector(selectors.form) !== null,
    scriptTexts: [...document.querySelectorAll('script')]
      .map((script) => script.textContent ?? '')
      .filter((text) => text.includes(selectors.renderCall)),
  };
}
