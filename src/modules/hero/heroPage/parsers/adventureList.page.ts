export type AdventureListEvidence = {
  observedAtMs: number;
  pathname: string;
  pagePresent: boolean;
  scripts: string[];
  tableCount: number;
  /** Empty unless there is exactly one table. */
  rows: (AdventureRowEvidence & { placeAlt: string | null })[];
  heroStateIcons: string[][];
  started: { classes: string[]; timerText: string | null; arrivalText: string | null }[];
};

export type AdventureRowEvidence = {
  placeClasses: string[];
  dangerIcons: string[][];
  exploreButtons: number;
  /** Null unless the row has exactly one button. */
  exploreDisabled: boolean | null;
  durationText: string | null;
};

/** One row, and the counts which prove that the nth button belongs to the nth row. */
export type AdventureRowRead = {
  pathname: string;
  rowCount: number;
  buttonCount: number;
  startedCount: number;
  row: AdventureRowEvidence | null;
};

export function readAdventureListEvidenceInPage(): AdventureListEvidence {
  const all = (selector: string) => [...document.querySelectorAll(`#heroAdventure ${selector}`)];
  const textOf = (element: Element | null | undefined) => element?.textContent?.trim() ?? null;
  const tableCount = all('table.adventureList').length;

  return {
    observedAtMs: Date.now(),
    pathname: location.pathname,
    pagePresent: document.querySelectorAll('#heroAdventure').length === 1,
    scripts: [...document.querySelectorAll('script')]
      .map((script) => script.textContent ?? '')
      .filter((text) => text.includes('HeroAdventure.render(')),
    tableCount,
    rows: (tableCount === 1 ? all('table.adventureList > tbody > tr') : []).map((row) => {
      const picture = row.querySelector('td.place img');
      const buttons = row.querySelectorAll('td.button button');
      return {
        placeClasses: [...(picture?.classList ?? [])],
        placeAlt: picture && (picture.getAttribute('alt') ?? ''),
        dangerIcons: [...row.querySelectorAll('td.difficulty i')].map(({ classList }) => [...classList]),
        exploreButtons: buttons.length,
        exploreDisabled: buttons.length === 1 ? (buttons[0]?.matches(':disabled, .disabled') ?? null) : null,
        durationText: textOf(row.querySelector('td.duration .duration')),
      };
    }),
    heroStateIcons: all('> .heroState i').map(({ classList }) => [...classList]),
    started: all('.adventureStarted').map((block) => {
      const timer = block.querySelector('.heroState .timerReact');
      return { classes: [...block.classList], timerText: textOf(timer), arrivalText: textOf(timer?.parentElement) };
    }),
  };
}

export function readAdventureRowInPage({ index }: { index: number }): AdventureRowRead {
  const rowSelector = '#heroAdventure table.adventureList > tbody > tr';
  const rows = document.querySelectorAll(rowSelector);
  const row = rows[index];
  const [button, ...further] = row?.querySelectorAll('td.button button') ?? [];
  return {
    pathname: location.pathname,
    rowCount: rows.length,
    buttonCount: document.querySelectorAll(`${rowSelector} > td.button > button`).length,
    startedCount: document.querySelectorAll('#heroAdventure .adventureStarted').length,
    row: row
      ? {
          placeClasses: [...(row.querySelector('td.place img')?.classList ?? [])],
          dangerIcons: [...row.querySelectorAll('td.difficulty i')].map(({ classList }) => [...classList]),
          exploreButtons: button ? 1 + further.length : 0,
          exploreDisabled: button && further.length === 0 ? button.matches(':disabled, .disabled') : null,
          durationText: row.querySelector('td.duration .duration')?.textContent?.trim() ?? null,
        }
      : null,
  };
}

export function isAdventureListSettledInPage({ expectedRows }: { expectedRows: number }): boolean {
  const count = (selector: string) => document.querySelectorAll(`#heroAdventure ${selector}`).length;
  if (count('.adventureStarted') > 0) return true;
  return count('table.adventureList') <= 1 && count('table.adventureList > tbody > tr') === expectedRows;
}
