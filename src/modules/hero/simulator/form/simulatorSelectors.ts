import type { SoldierKey } from '../../../rallyPoint/selectors.ts';

export type UnitSide = keyof typeof UNIT_SIDES;

export const SIMULATOR_SELECTORS = {
  root: '#rallyPointSimulators',
  form: '#rallyPointSimulators #combatSimulatorForm',
  combatSubTab: '#rallyPointSimulators .subTabs .subTabs_tabs > a:first-child',
  raidRadio: '#combatSimulatorForm .role.attacker input[name="movement"][value="raid"]',
  heroCheckbox: '#combatSimulatorForm .role.attacker input.hero[name="hero"]',
  heroHealth: '#combatSimulatorForm .role.attacker .heroAttributes input[name="health"]',
  defenderNature: '#combatSimulatorForm .role.defender .tribeSelection.defender i.tribeIcon.bigTribe4',
  simulateButton: '#rallyPointSimulators button#simulate',
  simulateDisabled: '#rallyPointSimulators button#simulate[disabled]',
  resultAttack: '#rallyPointSimulators .results .result.attack',
  resultDefence: '#rallyPointSimulators .results .result.defence',
} as const;

const UNIT_SIDES = { attacker: '.role.attacker .troops.attack', defender: '.role.defender .troops.defence' } as const;

export function unitInputSelector(side: UnitSide, unitKey: SoldierKey): string {
  return `#combatSimulatorForm ${UNIT_SIDES[side]} tr.troopUnits input[data-t="${unitKey}"]`;
}
