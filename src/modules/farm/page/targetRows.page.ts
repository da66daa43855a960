/*
 * Reads the target rows of one farm list inside the page and returns their texts and states for
 * others to interpret. Each row is read by itself: its checkbox comes first, then the troops cell,
 * and smaller readers gather the count, the signs of the last raid and the remaining texts from
 * there. Since the markup can vary, many values are looked for in several places, and the first
 * filled one wins. The helpers live inside the function because evaluated code can't reach the
 * module around it.
 */
import type { PageElement } from '../../../utils/gamePage.ts';
import type { RowIdPlaces } from '../farmListIdentity.ts';
import type { FarmTargetRowTexts } from '../farmListRow.ts';

/** What one target row says, word for word. */
export type TargetRowView = {
  /** Null when nothing on the row tells it from others. */
  id: string | null;
  /**
   * Whether the row's checkbox is enabled and shown, not whether it is ticked.
   */
  isActive: boolean;
  /** The classes of the troops' icon. */
  unitClasses: string[] | null;
  /**
   * Text as found, neither trimmed nor parsed; null where no place had any.
   */
  troopCount: string | null;
  lastLoot: string | null;
  averageLoot: string | null;
  /** Everything on the row that may tell how the last raid went. */
  signs: string;
  hasLostAttack: boolean;
  hasWonWithLosses: boolean;
  texts: FarmTargetRowTexts;
};

