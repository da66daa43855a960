import { AsyncLocalStorage } from 'node:async_hooks';
import { CodedError, errorCode } from './errors.ts';

/**
 * Every press, key and wheel turn asks here first. While the game shows a verification cover, whoever watches for it
 * keeps the gate shut and nothing is touched.
 */
export type PageInputGate = {
  /** Whether input is refused; closing a dialog that was identified is allowed longer than anything else. */
  isBlocked(purpose: { identifiedDialogClose: boolean }): boolean;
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
