/*
 * Draws a projected hero page into elements that already exist in the document. Panels are drawn
 * generically: a key of values or notes is the element's id after "hero", so projector and markup
 * are tied by name alone. Lists and tables are set up once by startPanels, and the function it
 * returns can then be called for each new page. Raw back-end codes end up in the elements' titles.
 */
import { setAttribute, setHidden, setText, setTitle, setTone, showText } from '../../parts/draw.ts';
import { byId, make } from '../../parts/elements.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';
import { createRows } from '../../parts/rows.ts';
import type { HeroPage } from './model/heroPage.ts';
import type { Codes, Panel, Told } from './model/texts.ts';

const element = (name: string) => byId(`hero${name}`);

/** All of the screen that is only read; answers what draws it. */
export function startPanels(): (shown: HeroPage) => void {
  // These look up their elements at once, so the markup has to be in place before startPanels is
  // called.
  const drawSimulatorRuns = createList('SimulatorRuns', 'SimulatorEmpty');
  const drawRuns = createList('RunsList', 'RunsEmpty');
  const drawOases = createTable('Oases');
  const drawAdventures = createTable('Adventures');

  return (shown) => {
    // Goes over all keys of the page, so whatever the page holds must have the shape of a panel.
    for (const panel of Object.values(shown)) drawPanel(panel);
    setHidden(element('DecisionRows'), !shown.decision.hasDecision);
    setHidden(element('DecisionEmpty'), shown.decision.hasDecision);
    drawSimulatorRuns(shown.live.simulatorRuns);
    drawRuns(shown.runs.rows);
    drawOases(shown.registry.rows);
    drawAdventures(shown.adventures.rows);
  };
}

function drawPanel({ values = {}, notes = {}, codes = {} }: Panel): void {
  for (const [name, text] of Object.entries(values)) {
    setText(element(name), text);
    // The muted look hangs on the exact N.A. text; N.A. with something appended is not muted.
    element(name).classList.toggle('is-muted', text === NOT_AVAILABLE);
  }
  for (const [name, text] of Object.entries(notes)) showText(element(name), text);
  // Names without codes are included, so a title left from an earlier draw is overwritten with an
  // empty one.
  for (const name of Object.keys({ ...values, ...notes })) setTitle(element(name), titleOf(codes[name]));
}

function titleOf(codes: Codes): string {
  return (codes ?? []).filter(Boolean).join(', ');
}

/**
 * The empty notice and the list take turns: exactly one of them is shown after each draw.
 */
function createList(name: string, emptyName: string) {
  const drawRows = createRows<Told<string>>(element(name), {
    createRow() {
      const item = make('li', 'tl-list-row');
      return {
        element: item,
        draw({ text, codes }) {
          setText(item, text);
          setTitle(item, titleOf(codes));
        },
      };
    },
  });
  return (rows: readonly Told<string>[]) => {
    setHidden(element(name), rows.length === 0);
    setHidden(element(emptyName), rows.length > 0);
    drawRows(rows);
  };
}

function createTable(name: string) {
  const table = element(`${name}Table`);
  // Read once at set-up. The header cells decide how many columns a row gets and lend each cell
  // its class.
  const heads = [...table.querySelectorAll('th')];
  const drawRows = createRows<Told<string[]>>(element(`${name}TableBody`), {
    createRow() {
      const cells = heads.map((head) => ({ head, cell: make('td', head.className) }));
      const row = make('tr', '', ...cells.map(({ cell }) => cell));
      return {
        element: row,
        draw({ text: texts, codes }) {
          setTitle(row, titleOf(codes));
          cells.forEach(({ head, cell }, column) => {
            // Matched by position: a missing text leaves the cell empty, and texts beyond the last
            // header are not shown.
            setText(cell, texts[column] ?? '');
            setTone(cell, column === 0 ? 'default' : 'secondary');
            // Repeats the heading on the cell itself, read anew at each draw, so it follows a
            // changed heading text.
            setAttribute(cell, 'data-label', head.textContent);
          });
        },
      };
    },
  });
  return (rows: readonly Told<string[]>[]) => {
    setHidden(table, rows.length === 0);
    setHidden(element(`${name}Empty`), rows.length > 0);
    drawRows(rows);
  };
}
