/*
 * Checks a reading of the combat simulator's form before its values are relied on. `proveShape`
 * comes first, as it returns the `ProvenForm` that the checks of the raid choice, the hero and the
 * animals take. The prove functions refuse with a reason code, while `isNature` and
 * `differingKeys` merely answer and leave the decision to the caller.
 */
import { SOLDIER_KEYS, type SoldierKey } from '../../../rallyPoint/selectors.ts';
import { ANIMAL_TYPES, type AnimalCounts, normalizeAnimals } from '../../combat/animals.ts';
import { refuseUnless } from '../../gate/stepRefusal.ts';
import { classNumber, readInputAmount, wholeNumberIn } from '../shownText.ts';
import type { SideUnits } from '../simulationTypes.ts';
import { HERO_SIMULATOR_REASON as REASON } from '../simulatorCodes.ts';
import type { CountInput, SimulatorFormContent, SimulatorFormReading } from './simulatorForm.page.ts';

/** A reading of the one combat form, with no result beside it. */
export type ProvenForm = SimulatorFormReading & {
  content: SimulatorFormContent;
  attacker: SideUnits;
  defender: SideUnits;
};

export const NATURE_TRIBE = 4;

const MAX_ANIMALS = 9_999_999;

/** What the defender's side must show; null for no animals, or counts that can't be typed. */
export function expectedDefenderOf(animals: AnimalCounts): SideUnits | null {
  const { counts } = normalizeAnimals(animals);
  // An animal without a count is taken as 0, and so are all of them when `counts` is missing,
  // which ends in null below.
  const amounts = ANIMAL_TYPES.map((animal) => counts?.[animal] ?? 0);
  const most = Math.max(...amounts);
  if (most === 0 || most > MAX_ANIMALS) return null;
  // Animals and unit keys are paired by position, the first animal with the first key, so the
  // order of both lists matters.
  return Object.fromEntries(SOLDIER_KEYS.map((key, index) => [key, amounts[index]]));
}

/** Where a side shows anything else than it should; a count that can't be read differs. */
export function differingKeys(side: SideUnits, expected: SideUnits = {}): SoldierKey[] {
  // With `expected` left out each key should be 0, so the answer lists the units that are filled
  // in or unreadable.
  return SOLDIER_KEYS.filter((key) => side[key] !== (expected[key] ?? 0));
}

export function proveShape(reading: SimulatorFormReading): ProvenForm {
  const { content, rootCount, raidRadioCount, heroCheckboxCount, simulateButtonCount } = reading;
  refuseUnless(content, REASON.FORM_SHAPE_UNEXPECTED);
  const { formCount, attackerCount, defenderCount, resultsCount, heroCheckboxes, simulateButtons } = content;
  refuseUnless(
    onceEach(rootCount, formCount, attackerCount, defenderCount, resultsCount),
    REASON.FORM_SHAPE_UNEXPECTED,
  );
  // Checked ahead of the controls, so that a form with a result beside it gets this reason and not
  // the one for an unexpected shape.
  refuseUnless(content.resultSides === 0 && content.resultsChildren === 0, REASON.RESULT_ALREADY_SHOWN);

  // Sorting makes the order on the page irrelevant; a third radio or a missing one changes the
  // joined text and is refused.
  const movements = content.movementRadios.map(({ value }) => value).sort();
  // The hero checkbox and the simulate button are counted both in the reading and in its content,
  // and both counts have to be 1.
  const hasControls = onceEach(raidRadioCount, heroCheckboxes, heroCheckboxCount, simulateButtons, simulateButtonCount);
  const attacker = unitsOf(content.attackerUnits);
  const defender = unitsOf(content.defenderUnits);
  refuseUnless(movements.join() === 'attack,raid' && hasControls && attacker && defender, REASON.FORM_SHAPE_UNEXPECTED);
  return { ...reading, content, attacker, defender };
}

/** The fields are called the same for every tribe: only their icons tell whose units they count. */
export function isNature({ content: { defenderTribeIcon, defenderUnitIcons } }: ProvenForm): boolean {
  // Icons are matched by position: the one at each index must carry the number of the animal at
  // that index, and a single mismatch means no.
  const showsAnimals = ANIMAL_TYPES.every((key, index) => `u${classNumber(defenderUnitIcons?.[index], 'u')}` === key);
  return classNumber(defenderTribeIcon, 'bigTribe') === NATURE_TRIBE && showsAnimals;
}

export function proveRaidOnly({ raidChecked, content }: ProvenForm): void {
  const checked = content.movementRadios.filter((radio) => radio.checked).map(({ value }) => value);
  // The reading's own flag and the list of ticked radios must agree; with both radios ticked the
  // joined text isn't 'raid'.
  refuseUnless(raidChecked && checked.join() === 'raid', REASON.RAID_NOT_SELECTED);
}

export function proveHeroReady({ heroChecked, content: { heroInputs } }: ProvenForm): void {
  refuseUnless(heroChecked, REASON.HERO_NOT_TICKED);
  // The test is for null, so a value of 0 counts as readable.
  const isReadable = wholeNumberIn(heroInputs?.health) !== null && wholeNumberIn(heroInputs?.strength) !== null;
  refuseUnless(isReadable, REASON.HERO_ATTRIBUTES_MISSING);
}

function unitsOf(inputs: readonly CountInput[] | null): SideUnits | null {
  const values = new Map(inputs?.map(({ t, value }) => [t, value]));
  // The length and the presence of each key together prove that no key is repeated: a duplicate
  // would collapse in the map and leave another key missing. A null list fails on its length.
  if (inputs?.length !== SOLDIER_KEYS.length || !SOLDIER_KEYS.every((key) => values.has(key))) return null;
  return Object.fromEntries(SOLDIER_KEYS.map((key) => [key, readInputAmount(values.get(key))]));
}

/**
 * Zero fails just as two does: a missing part is as wrong as a repeated one.
 */
function onceEach(...counts: number[]): boolean {
  return counts.every((count) => count === 1);
}
