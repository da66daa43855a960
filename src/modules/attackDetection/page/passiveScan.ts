import type { DocumentIdentity } from '../../../game/frame.page.ts';

export type ScannedDocument = { timeOrigin: number; activeVillageId: string };

/** Whether a scan may read the page as some other module has left it, without loading one. */
export type PassiveScanAttempt = { blockedReason: string | null; lastScannedDocument: ScannedDocument | null };

export type DocumentFacts = {
  before: DocumentIdentity;
  current: DocumentIdentity;
  lastScannedDocument: ScannedDocument | null;
  maxAgeMs: number;
  now: number;
};

/** Why the loaded document tells nothing new, or nothing sure, of the account's attacks; null when it does. */
export function findDocumentFault({
  before,
  current,
  lastScannedDocument,
  maxAgeMs,
  now,
}: DocumentFacts): string | null {
  const ageMs = now - current.timeOrigin;
  if (current.timeOrigin !== before.timeOrigin) return 'document-changed';
  if (lastScannedDocument && current.timeOrigin <= lastScannedDocument.timeOrigin) return 'same-document';
  if (ageMs < 0) return 'document-time-in-future';
  if (ageMs > maxAgeMs) return `stale-document ${(ageMs / 60_000).toFixed(1)} min`;
  return current.hasVillages ? null : 'no-sidebar';
}
