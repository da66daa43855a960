/*
 * Defines how a passive read reports that it brought no result, and the reasons it may give.
 */
import type { VillageView } from '../../village/buildingSnapshot.ts';

export type PassiveRefusal = {
  ok: false;
  reason: (typeof PASSIVE_OBSERVATION_REASON)[keyof typeof PASSIVE_OBSERVATION_REASON];
  villageId?: string;
  /** The village that the page's own data name instead. */
  pageVillageId?: string;
  view?: VillageView;
};

/**
 * `as const` keeps the literal texts from which the type of `reason` is derived, so a new entry
 * extends that type too. The text of NOTHING_NEW is also compared with the store's answer and must
 * match it.
 */
export const PASSIVE_OBSERVATION_REASON = {
  NO_PAGE: 'no-page',
  PAGE_URL_UNREADABLE: 'page-url-unreadable',
  NOT_A_VILLAGE_VIEW: 'not-a-village-view',
  WORLD_NOT_SELECTED: 'world-not-selected',
  WORLD_MISMATCH: 'world-mismatch',
  READ_FAILED: 'read-failed',
  READ_TIMEOUT: 'read-timeout',
  DOCUMENT_CHANGED: 'document-changed',
  DOCUMENT_TIME_INVALID: 'document-time-invalid',
  VILLAGE_NOT_DETECTED: 'village-not-detected',
  VILLAGE_MISMATCH: 'village-mismatch',
  NOTHING_NEW: 'nothing-new',
  RECORD_REFUSED: 'record-refused',
  OBSERVER_FAILED: 'observer-failed',
} as const;
