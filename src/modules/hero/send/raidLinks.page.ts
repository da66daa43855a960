export type RaidLinkRead = {
  dialogCount: number;
  /** Of the dialog's links that send troops somewhere; empty unless there is exactly one dialog. */
  hrefs: string[];
  clickableCount: number;
};

export function readRaidLinksInPage(selectors: { tileDetails: string; raidLink: string }): RaidLinkRead {
  const dialogs = document.querySelectorAll(selectors.tileDetails);
  const links = dialogs.length === 1 ? (dialogs[0]?.querySelectorAll('a[href*="targetMapId="]') ?? []) : [];
  return {
    dialogCount: dialogs.length,
    hrefs: [...links].map((link) => link.getAttribute('href') ?? ''),
    clickableCount: document.querySelectorAll(selectors.raidLink).length,
  };
}
