/**
 * Collects the icon class and the untouched amount text of each production row inside the page; a
 * missing table gives no rows and `tablePresent` false.
 */
export type ProductionTable = {
  tablePresent: boolean;
  rows: { iconClass: string | null; amountText: string | null }[];
};

export function readProductionPerHourInPage(): ProductionTable {
  const table = document.querySelector('table#production');
  const rows = [...(table?.querySelectorAll('tbody tr') ?? [])].map((row) => ({
    iconClass: [...(row.querySelector('td.ico i')?.classList ?? [])].find((name) => /^r\d$/.test(name)) ?? null,
    amountText: row.querySelector('td.num')?.textContent ?? null,
  }));
  return { tablePresent: table !== null, rows };
}
