/*
 * Takes one snapshot of the combat simulator page: the form's inputs, the simulate button and,
 * when a result is drawn, its two troop tables, statistics and rewards. The function reads the DOM
 * in a single synchronous pass, so every part of the evidence belongs to the same moment. Small
 * helpers turn elements into class names and raw texts, and nothing is parsed into numbers here. A
 * missing element becomes null or an empty list instead of an error, which leaves the judgement to
 * the code that receives the evidence.
 */
import type { CountInput } from '../form/simulatorForm.page.ts';
import type { SimulatorSelectors } from '../form/simulatorSelectors.ts';

type UnitRowClass = 'troopsInitial' | 'troopsLoss' | 'troopsWounded' | 'troopsResult';
export type IconValue = { icon: string | null; value: string | null };

export type SimulatorResultSide = {
  className: string;
  /**
   * The outer null means that the table has no icon row; a null entry is a cell without an icon.
   * The position matters, because columns are later matched to icons by index.
   */
  unitIcons: (string | null)[] | null;
  rows: Record<UnitRowClass, { cell: string; text: string | null }[] | null>;
  reportLines: { icon: string | null; text: string }[];
};

/** The result and the inputs that it should belong to, of one moment. */
export type SimulatorResultEvidence = {
  /**
   * Taken with Date.now() beside the DOM reads, so it is the clock of the browser that shows the
   * page.
   */
  observedAtMs: number;
  simulatorPresent: boolean;
  resultsPresent: boolean;
  simulateButton: { disabled: boolean; title: string | null } | null;
  attackerInputs: { units: CountInput[]; heroHealth: string | null };
  movementRadios: { value: string | null; checked: boolean }[];
  /**
   * Comes from an input inside the results block, so it tells the movement of the shown result,
   * while movementRadios tell what the form has selected now.
   */
  resultEventType: string | null;
  defenderInputs: { units: CountInput[] };
  attack: SimulatorResultSide | null;
  defence: SimulatorResultSide | null;
  statistics: { label: string | null; cells: IconValue[] }[] | null;
  rewards: IconValue[] | null;
};

/**
 * Needs a document, so it has to run in the page. Its body uses nothing from module scope but
 * types; a helper moved out of it would break that self-containment.
 */
export function readSimulatorResultEvidenceInPage(selectors: SimulatorSelectors): SimulatorResultEvidence {
  const { results } = selectors;
  const one = (selector: string) => document.querySelector<HTMLInputElement>(selector);
  const inputs = (selector: string) => [...document.querySelectorAll<HTMLInputElement>(selector)];
  // Keeps two cases apart: null when the container is missing, an empty array when it is there but
  // holds no match.
  const mapAll = <T>(within: Element | null, selector: string, read: (element: Element) => T) =>
    within && [...within.querySelectorAll(selector)].map(read);
  const textIn = (element: Element, selector: string) => element.querySelector(selector)?.textContent ?? null;
  const iconIn = (element: Element) => element.querySelector('i')?.className ?? null;
  const iconValue = (element: Element) => ({ icon: iconIn(element), value: textIn(element, '.value') });
  // Reads the live value property, which follows typing, whereas the value attribute would still
  // give the initial content.
  const countsOf = (units: string) =>
    inputs(units).map((input) => ({ t: input.getAttribute('data-t'), value: input.value }));

  // A missing table gives null for the whole side, and a missing row gives null for that row
  // alone. Report lines are the exception: none found is simply an empty list.
  const sideOf = (table: Element | null): SimulatorResultSide | null => {
    if (!table) return null;
    const row = (name: UnitRowClass) =>
      mapAll(table.querySelector(`tr.${name}`), 'td', (cell) => ({ cell: cell.className, text: textIn(cell, 'span') }));
    return {
      className: table.className,
      unitIcons: mapAll(table.querySelector('tr.troopIcons'), 'td', iconIn),
      rows: {
        troopsInitial: row('troopsInitial'),
        troopsLoss: row('troopsLoss'),
        troopsWounded: row('troopsWounded'),
        troopsResult: row('troopsResult'),
      },
      reportLines:
        mapAll(table, 'tr.combatReportLine', (line) => ({ icon: iconIn(line), text: line.textContent ?? '' })) ?? [],
    };
  };
  const button = one(selectors.simulateButton);

  return {
    observedAtMs: Date.now(),
    simulatorPresent: one(selectors.form) !== null,
    resultsPresent: one(results) !== null,
    simulateButton: button && { disabled: button.disabled, title: button.getAttribute('title') },
    attackerInputs: {
      units: countsOf(selectors.attackerUnits),
      heroHealth: one(selectors.heroHealth)?.value ?? null,
    },
    movementRadios: inputs(selectors.movement).map((radio) => ({
      value: radio.getAttribute('value'),
      checked: radio.checked,
    })),
    resultEventType: one(`${results} .resultActionWrapper input[name="eventType"]`)?.value ?? null,
    defenderInputs: { units: countsOf(selectors.defenderUnits) },
    attack: sideOf(one(selectors.resultAttack)),
    defence: sideOf(one(selectors.resultDefence)),
    statistics: mapAll(one(`${results} .combatStatistics`), 'tbody tr', (row) => ({
      label: textIn(row, 'th'),
      cells: mapAll(row, 'td', iconValue) ?? [],
    })),
    rewards: mapAll(one(`${results} .additionalRewards`), '.inlineIcon', iconValue),
  };
}
