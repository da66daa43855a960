/**
 * Reads the rally point's troop tables, section headings and paginator from the DOM and hands them
 * back as plain strings, numbers and flags. The functions are passed to page.evaluate, so they run
 * in the browser and must be self-contained: selectors come in as arguments and the answers have
 * to survive serialisation. A missing element becomes null, or false for a paginator control,
 * instead of an error, and the texts are left unparsed for the caller.
 */
export type AttackTableTexts = {
  markHandler: string | null;
  sourceLink: string | null;
  sourceName: string | null;
  sourceX: string | null;
  sourceY: string | null;
  targetLink: string | null;
  title: string | null;
  timer: { dataValue: string | null; value: string | null; text: string | null };
  arrival: string | null;
};

export type RallyPointPaginatorState = {
  present: boolean;
  currentPage: number | null;
  nextEnabled: boolean;
  firstEnabled: boolean;
  previousEnabled: boolean;
};

export function readAttackTables(
  selectors: Record<'table' | 'headline' | 'units' | 'x' | 'y', string>,
): AttackTableTexts[] {
  // Kept inside the function because a constant of this module would not exist in the browser,
  // where the body runs.
  const mapLink = 'a[href*="/karte.php?d="]';
  return [...document.querySelectorAll(selectors.table)].map((table) => {
    const source = table.querySelector(`thead td.role ${mapLink}`);
    // The target link is later taken only from a direct child of this element, so a map link
    // nested deeper is not mistaken for it.
    const headline = table.querySelector(`thead ${selectors.headline}`);
    const coords = table.querySelector(`${selectors.units} th.coords`);
    const timer = table.querySelector('tbody.infos span.timer');
    return {
      markHandler: table.querySelector('a.markAttack[onclick*="markAttackSymbol"]')?.getAttribute('onclick') ?? null,
      sourceLink: source?.getAttribute('href') ?? null,
      sourceName: source?.textContent ?? null,
      sourceX: coords?.querySelector(selectors.x)?.textContent ?? null,
      sourceY: coords?.querySelector(selectors.y)?.textContent ?? null,
      targetLink: headline?.querySelector(`:scope > ${mapLink}:not(.markAttack)`)?.getAttribute('href') ?? null,
      title: headline?.textContent ?? null,
      timer: {
        dataValue: timer?.getAttribute('data-value') ?? null,
        value: timer?.getAttribute('value') ?? null,
        text: timer?.textContent ?? null,
      },
      arrival: table.querySelector('tbody.infos .at')?.textContent ?? null,
    };
  });
}

export function readSectionHeadings(): string[] {
  return [...document.querySelectorAll('h4.spacer')].map((heading) => heading.textContent ?? '');
}

export function readPaginator(paginatorSelector: string): RallyPointPaginatorState {
  const paginator = document.querySelector(paginatorSelector);
  // Takes the first run of digits, so "Page 3" gives "3"; without a paginator or digits, page
  // stays undefined and currentPage becomes null.
  const [page] = /\d+/.exec(paginator?.querySelector('span.number.currentPage')?.textContent ?? '') ?? [];
  // A missing control yields undefined, which is not false, so it counts as not enabled. The
  // selectors must keep the order of the names on the left.
  const [nextEnabled = false, firstEnabled = false, previousEnabled = false] = ['.next', '.first', '.previous'].map(
    (control) => paginator?.querySelector(control)?.classList.contains('disabled') === false,
  );
  return {
    present: paginator !== null,
    currentPage: page ? Number(page) : null,
    nextEnabled,
    firstEnabled,
    previousEnabled,
  };
}
