/*
 * Draws the next-level card from a cost and a stock. The elements are looked up once when the card
 * is created, and the returned function redraws them in place, so it can be called again as the
 * stock changes. The texts come from the descriptor, the row elements from a keyed row list.
 */
import { getResourceLabel } from '../../../parts/build/labels.ts';
import { makeResourceDot } from '../../../parts/build/planTable.ts';
import { setClassName, setHidden, setText, showText } from '../../../parts/draw.ts';
import { byId, make } from '../../../parts/elements.ts';
import { createRows } from '../../../parts/rows.ts';
import type { ObservedStock } from '../slots/stock.ts';
import { getDirectPanelNextLevelDescriptor, type NextLevelCost, type NextLevelRow } from './nextLevel.ts';

export function createNextLevelCard(): (cost: NextLevelCost | null, stock: ObservedStock) => void {
  const card = byId('buildDirectPanelNextLevel');
  const title = byId('buildDirectPanelNextLevelTitle');
  const verdict = byId('buildDirectPanelNeedSummary');
  const stockAge = byId('buildDirectPanelStockAge');
  // Keyed by resource, so a row belongs to the same resource across redraws.
  const drawRows = createRows<NextLevelRow>(byId('buildDirectPanelNeeds'), { keyOf: ({ key }) => key, createRow });

  return (cost, stock) => {
    setHidden(card, cost === null);
    // The hidden card keeps its old texts; the next call with a cost writes over them.
    if (cost === null) return;
    // The clock is read on every draw, which lets the stock's age and the estimate move on while
    // the cost stays the same.
    const next = getDirectPanelNextLevelDescriptor(cost, stock, Date.now());
    setText(title, next.title);
    drawRows(next.rows);
    setText(verdict, next.summary.text);
    setClassName(verdict, `is-${next.summary.state}`);
    showText(stockAge, next.stockLine);
    stockAge.classList.toggle('is-stale', stock.stale);
  };
}

/**
 * The dot and the data attribute are set once, as they depend on the key alone; draw fills in what
 * can change for that key.
 */
function createRow({ key }: NextLevelRow) {
  const label = make('span');
  const amounts = make('span', 'tl-need-amounts');
  const mark = make('span', 'tl-need-mark');
  const element = make('div', '', makeResourceDot(key), label, amounts, mark);
  element.dataset.resource = key;
  return {
    element,
    draw({ state, text, markText }: NextLevelRow) {
      setClassName(element, `tl-need is-${state}`);
      setText(label, getResourceLabel(key));
      setText(amounts, text);
      setText(mark, markText);
    },
  };
}
