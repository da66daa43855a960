/**
 * Names the doubts for which an adventure list is refused, and derives the type from the table, so
 * a new entry widens the type by itself. The parsers return these values in place of a result and
 * are told apart by `typeof`, so each must stay a string.
 */
export type AdventureListDetail = (typeof ADVENTURE_LIST_DETAIL)[keyof typeof ADVENTURE_LIST_DETAIL];

/**
 * `unprovenList` gives this same reason whatever check failed; the detail beside it tells which
 * one.
 */
export const ADVENTURE_LIST_UNPROVEN = 'ADVENTURE_LIST_UNPROVEN';

/** The first doubt that kept an adventure list from being trusted. */
export const ADVENTURE_LIST_DETAIL = {
  NO_EVIDENCE: 'no-evidence',
  WRONG_PAGE: 'wrong-page',
  PAGE_MISSING: 'adventure-page-missing',
  SCRIPT_MISSING: 'render-script-missing',
  SCRIPT_NOT_UNIQUE: 'render-script-not-unique',
  VIEW_DATA_MISSING: 'view-data-missing',
  VIEW_DATA_UNPARSABLE: 'view-data-unparsable',
  HERO_MISSING: 'hero-missing',
  HERO_STATUS_UNREADABLE: 'hero-status-unreadable',
  ADVENTURES_MISSING: 'adventures-missing',
  ADVENTURE_INVALID: 'adventure-invalid',
  TABLE_NOT_UNIQUE: 'table-not-unique',
  COUNT_MISMATCH: 'count-mismatch',
  PLACE_MISMATCH: 'place-mismatch',
  DANGER_ICON_MISSING: 'danger-icon-missing',
  EXPLORE_BUTTON_NOT_UNIQUE: 'explore-button-not-unique',
  DURATION_UNREADABLE: 'duration-unreadable',
  DURATION_MISMATCH: 'duration-mismatch',
  STARTED_NOT_UNIQUE: 'adventure-started-not-unique',
  STARTED_WITH_TABLE: 'adventure-started-with-table',
  STARTED_PLACE_UNREADABLE: 'adventure-started-place-unreadable',
  ARRIVAL_UNREADABLE: 'adventure-arrival-unreadable',
} as const;
