/*
 * Turns the code of a failed or doubtful read into words for the owner. A table groups the codes
 * by the text that covers them: each row starts with the text key, and the codes follow. Rows are
 * searched from the top, so a code listed twice would get the text of the upper row. Codes without
 * a row are passed to the general `describeReason`.
 */
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { describeReason } from '../../../parts/codeText.ts';

/** The back end tells apart more than an owner can act on. */
const CODES_BY_TEXT: readonly (readonly [TextKey, ...string[]])[] = [
  ['villages.reason.neverRead', 'never-collected', 'snapshot-unavailable', 'workspace-switched'],
  ['villages.reason.noPlus', 'plus-not-confirmed'],
  ['villages.reason.statisticsPartial', 'statistics-parse-incomplete'],
  ['villages.reason.statisticsUnread', 'statistics-route-unavailable', 'statistics-read-failed'],
  ['villages.reason.noSidebar', 'sidebar-unavailable', 'sidebar-not-observed', 'sidebar-empty', 'no-observation'],
  ['villages.reason.noStock', 'stock-bar-not-present', 'resources-unreadable'],
  [
    'villages.reason.listDoubtful',
    'active-marker-missing',
    'active-village-not-marked',
    'village-count-unreadable',
    'village-count-mismatch',
    'village-list-mismatch',
  ],
  ['villages.reason.notOwnAccount', 'sitter-session', 'own-account-not-proven', 'profile-not-own'],
  ['villages.reason.otherWorld', 'world-not-selected', 'page-host-unknown', 'world-mismatch'],
  [
    'villages.reason.profileUnread',
    'profile-link-not-found',
    'profile-link-click-failed',
    'profile-page-not-loaded',
    'profile-data-unreadable',
  ],
  [
    'villages.reason.capitalUnclear',
    'profile-village-unknown',
    'profile-capital-not-unique',
    'profile-capital-cross-check-failed',
  ],
  ['villages.reason.notSaved', 'persist-failed'],
  [
    'villages.reason.failed',
    'command-failed',
    'queue-task-failed',
    'refresh-failed',
    'reconcile-failed',
    'capital-discovery-failed',
  ],
  ['villages.capitalCheck.reason.villagesNotReady', 'villages-not-ready'],
  ['villages.capitalCheck.reason.alreadyRunning', 'refresh-in-progress', 'deferred-for-priority-work'],
  ['dashboard.build.reason.longBreak', 'long-break-active'],
  ['pageCover.banner.covered', 'page-covered'],
  ['villages.capitalCheck.reason.worldChanged', 'world-changed'],
  ['villages.capitalCheck.reason.capitalNotInList', 'capital-not-in-village-list'],
  ['villages.capitalCheck.reason.noActivePage', 'no-active-page'],
];

/** Why the villages could not be read, in words where there are some; else its code. */
export function describeVillagesReason(code: string): string {
  // The pattern skips the first element, so a text key is not taken for a code.
  // 'village-list-mismatch', for example, is found in the row that starts with
  // 'villages.reason.listDoubtful', and that becomes `key`. When no row matches, the empty array
  // leaves `key` undefined instead of letting the destructuring throw.
  const [key] = CODES_BY_TEXT.find(([, ...codes]) => codes.includes(code)) ?? [];
  // 'bot-not-ready' has no row here, so its wording comes from `describeReason`.
  return key ? translate(key) : describeReason(code);
}
