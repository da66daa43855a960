/*
 * Checks the texts told after a read for the villages screen: the header of the last overview
 * read, the message after a refresh and the message after a capital check. Each table feeds
 * hand-built answers into one of these paths and compares what comes out. The answers are spread
 * from a few shared bases, so a case spells out just the fields that matter to it, and `NOW`
 * stands in for the clock wherever a retry time is told.
 */
import { expect, test } from 'vitest';
import type { VillageOverviewAnswer } from '../../../../src/control/villageOverviewCommands.ts';
import { formatTimeOfDay } from '../../../parts/format.ts';
import { describeCapitalCheckOutcome, normalizeCapitalCheckResponse } from './capitalCheckOutcome.ts';
import { getVillageOverviewHeaderDescriptor } from './overviewHeader.ts';
import { type CommandAnswer, describeRefresh, type RefreshOutcome } from './refreshOutcome.ts';
import { NOW, sourcesOf } from './sources.fixture.ts';

/**
 * Renamed to `snapshot` because that is the field name in the answer, which lets the cases below
 * add it in shorthand.
 */
const { overview: snapshot, liveStatus } = sourcesOf('one');
/**
 * Built with the formatter instead of written out, so the expected texts follow whatever time of
 * day `NOW` formats to here.
 */
const RETRY_AT = formatTimeOfDay(NOW);
/**
 * A successful answer that holds nothing. With `ok` true and no reason, the header has to fall
 * back to `lastError`, and without that to 'never-collected'.
 */
const UNREAD: VillageOverviewAnswer = {
  ok: true,
  reason: null,
  state: 'unavailable',
  loading: false,
  lastError: null,
  observedAt: null,
  snapshot: null,
};

test.each([
  { answer: null, expected: { stateKey: 'villageOverview.state.unavailable', reason: 'never-collected' } },
  { answer: { ...UNREAD, lastError: 'page-covered' }, expected: { reason: 'page-covered', plusConfirmed: false } },
  { answer: { ...UNREAD, loading: true }, expected: { stateKey: 'villageOverview.state.loading', reason: null } },
  {
    answer: { ...UNREAD, snapshot },
    expected: { stateKey: 'villageOverview.state.ready', reason: null, plusConfirmed: true, villageSlotsText: '1 / 2' },
  },
  { answer: { ...UNREAD, ok: false, reason: 'refused', snapshot }, expected: { reason: 'refused' } },
])('the last read is told as $expected', ({ answer, expected }) => {
  // Compares just the fields a case names. The 'refused' case, for example, asks only that the
  // reason of a failed answer comes through although a snapshot is there.
  expect(getVillageOverviewHeaderDescriptor(answer)).toMatchObject(expected);
});

const done: CommandAnswer = { success: true, command: 'villageOverview.refresh', result: null, snapshot: null };
/**
 * The changes are spread last and so override a read that went well. The throw narrows the
 * fixture's nullable `liveStatus` and stops the run early if the fixture has none.
 */
const live = (changes: object): RefreshOutcome['live'] => {
  if (!liveStatus) throw new Error('nothing read');
  return { ok: true, reason: null, villageList: null, liveStatus, ...changes };
};
/**
 * `as const` keeps `success` as the literal false, which the failure side of `CommandAnswer`
 * needs. Both message tables use it, since a postponed command is told with its retry time and
 * without the usual failure prefix.
 */
const deferred = { success: false, reason: 'dodge-reserved', result: { retryAtMs: NOW } } as const;

test.each<{ outcome: RefreshOutcome; expected: string }>([
  { outcome: { overview: done, live: live({}) }, expected: '' },
  {
    outcome: { overview: { success: false, reason: 'bot-not-ready' }, live: live({}) },
    expected: 'Refresh failed: Start the bot on this device first.',
  },
  {
    outcome: { overview: { success: false, reason: 'long-break-active' }, live: live({}) },
    expected: 'Refresh failed: long break',
  },
  {
    outcome: { overview: { success: false, reason: 'page-covered' }, live: live({}) },
    expected: 'Refresh failed: The game shows a verification window — press the button in the browser.',
  },
  {
    outcome: { overview: { success: false, reason: 'deferred-for-priority-work' }, live: live({}) },
    expected: 'Refresh failed: something else is being done, try again in a moment',
  },
  { outcome: { overview: done, live: null }, expected: 'Village list not read: an error occurred, see the log' },
  {
    outcome: { overview: done, live: live({ ok: false, reason: 'timeout' }) },
    expected: 'Village list not read: timeout',
  },
  { outcome: { overview: done, live: live({ ok: false, villageList: { applied: true } }) }, expected: '' },
  {
    outcome: { overview: deferred, live: live({ villageList: { applied: false, reason: 'village-count-mismatch' } }) },
    expected: `Page reserved for AutoDodge — try again after ${RETRY_AT} · Village list read but not taken over: the game's village list looks incomplete`,
  },
])('after a refresh: "$expected"', ({ outcome, expected }) => {
  expect(describeRefresh(outcome)).toBe(expected);
});

/**
 * Village 7 is the one that the list below names Oakford. The previous capital 8 is not in that
 * list, so its bare id is expected in the text.
 */
const checked = (result: object): CommandAnswer => ({ ...done, result: { ok: true, capitalId: '7', ...result } });

test.each<{ answer: CommandAnswer; expected: string }>([
  { answer: checked({ previousCapitalId: '7', changed: false }), expected: 'Capital confirmed: Oakford' },
  { answer: checked({ previousCapitalId: null, changed: true }), expected: 'Capital changed: Oakford (before: none)' },
  { answer: checked({ previousCapitalId: '8', changed: true }), expected: 'Capital changed: Oakford (before: 8)' },
  { answer: { success: false, reason: 'bot-not-ready' }, expected: 'Capital not checked: the bot is not running' },
  { answer: { success: false, reason: 'no-active-page' }, expected: 'Capital not checked: no game page is open' },
  { answer: { success: false, reason: 'odd' }, expected: 'Capital not checked: odd' },
  { answer: deferred, expected: `Page reserved for AutoDodge — try again after ${RETRY_AT}` },
  { answer: { ...done, result: null }, expected: 'Capital not checked: unknown' },
])('after a capital check: "$expected"', ({ answer, expected }) => {
  const outcome = normalizeCapitalCheckResponse(answer);
  expect(describeCapitalCheckOutcome(outcome, [{ id: '7', name: 'Oakford' }])).toBe(expected);
});
