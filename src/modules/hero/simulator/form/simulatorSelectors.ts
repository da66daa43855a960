/*
 * Composes the CSS selectors of the combat simulator from a few shared pieces, so that a change in
 * the page's markup is mended in one place. The results and the simulate button hang below the
 * simulator's root, while both sides hang below the form. The finished table is passed into the
 * page as an argument, so it has to stay plain strings.
 */
import { RALLY_POINT_CONTENT, type SoldierKey } from '../../../rallyPoint/selectors.ts';

export type UnitSide = 'attacker' | 'defender';

const ROOT = RALLY_POINT_CONTENT.simulator;
const FORM = '#combatSimulatorForm';
const ATTACKER = `${FORM} .role.attacker`;
const DEFENDER = `${FORM} .role.defender`;
const MOVEMENT = `${ATTACKER} input[name="movement"]`;
const HERO_ATTRIBUTES = `${ATTACKER} .heroAttributes`;
/**
 * Each side has its own table class, so a unit field of one side can't match on the other.
 */
const UNIT_TABLES = { attacker: `${ATTACKER} .troops.attack`, defender: `${DEFENDER} .troops.defence` } as const;
/**
 * Matches the fields of all units in a table; unitInputSelector narrows the same pattern to one
 * key.
 */
const UNIT_INPUT = 'tr.troopUnits input[data-t]';
const TRIBES = '.tribeSelection';
const TRIBE_ICON = 'i.tribeIcon';
const SIMULATE = `${ROOT} button#simulate`;
const RESULTS = `${ROOT} .results`;
const RESULT = `${RESULTS} .result`;

export const SIMULATOR_SELECTORS = {
  root: ROOT,
  /** The call in the page's script that brings the hero. */
  renderCall: 'RallyPointSimulators.render(',
  form: `${ROOT} ${FORM}`,
  combatSubTab: `${ROOT} .subTabs .subTabs_tabs > a:first-child`,
  attacker: ATTACKER,
  defender: DEFENDER,
  movement: MOVEMENT,
  raidRadio: `${MOVEMENT}[value="raid"]`,
  heroCheckbox: `${ATTACKER} input.hero[name="hero"]`,
  heroAttributes: HERO_ATTRIBUTES,
  heroHealth: `${HERO_ATTRIBUTES} input[name="health"]`,
  attackerUnits: `${UNIT_TABLES.attacker} ${UNIT_INPUT}`,
  defenderUnits: `${UNIT_TABLES.defender} ${UNIT_INPUT}`,
  defenderUnitIcons: `${UNIT_TABLES.defender} tr.troopIcons i.unit`,
  attackerTribe: `${ATTACKER} ${TRIBES} .active ${TRIBE_ICON}`,
  defenderTribe: `${DEFENDER} ${TRIBES}.defender .active ${TRIBE_ICON}`,
  defenderNature: `${DEFENDER} ${TRIBES}.defender ${TRIBE_ICON}.bigTribe4`,
  simulateButton: SIMULATE,
  simulateDisabled: `${SIMULATE}[disabled]`,
  results: RESULTS,
  resultSide: RESULT,
  resultAttack: `${RESULT}.attack`,
  resultDefence: `${RESULT}.defence`,
} as const;

/**
 * The keys come from the table itself, so a selector added there is known here at once; the values
 * are widened to string.
 */
export type SimulatorSelectors = Readonly<Record<keyof typeof SIMULATOR_SELECTORS, string>>;

/**
 * Defender and "t3", for example, give the defender's table followed by tr.troopUnits
 * input[data-t="t3"].
 */
export function unitInputSelector(side: UnitSide, unitKey: SoldierKey): string {
  return `${UNIT_TABLES[side]} tr.troopUnits input[data-t="${unitKey}"]`;
}
