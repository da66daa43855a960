import type { GamePage } from '../../utils/gamePage.ts';

/** What the farm asks of the page safety before it touches a page that may show a dialog or a cover. */
export type FarmPageSafety = {
  isUnidentifiedOverlayShown(page: GamePage): Promise<boolean>;
  reportUnidentifiedDialogUntouched(context: string): unknown;
  /** Answers after a look at the page: a cover may have just come. */
  refuseIfPageCovered(page: GamePage, site: string): Promise<boolean>;
};
