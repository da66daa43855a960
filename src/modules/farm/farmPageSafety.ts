import type { GamePage } from '../../utils/gamePage.ts';

/** What the farm asks of the page safety before it touches a page that may show a dialog or a cover. */
export type FarmPageSafety = {
  isUnidentifiedOverlayShown(page: GamePage): Promise<boolean>;
  reportUnidentifiedDialogUntouched(context: string): unknown;
  refusePageCovered(site: string): boolean;
};
