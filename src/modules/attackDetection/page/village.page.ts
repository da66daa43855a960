/** What each row of incoming attacks says; null without the table. */
export function readAttackRowTexts(selectors: { table: string; attack: string; count: string }): string[] | null {
  const table = document.querySelector(selectors.table);
  if (!table) return null;
  return [...table.querySelectorAll('tr')]
    .filter((row) => row.querySelector(selectors.attack))
    .map((row) => row.querySelector(`${selectors.count} .a1`)?.textContent ?? '');
}
