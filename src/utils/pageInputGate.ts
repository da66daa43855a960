import { AsyncLocalStorage } from 'node:async_hooks';
import { CodedError, errorCode } from './errors.ts';
import type { GamePage } from './gamePage.ts';

/**
 * Every press, key and wheel turn asks here first. While the game shows a verification cover, whoever watches for it
 * keeps the gate shut and nothing is touched.
 */
export type PageInputGate = {
  /** Whether input is refused; closing a dialog that was identified is allowed longer than anything else. */
  isBlocked(purpose: { identifiedDialogClose: boolean }): boolean;
  /** Looks at the page, touching nothing, and shuts the gate when something lies over it. */
  checkPage?(page: GamePage, site: string): Promise<unknown>;
};

export type InputPurpose = { allowIdentifiedDialogClose?: boolean };

export const PAGE_COVERED_CODE = 'page-covered';

let installedGate: PageInputGate | null = null;
const identifiedDialogClose = new AsyncLocalStorage<true>();

export function installPageInputGate(gate: PageInputGate | null): void {
  installedGate = gate;
}

export function pageInputBlockedReason({ allowIdentifiedDialogClose = false }: InputPurpose = {}) {
  const purpose = { identifiedDialogClose: allowIdentifiedDialogClose || identifiedDialogClose.getStore() === true };
  return installedGate?.isBlocked(purpose) ? PAGE_COVERED_CODE : null;
}

export function assertPageInputAllowed(site: string, purpose?: InputPurpose): void {
  if (pageInputBlockedReason(purpose)) throw pageCoveredInputError(site);
}

/** For a hand that finds something else where its target should be: if that is a cover, it must not even move on. */
export async function assertPageNotCovered(page: GamePage, site: string): Promise<void> {
  await installedGate?.checkPage?.(page, site);
  assertPageInputAllowed(site);
}

/** Runs an operation that may still press while a cover is only suspected: it closes a dialog it has identified. */
export function withIdentifiedDialogCloseAllowed<T>(operation: () => T): T {
  return identifiedDialogClose.run(true, operation);
}

export function pageCoveredInputError(site: string): PageCoveredError {
  return new PageCoveredError(site);
}

export function isPageCoveredError(error: unknown): boolean {
  return errorCode(error) === PAGE_COVERED_CODE;
}

export class PageCoveredError extends CodedError {
  readonly site: string;

  constructor(site: string) {
    super(PAGE_COVERED_CODE, `page input refused (${site}): the game page is covered; nothing was pressed.`);
    this.site = site;
  }
}
