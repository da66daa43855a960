/*
 * Takes one snapshot of the combat simulator's form from inside the browser, without changing it.
 * The functions run in the page with their arguments handed over by the page driver, so they can
 * use only their parameters, their own inner helpers and browser globals; the import here is a
 * type and is gone at run time. Counts are kept beside the values so that the code outside can
 * tell a missing part from a doubled one. The snapshot is built of plain data, because it has to
 * be serialized on its way back.
 */
import type { SimulatorSelectors } from './simulatorSelectors.ts';

/**
 * The raw attribute and the raw text of one unit field. An empty field reads as an empty string,
 * not as 0, and turning text into a number is left to the reader of the snapshot.
 */
export type CountInput = { t: string | null; value: string };

export type SimulatorFormContent = {
  formCount: number;
  combatSubTabActive: boolean | null;
  attackerCount: number;
  defenderCount: number;
  resultsCount: number;
  /**
   * Null unless there is exactly one results container; 0 means that the container is there but
   * empty.
   */
  resultsChildren: number | null;
  resultSides: number;
  movementRadios: { value: string | null; checked: boolean }[];
  /**
   * Null when the attacker's side is missing, but an empty list when the side is there without
   * unit fields. The defender's lists follow the same rule.
   */
  attackerUnits: CountInput[] | null;
  attackerTribeIcon: string | null;
  heroCheckboxes: number;
  /**
   * Null as a whole when the hero's block is absent; inside it, each entry is null on its own when
   * its field is absent.
   */
  heroInputs: {
    health: string | null;
    strength: string | null;
    offPoints: string | null;
    horse: boolean | null;
    strengthCalculated: string | null;
    offPointsCalculated: string | null;
  } | null;
  /**
   * Slots hold the class attributes of the icons, while selected holds the texts of the chosen
   * entries.
   */
  equipment: { slots: string[]; selected: string[] } | null;
  context: {
    village: string | null;
    allyBonus: string | null;
    artefactSpy: string | null;
    brewery: string | null;
    celebration: boolean | null;
    troopLevels: string[] | null;
  };
  defenderUnits: CountInput[] | null;
  defenderUnitIcons: string[] | null;
  defenderTribeIcon: string | null;
  defenderNatureOptions: number;
  simulateButtons: number;
};

/** The form's content as the page tells it, and its three controls as the page driver finds them. */
export type SimulatorFormReading = {
  rootCount: number;
  /** Null unless there is exactly one root; so is each state below, unless its control is there exactly once. */
  content: SimulatorFormContent | null;
  raidRadioCount: number;
  raidChecked: boolean | null;
  heroCheckboxCount: number;
  heroChecked: boolean | null;
  heroEnabled: boolean | null;
  simulateButtonCount: number;
  simulateEnabled: boolean | null;
};

/** Values and ticks are the live ones: the game keeps them in its inputs' properties, not in their attributes. */
export function readSimulatorFormInPage(root: Element, selectors: SimulatorSelectors): SimulatorFormContent {
  // A missing parent yields an empty list, so a lookup below an absent form or side ends in null
  // or 0 instead of throwing. The browser matches a selector against the whole document and then
  // keeps the descendants of the element, which is why selectors that begin at the root or the
  // form still match when searched from deep inside it.
  const all = (within: Element | undefined, selector: string) => [
    ...(within?.querySelectorAll<HTMLInputElement>(selector) ?? []),
  ];
  const first = (within: Element | undefined, selector: string) => all(within, selector)[0];
  const classOf = (element: Element) => element.getAttribute('class') ?? '';
  // Null says that no element matched, while an empty string says that one matched but has no
  // class attribute.
  const firstClass = (within: Element | undefined, selector: string) => all(within, selector).map(classOf)[0] ?? null;
  // Only a missing element becomes null; an empty input keeps its empty string, because ?? does
  // not replace it.
  const firstValue = (within: Element | undefined, selector: string) => first(within, selector)?.value ?? null;
  const countsOf = (side: Element | undefined, units: string) =>
    side ? all(side, units).map((input) => ({ t: input.getAttribute('data-t'), value: input.value })) : null;

  // Everything below is read within the first form and its first sides. Duplicates would go
  // unnoticed here, so the counts in the snapshot have to be checked along with the values.
  const form = first(root, selectors.form);
  const attacker = first(form, selectors.attacker);
  const defender = first(form, selectors.defender);
  const hero = first(attacker, selectors.heroAttributes);
  const results = all(root, selectors.results);
  // The computed figure does not sit in the input itself: the path goes from the input up to its
  // label and down to the span. If a link of that path is missing, the answer is null.
  const calculated = (name: string) =>
    first(hero, `input[name="${name}"]`)?.closest('label')?.querySelector('span.calculated')?.textContent ?? null;

  return {
    formCount: all(root, selectors.form).length,
    combatSubTabActive: first(root, selectors.combatSubTab)?.classList.contains('active') ?? null,
    attackerCount: all(form, selectors.attacker).length,
    defenderCount: all(form, selectors.defender).length,
    resultsCount: results.length,
    resultsChildren: results.length === 1 ? (results[0]?.children.length ?? null) : null,
    resultSides: all(root, selectors.resultSide).length,
    movementRadios: all(attacker, selectors.movement).map((radio) => ({
      value: radio.getAttribute('value'),
      checked: radio.checked,
    })),
    attackerUnits: countsOf(attacker, selectors.attackerUnits),
    attackerTribeIcon: firstClass(attacker, selectors.attackerTribe),
    heroCheckboxes: all(attacker, selectors.heroCheckbox).length,
    heroInputs: hero
      ? {
          health: firstValue(hero, selectors.heroHealth),
          strength: firstValue(hero, 'input[name="strength"]'),
          offPoints: firstValue(hero, 'input[name="offPoints"]'),
          horse: first(hero, 'input[name="horse"]')?.checked ?? null,
          strengthCalculated: calculated('strength'),
          offPointsCalculated: calculated('offPoints'),
        }
      : null,
    equipment: hero
      ? {
          slots: all(hero, '.equipment .slot i').map(classOf),
          selected: all(hero, '.equipment .dropdown .entry.selected').map((entry) => entry.textContent ?? ''),
        }
      : null,
    context: {
      village: firstValue(attacker, 'select[name="village"]'),
      allyBonus: firstValue(attacker, 'select[name="allyBonus"]'),
      artefactSpy: firstValue(attacker, 'select[name="artefact_spy"]'),
      brewery: firstValue(attacker, 'input[name="brewery"]'),
      celebration: first(attacker, 'input[name="celebration"]')?.checked ?? null,
      troopLevels: attacker ? all(attacker, 'tr.troopLevels input[type="text"]').map(({ value }) => value) : null,
    },
    defenderUnits: countsOf(defender, selectors.defenderUnits),
    defenderUnitIcons: defender ? all(defender, selectors.defenderUnitIcons).map(classOf) : null,
    defenderTribeIcon: firstClass(defender, selectors.defenderTribe),
    defenderNatureOptions: all(defender, selectors.defenderNature).length,
    simulateButtons: all(root, selectors.simulateButton).length,
  };
}

/**
 * Asked after a click on a field and before typing, since key presses go to whatever element has
 * the focus.
 */
export function isFocusedInPage(element: Element): boolean {
  return document.activeElement === element;
}
