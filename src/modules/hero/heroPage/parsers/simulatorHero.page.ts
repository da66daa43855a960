export type CombatSimulatorEvidence = { observedAtMs: number; simulatorPresent: boolean; scriptTexts: string[] };

export function readCombatSimulatorEvidenceInPage(): CombatSimulatorEvidence {
  return {
    observedAtMs: Date.now(),
    simulatorPresent: document.querySelector('#rallyPointSimulators #combatSimulatorForm') !== null,
    scriptTexts: [...document.querySelectorAll('script')]
      .map((script) => script.textContent ?? '')
      .filter((text) => text.includes('RallyPointSimulators.render(')),
  };
}
