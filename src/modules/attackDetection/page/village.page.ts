/** What each row of incoming attacks says; null without the table. */
export function readAttackRowTexts(boxSelector: string): string[] | null {
  const table = document.querySelector(`${boxSelector} table#movements`);
  if (!table) return null;
  return [...table.querySelectorAll('tr')]
    .filter((row) => row.querySelector('td.typ img.att1'))
    .map((row) => row.querySelector('.mov .a1')?.textContent ?? '');
}
