export type SidebarRow = { id: string; name: string; x: string; y: string; isAttacked: boolean };

export type StockTexts = {
  activeVillageId: string | null;
  amounts: (string | null)[];
  warehouse: string | null;
  granary: string | null;
};

export function readSidebarRows(rowSelector: string): SidebarRow[] {
  return [...document.querySelectorAll(rowSelector)].map((row) => ({
    id: row.getAttribute('data-did') ?? '',
    name: row.querySelector('.name')?.textContent ?? '',
    x: row.querySelector('.coordinateX')?.textContent ?? '',
    y: row.querySelector('.coordinateY')?.textContent ?? '',
    isAttacked: row.classList.contains('attack'),
  }));
}

/** What each row of incoming attacks says; null without the table. */
export function readAttackRowTexts(boxSelector: string): string[] | null {
  const table = document.querySelector(`${boxSelector} table#movements`);
  if (!table) return null;
  return [...table.querySelectorAll('tr')]
    .filter((row) => row.querySelector('td.typ img.att1'))
    .map((row) => row.querySelector('.mov .a1')?.textContent ?? '');
}

export function readStockTexts(rowSelector: string): StockTexts {
  return {
    activeVillageId: document.querySelector(`${rowSelector}.active`)?.getAttribute('data-did') ?? null,
    amounts: [1, 2, 3, 4].map((resource) => {
      const bar = document.querySelector(`#stockBarResource${resource}`);
      return (bar?.querySelector('.value') ?? bar)?.textContent ?? null;
    }),
    warehouse: document.querySelector('#stockBar .warehouse > .capacity .value')?.textContent ?? null,
    granary: document.querySelector('#stockBar .granary > .capacity .value')?.textContent ?? null,
  };
}

export function readDocumentIdentity(rowSelector: string) {
  return {
    timeOrigin: performance.timeOrigin,
    activeVillageId: document.querySelector(`${rowSelector}.active`)?.getAttribute('data-did') ?? null,
    hasSidebarRows: document.querySelector(rowSelector) !== null,
  };
}
