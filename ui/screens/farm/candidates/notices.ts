/*
 * Words the notices that stand above the candidates, from the finder's answer and the outcome of
 * the last load. Notices about the data are built apart from the one about a short history,
 * because the caller wants the latter only when days are filtered.
 */
import type { InactiveFinderAnswer } from '../../../../src/control/inactiveFinderCommands.ts';
import type { InactiveFinderView } from '../../../../src/modules/farm/inactive/finderTypes.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { type TextValues, translate } from '../../../i18n/translate.ts';
import { formatUtcTime } from '../../../parts/format.ts';

export type Notice = { tone: 'info' | 'warning' | 'error'; text: string };

/**
 * Keeps the last part of each text key that starts with this prefix, so a notice name without a
 * text fails the type check.
 */
type NoticeName<Key = TextKey> = Key extends `farm.candidates.notice.${infer Name}` ? Name : never;

const DAY_MS = 86_400_000;

/** What is wrong with the data; a table that was saved stands under these all the same. */
export function describeDataNotices(answer: InactiveFinderAnswer, loadFailed: boolean): Notice[] {
  const { stale, newestFetchedAt } = answer.view;
  const time = formatUtcTime(newestFetchedAt) ?? translate('farm.candidates.na');
  // The order is the order on the page: the failed load, then the state of the data, then its age.
  return [
    loadFailed ? notice('warning', 'loadFailed') : null,
    dataNotice(answer),
    stale ? notice('warning', 'stale', { time }) : null,
  ].filter((found) => found !== null);
}

/** When the filter asks for more days than were ever seen, the day from which it can find anybody. */
export function describeHistoryNotice(view: InactiveFinderView): Notice | null {
  const { daysFilterTooHigh, historyDays: days, snapshots, filters } = view;
  const since = snapshots.at(-1)?.day;
  const min = filters.minDaysWithoutGrowth;
  if (!daysFilterTooHigh || days === null || !since) return null;
  // A history since 2026-05-08 and a minimum of 5 days give 2026-05-13. A bare date is parsed as
  // UTC and toISOString writes UTC, so the local time zone can't shift the day.
  const from = new Date(Date.parse(since) + min * DAY_MS).toISOString().slice(0, 10);
  return notice('info', 'historyTooShort', { days, since, min, from });
}

function dataNotice({ data, view }: InactiveFinderAnswer): Notice | null {
  switch (data.state) {
    case 'unavailable':
      if (data.reason === 'world-not-selected') return notice('info', 'worldNotSelected');
      return notice('warning', data.reason === 'world-host-unsupported' ? 'worldUnsupported' : 'unavailable');
    case 'unreachable': {
      if (view.snapshots.length === 0) return notice('warning', 'unreachableNoCache');
      // The last success is preferred to the time of the saved copy; with neither, a text without
      // a time is used.
      const time = formatUtcTime(data.lastSuccessAt) ?? formatUtcTime(data.cachedReceivedAt);
      return time ? notice('warning', 'unreachable', { time }) : notice('warning', 'unreachableNoTime');
    }
    case 'world-interest-limit':
      return notice('error', 'worldLimit');
    case 'world-interest-not-found':
      return notice('info', 'notRegistered');
    case 'response-invalid':
      return notice('warning', 'responseInvalid');
    // Any other state, such as "ok", needs no notice.
    default:
      return null;
  }
}

function notice(tone: Notice['tone'], name: NoticeName, values?: TextValues): Notice {
  return { tone, text: translate(`farm.candidates.notice.${name}`, values) };
}