/** The rows of a list in their order, null for one without a checkbox or that can't be read; null for a list that is gone from the page. */
export function readTargetRowsInPage(
  container: PageElement,
  selectors: { row: string; idPlaces: RowIdPlaces; unitIcon: string; lost: string; wonWithLosses: string },
): (TargetRowView | null)[] | null {
  // Blank texts are passed over, but "0" counts as filled. The winner is returned with its
  // surrounding spaces.
  const firstFilled = (...texts: (string | null | undefined)[]) => texts.find((text) => text?.trim()) ?? null;
  // Gives the current value of a field, which can differ from its `value` attribute once somebody
  // has typed.
  const typedIn = (element: Element | null | undefined) => (element instanceof HTMLInputElement ? element.value : null);
  const isHidden = (element: Element) => {
    const { display, visibility } = getComputedStyle(element);
    return display === 'none' || visibility === 'hidden';
  };

  const readActive = (row: HTMLElement, box: HTMLInputElement) => {
    const { width, height } = box.getBoundingClientRect();
    // Either the row or its box can switch the target off, so both are tested for `aria-disabled`
    // and for being hidden.
    const isOff =
      box.disabled || [box, row].some((one) => one.getAttribute('aria-disabled') === 'true' || isHidden(one));
    // Catches a box within a hidden ancestor: its own `display` says nothing, but it has no size.
    // One side above 0 is enough.
    return !isOff && (width > 0 || height > 0);
  };

  const readTroopCount = (row: HTMLElement, box: HTMLInputElement, cell: HTMLElement | null, input: Element | null) => {
    const count = cell?.querySelector<HTMLElement>('[data-troops-u1], [data-count], .amount, .count, .value, span');
    const unit = row.querySelector<HTMLElement>(
      '[data-unit="u1"], [data-unit-id="1"], [data-troops-u1], .troops .u1, .units .u1, .unit.u1, input[name*="u1"]',
    );
    // The order is the precedence: the troops cell and its field, then data on the box and the
    // row, and last a unit element elsewhere in the row. If the cell has no data attributes and
    // its field holds 5, "5" wins over any text in the cell. The final fallback takes the text of
    // a whole surrounding element, which may hold more than a number.
    return firstFilled(
      cell?.dataset.troopsU1,
      cell?.dataset.count,
      typedIn(input),
      input?.getAttribute('value'),
      count?.dataset.troopsU1,
      count?.dataset.count,
      count?.textContent,
      cell?.textContent,
      box.dataset.troopsU1,
      row.dataset.troopsU1,
      unit?.dataset.troopsU1,
      unit?.dataset.count,
      typedIn(unit),
      unit?.textContent,
      unit?.closest('td, li, .unit, .troops, .units')?.textContent,
    );
  };

  const readSigns = (row: HTMLElement) => {
    const elements = row.querySelectorAll('i, svg, img, [role="img"], .icon, [title], [alt]');
    const attributes = ['title', 'alt', 'class', 'data-status'];
    // Text and attributes are collected together, since an icon may tell its meaning in a title,
    // an alt text or just a class.
    const signs = [...elements].flatMap((element) => [
      element.textContent,
      ...attributes.map((name) => element.getAttribute(name)),
    ]);
    // Empty entries are dropped before joining. Nested elements can repeat a text, so the result
    // suits searching, not counting.
    return [...signs, row.dataset.status, row.dataset.lossStatus, row.className].filter(Boolean).join(' ');
  };

  const readTexts = (row: HTMLElement, cell: HTMLElement | null, input: Element | null): FarmTargetRowTexts => {
    const distance = row.querySelector<HTMLElement>('.distance, td.distance, [data-distance], [class*="distance"]');
    const capacity = row.querySelector<HTMLElement>(
      '.lootCapacity, [data-loot-capacity], [data-capacity], [class*="lootCapacity"]',
    );
    const place = row.querySelector<HTMLElement>('.coordinates, .coords, [data-x][data-y], [class*="coordinates"]');
    const report = row.querySelector('.lastRaidReport');
    // Distance and raid time fall back to an empty string, while loot capacity, coordinates and
    // the troops cell become null when nothing is found.
    return {
      distance: firstFilled(distance?.dataset.distance, distance?.textContent) ?? '',
      lastRaidTime: firstFilled(report?.getAttribute('title'), report?.textContent) ?? '',
      lootCapacity: firstFilled(
        capacity?.dataset.lootCapacity,
        capacity?.dataset.capacity,
        capacity?.title,
        capacity?.textContent,
      ),
      coordinates: place && {
        text: place.textContent.trim(),
        x: place.dataset.x ?? null,
        y: place.dataset.y ?? null,
      },
      troopsCell: cell && {
        text: cell.textContent.trim(),
        html: cell.innerHTML.slice(0, 500),
        inputValue: firstFilled(typedIn(input), input?.getAttribute('value')),
      },
    };
  };

  const readRow = (row: HTMLElement): TargetRowView | null => {
    const box = row.querySelector<HTMLInputElement>('input[type="checkbox"]');
    // A row without a checkbox can't be ticked, so it isn't read any further.
    if (!box) return null;
    const cell = row.querySelector<HTMLElement>('td.troops, .troops');
    // Searched only within the troops cell. Without a cell this is undefined, which is turned into
    // null for the readers below.
    const input = cell?.querySelector(
      'input[data-unit="u1"], input[data-unit-id="1"], input[name*="u1"], input[type="number"], input[type="text"]',
    );
    const unit = cell?.querySelector(selectors.unitIcon);
    const bountyOf = (kind: string) => row.querySelector(`.${kind} span.value`)?.textContent ?? null;
    // The order of `idPlaces` is the precedence: each names the row or its box and an attribute,
    // and the first one that isn't empty becomes the id.
    const ids = selectors.idPlaces.map(([of, name]) => (of === 'row' ? row : box).getAttribute(name));
    return {
      id: ids.find(Boolean) ?? null,
      isActive: readActive(row, box),
      unitClasses: unit ? [...unit.classList] : null,
      troopCount: readTroopCount(row, box, cell, input ?? null),
      lastLoot: bountyOf('lastRaidBounty'),
      averageLoot: bountyOf('averageRaidBounty'),
      signs: readSigns(row),
      hasLostAttack: row.querySelector(selectors.lost) !== null,
      hasWonWithLosses: row.querySelector(selectors.wonWithLosses) !== null,
      texts: readTexts(row, cell, input ?? null),
    };
  };

  // An error costs only its own row. The null keeps the place, so the other rows' positions still
  // match the page.
  const readOrDrop = (row: HTMLElement) => {
    try {
      return readRow(row);
    } catch {
      return null;
    }
  };

  // A container that has left the page would still answer with its old rows, hence this test. An
  // empty array means a list that is there but has no rows.
  return container.isConnected ? [...container.querySelectorAll<HTMLElement>(selectors.row)].map(readOrDrop) : null;
}
